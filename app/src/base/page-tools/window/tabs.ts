import { element, setAttribute, show } from './dom.ts'

export interface Tab<Id extends string> {
  id: Id
  label: string
  /** Shown while the tab is chosen. Without one, the caller draws what belongs to it. */
  panel?: HTMLElement
}

export interface Tabs<Id extends string> {
  /** The row of tabs; each panel stands where the caller puts it. */
  readonly root: HTMLElement
  readonly chosen: Id | undefined
  /** Without an id, no tab is chosen, such as while search results stand in place of the panels. */
  choose(id: Id | undefined): void
  /** Shows these tabs alone, since the others have nothing to show now. */
  offer(ids: readonly Id[]): void
  button(id: Id): HTMLButtonElement
}

/** A row of tabs, of which the arrow keys choose the next one. `prefix` begins the ids of their elements. */
export function createTabs<Id extends string>(
  label: string,
  prefix: string,
  tabs: readonly Tab<Id>[],
  changed: (id: Id) => void = () => {},
): Tabs<Id> {
  let chosen: Id | undefined
  const parts = tabs.map(({ id, label: text, panel }) => {
    const press = () => {
      choose(id)
      changed(id)
    }
    const button = element('button', { id: `${prefix}-${id}`, class: 'tab', role: 'tab', text, onclick: press })
    if (panel) {
      panel.id ||= `${button.id}-panel`
      button.setAttribute('aria-controls', panel.id)
      panel.setAttribute('role', 'tabpanel')
      panel.setAttribute('aria-labelledby', button.id)
    }
    return { id, button, panel }
  })
  const root = element(
    'div',
    { class: 'tabs', role: 'tablist', 'aria-label': label },
    ...parts.map(({ button }) => button),
  )

  function choose(wanted: Id | undefined): void {
    chosen = wanted
    const first = parts.find(({ button }) => !button.hidden)?.id
    for (const { id, button, panel } of parts) {
      setAttribute(button, 'aria-selected', String(id === wanted))
      setAttribute(button, 'tabindex', id === (wanted ?? first) ? '0' : '-1')
      if (panel) show(panel, id === wanted)
    }
  }

  root.addEventListener('keydown', (event) => {
    const offered = parts.filter(({ button }) => !button.hidden)
    const at = offered.findIndex(({ button }) => button === root.ownerDocument.activeElement)
    const next: Partial<Record<string, number>> = { ArrowRight: at + 1, ArrowLeft: at - 1, Home: 0, End: -1 }
    const place = next[event.key]
    if (place === undefined || at < 0) return
    event.preventDefault()
    const { button } = offered.at(place % offered.length)!
    button.click()
    button.focus()
  })
  choose(tabs[0]?.id)

  return {
    root,
    get chosen() {
      return chosen
    },
    choose,
    offer(ids) {
      for (const { id, button } of parts) show(button, ids.includes(id))
    },
    button: (id) => parts.find((part) => part.id === id)!.button,
  }
}
