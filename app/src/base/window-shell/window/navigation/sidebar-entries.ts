import type { PageWords } from '../../navigation-ranking.ts'

export interface NavigationSearchEntry extends PageWords {
  /** The sidebar button that opens the page. */
  source: HTMLButtonElement
}

export interface RouteWords {
  /** The one route that a sidebar key leads to. */
  canonical(key: string): string
  describe(route: string): string
}

export interface SidebarEntries {
  available(button: HTMLButtonElement): boolean
  /** The route's own button, while it is available. */
  home(route: string): HTMLButtonElement | undefined
  pages(): NavigationSearchEntry[]
}

/** What the sidebar calls the page that a button opens. */
export function navigationLabel(button: HTMLElement): string {
  return button.querySelector('.sidebarLabel')?.textContent.trim() || button.title
}

/**
 * The pages that the sidebar would let the creator open now. It is the one source of what exists, so it is read anew
 * each time.
 */
export function readSidebar(sidebar: HTMLElement, words: RouteWords): SidebarEntries {
  const buttons = [...sidebar.querySelectorAll<HTMLButtonElement>('[data-nav-key]')]

  function available(button: HTMLButtonElement): boolean {
    if (button.disabled || !button.isConnected) return false
    const searchOnly = button.dataset.searchOnly === 'true'
    for (let node: HTMLElement | null = button; node && node !== sidebar; node = node.parentElement) {
      if (node.dataset.featureHidden === 'true') return false
      if (!searchOnly && (node.hidden || node.dataset.taskExcluded === 'true')) return false
    }
    return sidebar.contains(button)
  }

  function home(route: string): HTMLButtonElement | undefined {
    const button = buttons.find((one) => one.dataset.navKey === route)
    return button && available(button) ? button : undefined
  }

  function groupOf(button: HTMLElement): string {
    const head = button.closest('[data-sidebar-group]')?.querySelector<HTMLElement>('[data-nav-key]')
    return head && head !== button ? navigationLabel(head) : ''
  }

  function pages(): NavigationSearchEntry[] {
    const entries = new Map<string, NavigationSearchEntry & { keywords: string[] }>()
    for (const button of buttons.filter(available)) {
      const route = words.canonical(button.dataset.navKey ?? '')
      const known = entries.get(route)
      const source = home(route)
      if (known) known.keywords.push(navigationLabel(button))
      if (known || !source) continue
      entries.set(route, {
        route,
        label: navigationLabel(source),
        description: words.describe(route),
        context: groupOf(source),
        keywords: [navigationLabel(button), route],
        source,
      })
    }
    return [...entries.values()]
  }

  return { available, home, pages }
}
