import './scene-column.css'
import { createButton, createCard, element, show } from '../../../base/page-tools/window/index.ts'
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import { leftOutNote } from '../../scenes/left-out-pieces.ts'
import { idOf } from '../canvas-item.ts'
import type { SceneListEntry } from '../scene-entries.ts'
import { sceneEffectEntries } from '../scene-look.ts'
import { buildSceneListEntries, sceneEntryActions } from '../scene-of-project.ts'
import { addItem } from './add-item.ts'
import type { EditorTools } from './editor-tools.ts'
import { leaveByEscape } from './leave-by-escape.ts'
import type { LookPlace } from './look-place.ts'
import { designOf } from './open-design.ts'
import { reorderSceneRun, runSceneEntryAction } from './scene-deeds.ts'
import { SceneList } from './scene-list.ts'
import { createSceneToast, flashSceneItem } from './scene-notice.ts'
import { widgetName } from './selected-name.ts'
import type { SelectionKey } from './selection.ts'

/** The box on the canvas that stands for an entry of the list. */
function sceneCanvasElement(key: SelectionKey): HTMLElement | undefined {
  return document.querySelector<HTMLElement>(`#overlayDesignCanvas [data-key="${CSS.escape(key)}"]`) ?? undefined
}

export interface SceneColumn extends StudioCard {
  /** Opens what can be added. */
  readonly button: HTMLButtonElement
  /** Says what joined the scene with the last change of the project, and points to it. */
  added(words: string, key?: SelectionKey): void
  /** Says something that can't be taken back, and points to what it is about. */
  tell(words: string, key: SelectionKey): void
  /** Draws the eye to an entry. */
  point(key: SelectionKey): void
}

/** What the open scene is made of. */
export function createSceneColumn(editor: EditorTools, looks: () => LookPlace, describe?: HTMLElement): SceneColumn {
  const { editing, widgets, switches, shell, selection } = editor
  let entries: readonly SceneListEntry[] = []
  const list = new SceneList({
    actions: (entry) => sceneEntryActions(entry, editing.config.canvasFormat),
    run: (entry, action) => runSceneEntryAction(editor, entry, action),
    reorder: (run, keys, moved) => reorderSceneRun(editor, entries, { run, keys, moved }),
    select,
  })
  const notice = createSceneToast()
  /** The change that the notice is about. */
  let noticed = 0
  const button = createButton(
    'Add to scene',
    'primary',
    () => {
      if (!looks().close()) looks().library.open()
    },
    { id: 'addToScene', 'aria-expanded': 'false', 'aria-controls': 'sceneLibrary' },
  )
  const empty = element('p', { class: 'help', text: 'Nothing is on this canvas yet.' })

  function select(key: SelectionKey): void {
    looks().close()
    const entry = entries.find((each) => each.key === key)
    // A guide that isn't there can only be placed once it is.
    if (entry?.kind === 'guide' && entry.notShown) addItem(editor, key)
    else selection.select(key)
  }

  const point = (key: SelectionKey) => flashSceneItem([sceneCanvasElement(key), list.showRow(key)])

  function say(words: string, key?: SelectionKey, undo?: () => void): void {
    selection.select(undefined)
    noticed = editing.revision
    notice.show(words, undo)
    if (key) point(key)
  }

  function draw(): void {
    list.render(entries, selection.key)
  }

  /** False once it was switched off or deleted elsewhere, or taken back by an undo. */
  function isThere(key: SelectionKey): boolean {
    // These have settings also while the canvas doesn't show them.
    if (/^(?:widget|hosted):/.test(key) || editing.assets.some(({ id }) => key === `asset:${id}`)) return true
    return entries.some((entry) => entry.key === key)
  }

  function update(): void {
    // What it says may not be true any more, and another change would be taken back.
    if (editing.revision !== noticed) notice.hide()
    const scene = buildSceneListEntries({
      config: editing.config,
      offered: widgets.offered(switches.list),
      nameOf: (id) => widgetName(editor, id),
    })
    entries = [...scene, ...sceneEffectEntries(designOf(editor))]
    const { key } = selection
    if (key && !isThere(key)) selection.select(undefined)
    show(
      empty,
      entries.every(({ kind }) => kind === 'guide'),
    )
    draw()
  }

  leaveByEscape({
    isShown: () => shell.navigation.route === 'overlay-editor',
    closeTop: () => looks().close(),
    deselect() {
      const selected = selection.key !== undefined
      selection.select(undefined)
      if (selected) button.focus({ preventScroll: true })
      return selected
    },
  })
  selection.onChange(draw)
  const root = createCard(
    { title: 'Scene', aside: button, findBy: 'add widget, layers, theme, look, describe a change' },
    ...[describe, empty, list.root, notice.root],
  )
  root.classList.add('sceneColumn')
  return {
    ...{ root, update, button, point },
    added(words, key) {
      const isScene = key === undefined || key.startsWith('kit:')
      const leftOut = isScene ? leftOutNote(editing.layout, key && idOf(key)) : ''
      say([words, leftOut].filter(Boolean).join(' '), key, () => editing.undo())
    },
    tell: say,
  }
}
