import { type Area, defaultSidebarRouteByArea, pagesUnder, routeOf, streamSectionRoutes } from '../../routes.ts'
import { canonicalRoute } from '../../task-navigation.ts'
import type { Navigation, RoutePage } from '../shell.ts'
import { focusFoundControl } from './found-control.ts'
import type { NavigationSearch } from './navigation-search.ts'
import type { Sidebar } from './sidebar.ts'

export interface NavigationOptions {
  sidebar: Sidebar
  search: NavigationSearch
  /** Puts the route's page on screen. */
  showPage(route: string, page: RoutePage): void
}

export interface StartedNavigation extends Navigation {
  /** The route that a key leads to now; nothing when it leads nowhere. */
  destinationOf(key: string): string | undefined
}

/** Turns every route key, old or new, into the one page that handles it, and puts that page on screen. */
export function createNavigation({ sidebar, search, showPage }: NavigationOptions): StartedNavigation {
  const pages = new Map<string, RoutePage>()
  const listeners: ((route: string) => void)[] = []
  let activeSidebarRoute = ''

  /** A workspace whose own page isn't there opens its first one that is. */
  function destinationOf(key: string): string | undefined {
    const route = canonicalRoute(key)
    if (pages.has(route)) return route
    return pagesUnder(key).find((page) => pages.has(page.key))?.key
  }

  function openSidebarRoute(key: string): void {
    const route = destinationOf(key)
    const page = route && pages.get(route)
    if (!page) return
    if (activeSidebarRoute !== route) pages.get(activeSidebarRoute)?.left?.()
    activeSidebarRoute = route
    sidebar.mark(route)
    showPage(route, page)
    for (const listener of listeners) listener(route)
    page.opened?.()
  }

  return {
    get route() {
      return activeSidebarRoute
    },
    get area(): Area {
      return routeOf(activeSidebarRoute)?.area ?? 'home'
    },
    openSidebarRoute,
    destinationOf,
    offers: (key) => destinationOf(key) !== undefined,
    showArea: (area) => openSidebarRoute(defaultSidebarRouteByArea[area] ?? 'advanced'),
    showStreamSection: (section) => openSidebarRoute(streamSectionRoutes[section] ?? 'studio'),
    provide(route, page) {
      pages.set(route, page)
      sidebar.add(route)
    },
    onRoute: (listener) => void listeners.push(listener),
    focusFoundControl,
    openSearch: () => search.open(),
    provideControls: (controls) => search.provideControls(controls),
  }
}
