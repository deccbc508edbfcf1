/*
 * Puts together the canvas with its live preview, the tools below it, the test row and the notice
 * about the other format. The preview pulls its config, the sample switch and extra draft fields
 * through callbacks, and hands each status it hears on to the canvas and the test row. A new
 * selection or try-on refreshes the preview at once, and a try-on redraws the canvas too. The
 * button text, the notice and the tests wait for update().
 */
import { createButton, createSwitch, element, type Switch, setText } from '../../../base/page-tools/window/index.ts'
import { widgetOf } from '../../overlay-projects/layout-items.ts'
import { createOtherFormatNotice, type StudioCard } from '../../overlay-studio/window/index.ts'
import type { ProjectDraft } from '../../overlay-widgets/preview-messages.ts'
import { createProjectPreview, type ProjectPreview } from '../../overlay-widgets/window/index.ts'
import { addStarterPieces } from '../../scene-library/window/index.ts'
import { normalizeSceneKit } from '../../scenes/scene-kit.ts'
import { Canvas } from './canvas.ts'
import type { CanvasView } from './canvas-view.ts'
import type { EditorTools } from './editor-tools.ts'
import { createTestRow, type TestRow } from './test-row.ts'

export interface CanvasCard extends StudioCard {
  readonly view: CanvasView
  readonly preview: ProjectPreview
  /** Fields of the draft that only somebody else knows. */
  showAlso(fields: ProjectDraft): void
}

/** The project as the stream will show it, to be arranged by hand. */
export function createCanvasCard(editor: EditorTools): CanvasCard {
  const { editing, shell, tryOn } = editor
  // The callbacks of the preview read these two, but both are made after it because they need the
  // preview themselves. Hence the optional reads.
  let samples: Switch | undefined
  let tests: TestRow | undefined
  // showAlso replaces this as a whole, so fields from an earlier call don't linger.
  // panelPreviewItem is set after it and wins over a field of that name.
  let also: ProjectDraft = {}
  const preview = createProjectPreview({
    shell,
    editing,
    shown: () => tryOn.config,
    // Until the switch exists, samples count as on, which is also how it starts.
    choose: () => ({ sample: samples?.input.checked ?? true }),
    // Of widgets that take turns or hide others, the one that is tried or edited shows.
    extra: () => ({
      ...also,
      panelPreviewItem: widgetOf(tryOn.trial?.item?.key) ?? widgetOf(editor.selection.key),
    }),
    // May run only once the canvas below has been made: a const can't be read before its
    // declaration, so a status during the creation of the preview would throw.
    heard(status) {
      canvas.heard(status)
      tests?.heard(status)
    },
  })
  editor.selection.onChange(preview.refresh)
  const canvas: Canvas = new Canvas(editor, preview.picture)
  // Below the canvas, which must not move when something is removed.
  const otherFormat = createOtherFormatNotice(editor, 'addOtherOverlayFormatItems')
  // What shows comes from tryOn.config, so a try-on has to redraw the picture and the boxes over
  // it, though the project itself is unchanged.
  tryOn.onChange(() => {
    preview.refresh()
    canvas.update()
  })
  const guides = createSwitch(
    'Show placement guides',
    (shown) => canvas.showGuides(shown),
    'Private outlines to help position camera, gameplay and empty areas.',
  )
  guides.input.id = 'overlayShowGuides'
  samples = createSwitch(
    'Show samples',
    () => preview.refresh(),
    'Sample chat and events. Switch off to see your own on the canvas.',
  )
  samples.input.id = 'studioPreviewSample'
  samples.input.checked = true
  // Reads the layout anew on each call, since it changes while the card stands. The first piece of
  // the kit is the one that the scene list, which is reversed, puts last.
  const firstPiece = () => normalizeSceneKit(editing.layout.sceneKit)?.pieces[0]
  const pieces = createButton('Add Winter Holidays pieces', 'secondary', editPieces, { id: 'sceneKitCanvasButton' })
  tests = createTestRow(editor, preview, samples.root)
  const heading = element('h3', { id: 'editorCanvasTitle', class: 'srOnly', text: 'Arrange everything viewers see' })
  const help = element('p', {
    class: 'help',
    text: 'Drag widgets and media anywhere on the canvas. Select an item and drag its corner handle to resize it; arrow keys provide precise placement. Sponsors belong on the foreground; alerts and giveaways have their own output.',
  })
  const tools = element(
    'div',
    { class: 'card canvasTools', role: 'group', 'aria-label': 'Canvas tools' },
    guides.root,
    preview.foot,
    pieces,
    help,
  )
  const card = element(
    'section',
    { class: 'card canvasCard', 'aria-labelledby': heading.id },
    element('div', { class: 'canvasRoom' }, canvas.root),
    heading,
  )

  function editPieces(): void {
    // Starter pieces are added only to an empty kit, so a second click edits what is there and
    // adds nothing.
    if (!firstPiece()) addStarterPieces(editing)
    // Asked again, because the line above may have just put pieces in. If there is still none, the
    // selection stays.
    const piece = firstPiece()
    if (piece) editor.selection.select(`kit:${piece.id}`)
  }

  return {
    view: canvas,
    preview,
    showAlso(fields) {
      also = fields
      preview.refresh()
    },
    root: element('div', { class: 'studioStack' }, card, otherFormat.root, tools, tests.root),
    update() {
      canvas.update()
      // Adding or removing the first piece changes what a click does, so the words follow it.
      setText(pieces, `${firstPiece() ? 'Edit' : 'Add'} Winter Holidays pieces`)
      otherFormat.update()
      tests?.update()
    },
  }
}
