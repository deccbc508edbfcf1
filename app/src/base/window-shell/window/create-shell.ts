/*
 * Builds the parts of the window, joins them, and hands them out as one shell whose `start` brings
 * it to life. Parts that need each other are tied by callbacks that look up the other part when
 * called, so the order of creation matters. Route changes travel through `navigation.onRoute`,
 * snapshots through `status.draw`. Two flags are shared: `whole` says whether all pages are
 * mounted, `incomplete` that loading them failed. `start` opens Home first, then lets `addOthers`
 * load and mount the rest.
 */
import type { PageSettings } from '../../core/page-settings.ts'
import { byId, element } from '../../page-tools/window/index.ts'
import { createRouteTable } from '../route-table.ts'
import { taskRoutes } from '../task-navigation.ts'
import { keepAccessibilityNames } from './accessibility-names.ts'
import { createAppMessageBanner } from './app-messages.ts'
import { createChatView } from './chat-view.ts'
import { createFrame } from './frame.ts'
import { keepFocus } from './keep-focus.ts'
import { createCreatorMark } from './navigation/creator-mark.ts'
import { findableCards } from './navigation/findable-cards.ts'
import { createNavigation } from './navigation/navigation.ts'
import { createNavigationSearch } from './navigation/navigation-search.ts'
import { createPinnedTools } from './navigation/pinned-tools.ts'
import { followShortcutButtons } from './navigation/shortcut-buttons.ts'
import { createSidebar } from './navigation/sidebar.ts'
import { createWorkspaceSections } from './navigation/workspace-sections.ts'
import type { Shell } from './shell.ts'
import { createStatusHeader } from './status-header.ts'
import { createStatusView, type StatusSource, setRendererReady } from './status-view.ts'
import { createStreamSession } from './stream-session.ts'
import { createStudioShell } from './studio-shell.ts'
import { tavrinBrandWelcome } from './tavrin-brand.ts'

export interface StartedShell extends Shell {
  /**
   * Opens Home and asks for the first snapshot. What the other pages need is loaded once Home is on screen, and mounted in
   * one go; a press that leads to them waits until then.
   */
  start(loadOthers?: () => Promise<() => void>): Promise<void>
}

/** A hidden window paints nothing, and goes on all the same. */
const MOST_FOR_PAINT = 100

const INCOMPLETE = 'Only Home could be loaded. Your account and settings are safe.'

/**
 * A frame callback runs before its paint, so the timeout inside it resolves behind that paint. If
 * no frame comes within 100 ms, the second timer resolves instead; whichever comes later does
 * nothing, as a promise settles once.
 */
function painted(): Promise<void> {
  return new Promise((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve))
    setTimeout(resolve, MOST_FOR_PAINT)
  })
}

