import { createIcon, element, setAttribute, show } from '../../../page-tools/window/index.ts'
import { administration, pagesUnder, type Route, routeOf, routeOrder, routes } from '../../routes.ts'
import { itemByKey } from './arrow-keys.ts'

export interface Sidebar {
  readonly root: HTMLElement
  /** Gives a route its entry, and the workspace above it one too. */
  add(route: string): void
  /** Marks the open page and the workspace that holds it. */
  mark(route: string): void
  showAdministration(shown: boolean): void
}

/** The navigation's buttons. Search, section row and pinned tools read what exists from them alone. */
export function createSidebar(root: HTMLElement, open: (route: string) => void): Sidebar {
  const entries = new Map<string, HTMLButtonElement>()
  const order = new WeakMap<Element, number>()

  function createEntry({ key, label, parent, area, icon }: Route): HTMLButtonElement {
    return element(
      'button',
      {
        'data-nav-key': key,
        'data-area': area,
        'data-nav-parent': parent,
        'aria-label': label,
        title: label,
        onclick: () => open(key),
      },
      icon && createIcon(icon),
      element('span', { class: 'sidebarLabel', text: label }),
    )
  }

  /** A workspace's entry stands in a group with the list of its pages. */
  function createPlace(route: Route, entry: HTMLButtonElement): HTMLElement {
    if (pagesUnder(route.key).length === 0) return entry
    const pages = element('div', { class: 'navChildren', role: 'group', 'aria-label': route.label })
    const group = element('div', { class: 'navGroup', 'data-sidebar-group': route.key }, entry, pages)
    if (route.key === administration) group.hidden = true
    return group
  }

  function listAbove({ parent }: Route): Element {
    if (!parent) return root
    return entryOf(parent).nextElementSibling ?? root
  }

  function entryOf(key: string): HTMLButtonElement {
    const known = entries.get(key)
    if (known) return known
    const route = routeOf(key)
    if (!route) throw new Error(`The sidebar has no route "${key}".`)
    const entry = createEntry(route)
    const place = createPlace(route, entry)
    entries.set(key, entry)
    order.set(place, routeOrder(key))
    const list = listAbove(route)
    const next = [...list.children].find((other) => (order.get(other) ?? -1) > routeOrder(key))
    list.insertBefore(place, next ?? null)
    return entry
  }

  root.addEventListener('keydown', (event) => {
    const shown = [...root.querySelectorAll<HTMLElement>('[data-nav-key]')].filter(
      (entry) => entry.getClientRects().length > 0,
    )
    const next = itemByKey(event.key, shown)
    if (!next) return
    event.preventDefault()
    next.click()
    // Opening a page moves the focus to its heading; here it stays, so that the next key press goes on from here.
    next.focus()
  })

  return {
    root,
    add(key) {
      // Tells the section row that the entry is a page and not only a workspace's name.
      entryOf(key).dataset.navPage = 'true'
    },
    mark(key) {
      const route = routeOf(key)
      let workspace = route
      while (workspace?.parent) workspace = routeOf(workspace.parent)
      for (const { key: other } of routes) {
        const entry = entries.get(other)
        const current = other === workspace?.key ? 'location' : other === key ? 'page' : undefined
        if (entry) setAttribute(entry, 'aria-current', current)
      }
    },
    showAdministration(shown) {
      const group = entries.get(administration)?.parentElement
      if (group) show(group, shown)
    },
  }
}
