import { createIcon, element, setAttribute, show } from '../../../page-tools/window/index.ts'
import type { RouteTable } from '../../route-table.ts'
import { administration, type Route } from '../../routes.ts'
import type { PageEntry } from '../shell.ts'
import { itemByKey } from './arrow-keys.ts'

export interface Sidebar {
  readonly root: HTMLElement
  /** Gives a route its entry, and the group above it one too. */
  add(route: string): void
  /** Says where the route's entry is offered, also before its page is there. */
  offer(route: string, entry: PageEntry): void
  /** Marks the open page and the group that holds it. */
  mark(route: string): void
  /** Scrolls to the marked page, which a link or the search may have opened. */
  reveal(): void
  showAdministration(shown: boolean): void
}

/** The navigation's buttons. Search, section row and pinned tools read what exists from them alone. */
export function createSidebar(root: HTMLElement, table: RouteTable, open: (route: string) => void): Sidebar {
  const entries = new Map<string, HTMLButtonElement>()
  const top = element('div', { class: 'navEntries' })
  root.append(top)
  const places = new WeakMap<Element, string>()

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

  /** A group's entry stands above the list of its pages. */
  function createPlace(route: Route, entry: HTMLButtonElement): HTMLElement {
    if (table.pagesUnder(route.key).length === 0) return entry
    const pages = element('div', { class: 'navChildren', role: 'group', 'aria-label': route.label })
    const group = element('div', { class: 'navGroup', 'data-sidebar-group': route.key }, entry, pages)
    if (route.key === administration) group.hidden = true
    return group
  }

  function listAbove({ parent }: Route): Element {
    if (!parent) return top
    return entryOf(parent).nextElementSibling ?? top
  }

  function entryOf(key: string): HTMLButtonElement {
    const known = entries.get(key)
    if (known) return known
    const route = table.routeOf(key)
    if (!route) throw new Error(`The sidebar has no route "${key}".`)
    const entry = createEntry(route)
    const place = createPlace(route, entry)
    entries.set(key, entry)
    places.set(place, key)
    const list = listAbove(route)
    const next = [...list.children].find((other) => table.orderOf(places.get(other) ?? '') > table.orderOf(key))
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
      // Tells the section row that the entry is a page and not only a group's name.
      entryOf(key).dataset.navPage = 'true'
    },
    offer(key, where) {
      const entry = entryOf(key)
      show(entry, where !== 'search')
      entry.dataset.searchOnly = String(where === 'search')
      entry.dataset.featureHidden = String(where === 'nowhere')
    },
    mark(key) {
      let outermost = table.routeOf(key)
      while (outermost?.parent) outermost = table.routeOf(outermost.parent)
      for (const [other, entry] of entries) {
        const current = other === outermost?.key ? 'location' : other === key ? 'page' : undefined
        setAttribute(entry, 'aria-current', current)
      }
    },
    reveal() {
      const marked = [...root.querySelectorAll('[aria-current]')]
      marked.at(-1)?.scrollIntoView({ block: 'nearest' })
    },
    showAdministration(shown) {
      const group = entries.get(administration)?.parentElement
      if (group) show(group, shown)
    },
  }
}
