/*
 * Builds the whole editor page: it makes the shared tools, hands them to each card, and sets the
 * cards out in three columns with wider parts beneath. Cards don't know this page; they meet
 * through the one selection and the one trial in the tools, and through the callbacks passed here.
 * The order of creation matters, because later cards take parts of earlier ones. After a change,
 * update passes the call on to the cards in turn.
 */
import './project-editor.css'
import { element } from '../../../base/page-tools/window/index.ts'
import type { Studio, StudioCard, StudioTools } from '../../overlay-studio/window/index.ts'
import type { DesignScope } from '../../scene-library/library-designs.ts'
import { TryOn } from '../../scene-library/try-on.ts'
import type { DesignParts } from '../../scene-library/window/index.ts'
import type { DesignCollectionId } from '../../stream-design/design-collections.ts'
import type { HostedEditorId } from '../hosted-editors.ts'
import { createCanvasCard } from './canvas-card.ts'
import { moveByKeys } from './canvas-keys.ts'
import type { EditorTools } from './editor-tools.ts'
import { createSceneEffectPanel } from './effect-panel.ts'
import { createHostedEditorCard, type HostedTasks } from './hosted-editor-card.ts'
import { createItemPanel } from './item-panel.ts'
import { createLookPlace } from './look-place.ts'
import { createOwnDesignCard } from './own-design-card.ts'
import { createPageOfWidget } from './page-of-widget.ts'
import { createPanelMembers } from './panel-members.ts'
import { createPiecePanel } from './piece-panel.ts'
import { createSceneColumn } from './scene-column.ts'
import { createScenePane, createSelectionCrumb } from './scene-pane.ts'
import { Selection } from './selection.ts'
import { createWidgetDrawer } from './widget-drawer.ts'

/**
 * The page is itself a card, so its owner updates it like any other, and the selection is open to
 * code outside the editor.
 */
export interface EditorPage extends StudioCard {
  readonly selection: Selection
  /** Opens settings that the control center keeps. */
  openSettings(id: HostedEditorId): void
  openDesign(scope: DesignScope, preferred?: DesignCollectionId): void
}

/**
 * What the tools don't carry and the page's owner has to supply. Without createDescribe the scene
 * column is made with undefined in its place.
 */
export interface EditorPageOptions extends Pick<Studio, 'chooseMedia'> {
  designParts: DesignParts
  hosted: HostedTasks
  /** Lets the creator say what should change. */
  createDescribe?: ((selection: Selection) => HTMLElement) | undefined
}

/** The canvas, what stands on it, and the settings of what is selected. */
export function createEditorPage(
  tools: StudioTools,
  { hosted, chooseMedia, designParts: parts, createDescribe }: EditorPageOptions,
): EditorPage {
  // One Selection and one TryOn serve the whole page. A card with its own would no longer follow
  // the others.
  const editor: EditorTools = { ...tools, selection: new Selection(), tryOn: new TryOn(tools.editing) }
  const canvas = createCanvasCard(editor)
  const drawer = createWidgetDrawer(editor)
  moveByKeys(editor, canvas.view, drawer.reveal)
  canvas.view.root.addEventListener('dblclick', drawer.reveal)
  // The scene column and the looks need each other. The column gets a function, because `looks` is
  // only set two lines below; calling it while the column is being made would throw.
  const scene = createSceneColumn(editor, () => looks, createDescribe?.(editor.selection))
  const { button, added, tell, point } = scene
  const looks = createLookPlace(editor, { preview: canvas.preview, parts, chooseMedia, button, added, tell, point })
  // Each key becomes a column's data-place, and the order here is the order both on the page and
  // of updates.
  const places = {
    scene: [scene],
    stage: [canvas],
    item: [
      createSelectionCrumb(editor),
      createScenePane(editor, looks),
      createSceneEffectPanel(editor),
      createPiecePanel(editor, canvas.preview),
      createItemPanel(editor, canvas.view),
      createPanelMembers(editor, drawer.reveal),
      drawer,
      createOwnDesignCard(editor, looks),
    ],
  }
  /** Beneath all of it, as wide as the page. */
  const below = createHostedEditorCard(editor, hosted)
  const ofWidget = createPageOfWidget(editor, canvas)
  // ofWidget and below stand outside the columns, so they are added by hand. A card put into
  // `places` is shown and updated without further work.
  const cards = [...Object.values(places).flat(), ofWidget, below]
  const columns = Object.entries(places).map(([name, own]) =>
    element('div', { class: 'editorPlace', 'data-place': name }, ...own.map(({ root }) => root)),
  )
  return {
    selection: editor.selection,
    openSettings: below.reveal,
    openDesign(scope, preferred) {
      // The project is no item on the canvas, so its scope clears the selection. Any other scope
      // is a widget id: 'chat' selects 'widget:chat'.
      editor.selection.select(scope === 'project' ? undefined : `widget:${scope}`)
      looks.design.open(scope, undefined, preferred)
    },
    root: element(
      'div',
      { class: 'projectEditor' },
      element('div', { class: 'overlayEditorGrid' }, ...columns, looks.root),
      ofWidget.root,
      below.root,
    ),
    update() {
      // The library is shown through looks.root and is not among the cards, so it is added here
      // and updated last.
      for (const card of [...cards, looks.library]) card.update()
    },
  }
}