/** Builds the window around the pages that the features bring. */
export function createShell(settings: PageSettings, source: StatusSource): StartedShell {
  const session = createStreamSession()
  let whole = true
  let incomplete = false
  const isWhole = () => whole
  const brand = document.querySelector<HTMLElement>('.brand')!
  // `status` is declared one line below, and itself needs `header.news`. The arrow breaks that
  // circle, but calling it while the header is still being created would throw.
  const header = createStatusHeader(brand, () => status, session)
  const status = createStatusView({ source, session, news: header.news, isWhole })
  const table = createRouteTable()
  const frame = createFrame(document.querySelector<HTMLElement>('.wrap')!, header, table)

  const sidebar = createSidebar(byId('mainNav'), table, (route) => navigation.openSidebarRoute(route))
  const search = createNavigationSearch(sidebar.root, {
    canonical: (key) => navigation.destinationOf(key) ?? key,
    describe: (route) => table.routeOf(route)?.description ?? '',
    // After a failed load nothing more arrives until a reload, so the search stops waiting, while
    // `isWhole` stays false for the navigation and the status view.
    isWhole: () => whole || incomplete,
  })
  const creatorMark = createCreatorMark()
  sidebar.root.prepend(creatorMark.root)
  const sections = createWorkspaceSections(sidebar.root)
  frame.setSections(sections.root)
  const navigation = createNavigation({
    table,
    sidebar,
    search,
    showPage: frame.showPage,
    focusHeading: frame.focusHeading,
    isWhole,
  })
  const followWorkspace = createStudioShell({
    brandTitle: brand.querySelector<HTMLElement>('.brandTitle')!,
    sidebarBrand: creatorMark.root,
    releaseBadge: header.betaBadge,
    navigation,
    status,
  })
  navigation.onRoute(followWorkspace)
  navigation.onRoute(sections.sync)
  // Handed over as a function, since the pages mounted after the start bring cards that don't
  // exist yet.
  search.provideControls(() => findableCards(navigation, frame))
  followShortcutButtons(document.body, navigation)
  const pins = createPinnedTools({
    shell: { status, navigation, frame },
    sidebar: sidebar.root,
    taskLabel: (route) => taskRoutes[route]?.label,
  })
  frame.setHeadingAction(pins.pinHomeButton)

  // The source answers undefined until `incomplete` is set, so `sayIncomplete` has to be called
  // after the flag changes, as `addOthers` does.
  const sayIncomplete = header.provideTrouble(() => {
    if (!incomplete) return undefined
    const mend = { action: 'Load the rest again', mend: () => location.reload() }
    return { sentence: INCOMPLETE, loses: 'saving', mend }
  })

  // If `load` rejects, nothing is mounted and `whole` stays false. The error goes on to the caller
  // of `start`, and neither `openAwaited` nor the last step of `start` runs.
  async function addOthers(load: () => Promise<() => void>): Promise<void> {
    try {
      const mount = await load()
      status.startOver(() => {
        mount()
        // Comes after `mount()`, so a mount that throws never leaves the window marked as whole.
        whole = true
      })
    } catch (error) {
      // The main process looks for this once, soon after the page was loaded, and tells the creator.
      setRendererReady('error')
      incomplete = true
      sayIncomplete()
      throw error
    }
    navigation.openAwaited()
  }

  const shell: StartedShell = {
    settings,
    status,
    session,
    chatView: createChatView(status),
    navigation,
    frame,
    creatorMark,
    pinnedTools: pins.root,
    provideTrouble: header.provideTrouble,
    provideSessionWait: header.provideSessionWait,
    provideHeaderDeeds: header.provide,
    async start(loadOthers) {
      // Set before Home opens, because the navigation and the status view read it through
      // `isWhole`. Without a loader the window is whole from the beginning.
      whole = !loadOthers
      if (loadOthers) navigation.announcePages()
      keepAccessibilityNames()
      keepFocus()
      navigation.openSidebarRoute('command')
      setRendererReady('booted')
      // Not awaited: the other pages load without waiting for the first snapshot.
      void status.initializeDesktopStatus()
      if (loadOthers) {
        await painted()
        await addOthers(loadOthers)
      }
      // Home stands first in the sidebar. Looking for it there would lay out the whole page once more.
      navigation.onRoute(sidebar.reveal)
    },
  }

  const about = { panel: 'customizePanel', routes: ['advanced-overview'], order: 1000 } as const
  // Given as a function, so the frame makes the card only once `advanced-overview` is opened. Its
  // order of 1000 puts it behind cards that name none, which count as 100.
  frame.place(() => element('section', { class: 'card' }, tavrinBrandWelcome()), about)
  const messages = createAppMessageBanner({
    open: (action) => navigation.openSidebarRoute(action === 'account' ? 'account-settings' : action),
  })

  // A session belongs to the creator who started it. The same one, connected anew, goes on with it.
  status.arrive((_, { creatorLeft }) => creatorLeft && session.requestStreamAssistant(false))
  status.draw(header.renderPersistentStatus)
  status.draw(({ appMessages }) => messages.sync(appMessages))
  // Anything but exactly `true` hides the administration. A creator who loses the right while an
  // `admin-` page is open is led back to Home, since hiding the sidebar entries alone would leave
  // that page on screen.
  status.draw(({ accountEntitlement }) => {
    const allowed = accountEntitlement.serviceAdministrator === true
    sidebar.showAdministration(allowed)
    if (!allowed && navigation.route.startsWith('admin-')) navigation.openSidebarRoute('command')
  })
  status.draw(pins.renderPinnedTools, 'menu')
  status.draw(frame.refreshHeadline, 'menu')
  return shell
}
