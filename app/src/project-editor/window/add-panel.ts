/*
 * Builds a button and the panel it opens, which lists the widgets, media and scene effects that
 * the open canvas lacks. Whether it is open is held by the panel's `hidden` attribute alone, which
 * `update`, `isOpen` and the button all read. Opening shows the panel, redraws the list and moves
 * the focus inside. Pressing a row places the item by its key and then tells the caller through
 * `added`.
 */
import { shownMedia } from '../../overlay-studio/layout-items.ts'
import { showsWidget } from '../../overlay-studio/overlay-formats.ts'
import { createButton, element, setAttribute, show } from '../../page-tools/window/index.ts'
import { sceneEffectsOff } from '../scene-look.ts'
import { placeItem } from './add-item.ts'
import type { EditorTools } from './editor-tools.ts'
import { designOf } from './scene-settings.ts'
import type { SelectionKey } from './selection.ts'

export interface AddPanel {
  readonly root: HTMLElement
  readonly button: HTMLButtonElement
  readonly isOpen: boolean
  /** At the entries whose keys begin so, if there are any. */
  open(at?: string): void
  close(): void
  update(): void
}

/** Offers what isn't on the open canvas yet. */
export function createAddPanel(editor: EditorTools, added: (key: SelectionKey, name: string) => void): AddPanel {
  const { editing, widgets, switches, shell } = editor
  // Asks at each press: a hidden panel is opened, an open one is closed.
  const button = createButton('Add to scene', 'primary', () => open(root.hasAttribute('hidden')), {
    id: 'addToScene',
    'aria-expanded': 'false',
    'aria-controls': 'sceneAddPanel',
  })
  const list = element('ul')
  const none = element('p', { class: 'help', text: 'Everything you have is on this canvas.' })
  const more = createButton('Import media', 'quiet', () => {
    shell.navigation.openSidebarRoute('overlay-media')
  })
  const root = element('div', { id: 'sceneAddPanel', class: 'sceneAddPanel', hidden: true }, list, none, more)

  function open(wanted: boolean): void {
    // The panel must be shown before `update` runs, because `update` returns at once while it is
    // hidden.
    show(root, wanted)
    setAttribute(button, 'aria-expanded', String(wanted))
    if (!wanted) return
    update()
    // This is the first entry, or the import button when nothing is missing.
    root.querySelector('button')?.focus()
  }

  function createRow({ key, name }: { key: SelectionKey; name: string }): HTMLElement {
    const add = () => {
      const row = choice.parentElement
      const next = (row?.nextElementSibling ?? row?.previousElementSibling)?.querySelector('button')
      placeItem(editor, key)
      added(key, name)
      ;(next ?? button).focus()
    }
    const choice = element('button', {
      class: 'sceneButton',
      title: `Add ${name}`,
      'aria-label': `Add ${name}`,
      onclick: add,
    })
    choice.append(element('span', { class: 'sceneIcon', text: '+', 'aria-hidden': 'true' }), name)
    return element('li', { 'data-add': key }, choice)
  }

  // The list as it was last drawn. An equal one keeps its rows, so an update that changes nothing
  // doesn't take the focus from a row.
  let drawn = ''
  function update(): void {
    if (root.hidden) return
    const { config, layout } = editing
    const placed = shownMedia(config, config.canvasFormat)
    // Rows come in this order: widgets, media, effects. Media marked as a sponsor's is never
    // offered. The prefix in each key tells the kinds apart, and `open` searches by it.
    const missing = [
      ...widgets
        .offered(switches.list)
        .filter((id) => !showsWidget(layout, id))
        .map((id) => ({ key: `widget:${id}` as const, name: widgets.nameOf(id, switches.list) })),
      ...config.assets
        .filter(({ id, sponsor }) => !sponsor && !placed.has(id))
        .map(({ id, name }) => ({ key: `asset:${id}` as const, name })),
      ...sceneEffectsOff(designOf(editor)).map(({ id, name }) => ({ key: `effect:${id}` as const, name })),
    ]
    show(none, missing.length === 0)
    const now = JSON.stringify(missing)
    if (now === drawn) return
    drawn = now
    list.replaceChildren(...missing.map(createRow))
  }

  return {
    root,
    button,
    get isOpen() {
      return !root.hidden
    },
    // Inside, `open(true)` is the function above, not this method. With `effect:` the focus goes
    // on to the first effect; when no key begins so, it stays on the panel's first button.
    open(at = '') {
      open(true)
      list.querySelector<HTMLElement>(`[data-add^="${at}"] > button`)?.focus()
    },
    // Where the focus is must be asked before hiding, as a hidden element can't keep it. It
    // returns to the button just when it was inside, so closing doesn't pull it away from
    // elsewhere.
    close() {
      const inside = root.contains(document.activeElement)
      open(false)
      if (inside) button.focus()
    },
    update,
  }
}
