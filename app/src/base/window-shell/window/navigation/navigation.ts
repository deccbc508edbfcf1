import { capitalized } from '../../../core/capitalized.ts'
import { Listeners } from '../../../core/listeners.ts'
import type { ModuleId } from '../../../core/service-contract.ts'
import type { RouteTable } from '../../route-table.ts'
import { type Area, defaultSidebarRouteByArea, type Route, routes, streamSectionRoutes } from '../../routes.ts'
import { canonicalRoute } from '../../task-navigation.ts'
import type { Navigation, RoutePage } from '../shell.ts'
import { focusFoundControl } from './found-control.ts'
import type { NavigationSearch } from './navigation-search.ts'
import type { Sidebar } from './sidebar.ts'

const LOOK_MS = 2000

export interface NavigationOptions {
  table: RouteTable
  sidebar: Sidebar
  search: NavigationSearch
  /** Puts the route's page on screen. */
  showPage(route: string, page: RoutePage): void
  /** Leads the keyboard to the heading of the page, unless it is there already. */
  focusHeading?(): void
  /** Whether every feature has brought its pages. */
  isWhole?(): boolean
}

export interface StartedNavigation extends Navigation {
  /** Shows the menu while the pages behind it are still to come. */
  announcePages(): void
  /** Once they are there: opens the one that was asked for meanwhile. */
  openAwaited(): void
}

/** The page of a key that no table knows is reached by links alone. */
function unlisted(key: string): Route {
  const words = key.replaceAll('-', ' ')
  return { key, label: capitalized(words), area: 'home', description: '' }
}

/** Turns every route key, old or new, into the one page that handles it, and puts that page on screen. */
export function createNavigation({
  table,
  sidebar,
  search,
  showPage,
  focusHeading = () => {},
  isWhole = () => true,
}: NavigationOptions): StartedNavigation {
  const pages = new Map<string, RoutePage>()
  const shown = new Listeners<string>()
  let activeSidebarRoute = ''
  let asked = ''
  let looking: ReturnType<typeof setInterval> | undefined
  let awaited = ''
  let isOff = (_feature: ModuleId) => false
  /** What the creator keeps out of their menu, and what they ever kept out since the window opened. */
  let hidden: ReadonlySet<string> = new Set()
  const touched = new Set<string>()

  /** An older key leads elsewhere only until a feature brings its page. A group without a page opens its first. */
  function destinationOf(key: string): string | undefined {
    const route = [key, canonicalRoute(key)].find((candidate) => pages.has(candidate))
    return route ?? table.pagesUnder(key).find((page) => pages.has(page.key))?.key
  }

  const entryOf = (key: string) => pages.get(key)?.entry ?? table.routeOf(key)?.entry ?? 'sidebar'

  function provide(given: string | Route, page: RoutePage): void {
    const known = typeof given === 'string' ? table.routeOf(given) : given
    const route = known ?? unlisted(String(given))
    table.add(route)
    pages.set(route.key, page)
    sidebar.add(route.key)
    sidebar.offer(route.key, known || page.entry ? entryOf(route.key) : 'nowhere')
  }

  function featureOf(route: string): ModuleId | undefined {
    const group = table.routeOf(route)?.parent
    return pages.get(route)?.feature ?? (group ? featureOf(group) : undefined)
  }

  function offerAll(): void {
    for (const route of pages.keys()) {
      const feature = featureOf(route)
      if (!feature && !touched.has(route)) continue
      const off = hidden.has(route) || (feature !== undefined && isOff(feature))
      sidebar.offer(route, off ? 'nowhere' : entryOf(route))
    }
    for (const route of touched) {
      const isGroup = table.pagesUnder(route).some(({ key }) => pages.has(key))
      if (isGroup && !pages.has(route)) sidebar.offer(route, hidden.has(route) ? 'nowhere' : 'sidebar')
    }
  }

  function offerFeatures(off: (feature: ModuleId) => boolean): void {
    isOff = off
    offerAll()
  }

  function hideRoutes(routes: readonly string[]): void {
    hidden = new Set(routes)
    for (const route of routes) touched.add(route)
    offerAll()
  }

  function openSidebarRoute(key: string): void {
    const route = destinationOf(key)
    const page = route && pages.get(route)
    awaited = page ? '' : key
    if (!page) return
    if (activeSidebarRoute !== route) pages.get(activeSidebarRoute)?.left?.()
    activeSidebarRoute = route
    asked = key
    clearInterval(looking)
    sidebar.mark(route)
    showPage(route, page)
    shown.tellNow(route)
    page.opened?.(key)
    // Opening it may have led on to another one.
    if (activeSidebarRoute !== route) return
    focusHeading()
    if (!page.look) return
    page.look()
    looking = setInterval(() => page.look!(), LOOK_MS)
  }

  const menu = routes.filter(({ parent }) => !parent)

  function announcePages(): void {
    for (const { key } of menu) sidebar.offer(key, entryOf(key))
  }

  function openAwaited(): void {
    for (const { key } of menu) if (!destinationOf(key)) sidebar.offer(key, 'nowhere')
    if (awaited) openSidebarRoute(awaited)
    else shown.tellNow(activeSidebarRoute)
  }

  return {
    get route() {
      return activeSidebarRoute
    },
    get asked() {
      return asked
    },
    get area(): Area {
      return table.routeOf(activeSidebarRoute)?.area ?? 'home'
    },
    get label() {
      return table.routeOf(activeSidebarRoute)?.label ?? ''
    },
    openSidebarRoute,
    destinationOf,
    offers: (key) => !isWhole() || destinationOf(key) !== undefined,
    announcePages,
    openAwaited,
    showArea: (area) => openSidebarRoute(defaultSidebarRouteByArea[area] ?? 'advanced'),
    showStreamSection: (section) => openSidebarRoute(streamSectionRoutes[section] ?? 'studio'),
    provide,
    offerFeatures,
    hideRoutes,
    onRoute: shown.add,
    focusFoundControl,
    openSearch: () => search.open(),
    provideControls: (controls) => search.provideControls(controls),
    searchControlsOnly: (only) => search.controlsOnly(only),
  }
}
