import { show } from '../../page-tools/window/index.ts'
import type { RoutePage, Shell } from '../../window-shell/window/index.ts'
import type { EditorTasks } from './editor-task.ts'
import type { ConnectionScroll } from './web-view/connection-scroll-bridge.ts'
import type { RemoteNavigation } from './web-view/remote-navigation.ts'

export interface HostedRoutePage extends Pick<RoutePage, 'entry' | 'ownHeading'> {
  /** Where the page lies at the control center. */
  path(): string
  /** The panel scrolls, and the hosted page is as tall as its content. */
  panelScrolls?: boolean
  /**
   * The page is there, or what the control center shows in its place. It comes on screen once this has settled, which
   * happens again whenever it was loaded anew.
   */
  reached(): unknown
}

export interface RoutePagesOptions {
  navigation: Shell['navigation']
  frame: Pick<Shell['frame'], 'focusHeading'>
  panel: HTMLElement
  scroll: ConnectionScroll
  tasks: EditorTasks
  openRemotePath: RemoteNavigation['openRemotePath']
  syncControlWebviewSize(): void
}

export interface RoutePages {
  /** Fills a route of the window with a page of the control center. */
  provideHostedPage(route: string, page: HostedRoutePage): void
  /** Settles once the page of the open route is there, or it is known why it isn't. */
  routeOpened(): Promise<void>
}

export interface StartedRoutePages extends RoutePages {
  /** The route whose page was on screen last, and what the creator calls it. */
  readonly shown: { route: string; label: string }
  reached(): unknown
}

/** The one road to the control center's pages: wherever the web view was lent to, it comes back for them. */
export function createRoutePages(options: RoutePagesOptions): StartedRoutePages {
  const { navigation, frame, panel, scroll, tasks, openRemotePath, syncControlWebviewSize } = options
  const pages = new Map<string, HostedRoutePage>()
  let shown = { route: '', label: '' }
  let opening = Promise.resolve()

  /** The panel scrolls around some pages, and others scroll by themselves. */
  function fitRoute(): void {
    if (tasks.hosted) return
    const scrolls = pages.get(navigation.route)?.panelScrolls ?? false
    panel.classList.toggle('connectionPage', scrolls)
    scroll.setEnabled(scrolls)
    syncControlWebviewSize()
  }

  async function open(route: string, page: HostedRoutePage): Promise<void> {
    if (tasks.hosted) {
      if (!(await tasks.bringHome())) {
        if (navigation.route === route) navigation.openSidebarRoute('overlay-editor')
        return
      }
      show(panel, pages.has(navigation.route))
      fitRoute()
      if (navigation.route !== route) return
      frame.focusHeading()
    }
    await openRemotePath(page.path())
  }

  navigation.onRoute(fitRoute)

  return {
    get shown() {
      return shown
    },
    provideHostedPage(route, page) {
      const { entry, ownHeading } = page
      pages.set(route, page)
      navigation.provide(route, {
        panel: 'controlPanel',
        ...(entry && { entry }),
        ...(ownHeading && { ownHeading }),
        opened() {
          opening = open(route, page)
        },
      })
    },
    routeOpened: () => opening,
    reached() {
      const { route, label } = navigation
      const page = pages.get(route)
      if (!page) return undefined
      shown = { route, label }
      return page.reached()
    },
  }
}
