/*
 * Makes one row of the scene's list: a button that selects the entry, another that opens its menu,
 * and the drag events of the whole row. A row keeps its key but not its entry; `draw` brings what
 * it shows, so the same row can be drawn again when the entry changes. In a drag the row it began
 * on reports start and end, while the row under the pointer asks whether it may take the drop.
 */
import { createButton, element, setAttribute, setClass, setText, show } from '../../../base/page-tools/window/index.ts'
import type { GroupedEntry } from '../scene-entries.ts'
import type { SelectionKey } from './selection.ts'

/**
 * `draw` looks up both tables by kind, so a new kind needs a value in each. The icon is hidden
 * from screen readers, which get the name instead.
 */
const kindIcons = { piece: '✦', widget: '▣', effect: '❄', media: '▤', guide: '' } as const
const kindNames = { piece: 'theme piece', widget: 'widget', effect: 'effect', media: 'media', guide: 'guide' } as const
/** Notes that say no more than the icon does. */
const kindWords = ['piece', 'widget', 'effect', 'media', 'sponsors', 'guide', 'guide · not shown']

export interface SceneRowActions {
  choose(key: SelectionKey): void
  /** Opens what can be done with it, beside the button. */
  openMenu(key: SelectionKey, button: HTMLElement): void
  dragged(key: SelectionKey | undefined, event: DragEvent): void
  /** Whether what is dragged may be dropped here. */
  accepts(key: SelectionKey, event: DragEvent): boolean
  dropped(key: SelectionKey): void
}

export interface SceneRow {
  readonly root: HTMLElement
  readonly button: HTMLElement
  draw(entry: GroupedEntry, selected: boolean, hasMenu: boolean): void
}

/** One thing of the scene in its list. */
export function createSceneRow(key: SelectionKey, actions: SceneRowActions): SceneRow {
  const icon = element('span', { class: 'sceneIcon', 'aria-hidden': 'true' })
  const name = element('span', { class: 'sceneName' })
  const meta = element('span', { class: 'caption' })
  const choose = () => actions.choose(key)
  const button = element('button', { type: 'button', class: 'sceneButton', onclick: choose }, icon, name, meta)
  const more = createButton('⋯', 'quiet', () => actions.openMenu(key, more))
  // Replaces the classes that the button came with.
  more.className = 'sceneMore'
  setAttribute(more, 'aria-haspopup', 'menu')
  const root = element('li', { class: 'sceneRow', draggable: true, 'data-scene-key': key }, button, more)

  root.addEventListener('dragstart', (event) => {
    actions.dragged(key, event)
    root.dataset.dragged = 'true'
  })
  root.addEventListener('dragover', (event) => {
    // Browsers allow a drop only where this event is cancelled, so a refusing row leaves it alone.
    if (actions.accepts(key, event)) event.preventDefault()
  })
  root.addEventListener('drop', (event) => {
    if (!actions.accepts(key, event)) return
    event.preventDefault()
    actions.dropped(key)
  })
  root.addEventListener('dragend', (event) => {
    // Comes after `drop`, which therefore still finds what was dragged, and also when a drag is
    // given up.
    actions.dragged(undefined, event)
    delete root.dataset.dragged
  })

  return {
    root,
    button,
    draw({ label, kind, meta: said, notShown = false }, selected, hasMenu) {
      // A `widget` note is left out, while any other wording stays and goes before `not shown`.
      const note = said && !kindWords.includes(said) ? said : ''
      setText(icon, kindIcons[kind])
      setText(name, label)
      setText(meta, note || (notShown ? 'not shown' : ''))
      setAttribute(button, 'title', label)
      // Reads the text set on `meta` above, so it has to come after it. A hidden effect is read as
      // its label, `effect`, `not shown`.
      setAttribute(button, 'aria-label', [label, kindNames[kind], meta.textContent].filter(Boolean).join(', '))
      setAttribute(button, 'aria-current', selected ? 'true' : undefined)
      setAttribute(more, 'aria-label', `Actions for ${label}`)
      setClass(root, 'notShown', notShown)
      show(more, hasMenu)
    },
  }
}
