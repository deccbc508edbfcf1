/*
 * Puts the control center's pages into the window's one web view and returns a single object
 * through which other features use them. Opening a route requests a remote path; when the page is
 * reached, either the signed-out notice appears or the route's own callback shows its part of the
 * page. Actions asked for by the page come back by name and are looked up in `answers`. The pieces
 * share the page, the panel and the scroll state, and name one another in closures that run later,
 * so nothing may call those closures before mounting has got that far.
 */
import './hosted-pages.css'
import type { WindowAccount } from '../../account/window/index.ts'
import type { BridgeOf } from '../../core/bridge-table.ts'
import { Listeners } from '../../core/listeners.ts'
import { HOSTED_PAGES } from '../../core/service-contract.ts'
import { byId, setClass } from '../../page-tools/window/index.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import type { hostedPagesBridge } from '../bridge.ts'
import { accountDocument, type HostedRoute, hostedRoutes } from '../hosted-routes.ts'
import { type ContextBars, createContextBars } from './context-bars.ts'
import { onDesktopLogoutRequest } from './desktop-logout.ts'
import { createEditorTasks, type EditorTasks } from './editor-task.ts'
import { createEmbeddedLook } from './embedded-look.ts'
import { createExternalAuthorization, type ExternalAuthorizationBridge } from './external-authorization.ts'
import leaving from './hosted/leaving.ts?script'
import { createHostedParts, type HostedParts } from './hosted-parts.ts'
import { handOverLocalControl } from './local-control.ts'
import { createRoutePages, type RoutePages } from './route-pages.ts'
import { createSetupGuide, type SetupGuide } from './setup-guide.ts'
import { type ConnectionScroll, connectionScroll } from './web-view/connection-scroll-bridge.ts'
import type { HostedPage } from './web-view/hosted-page.ts'
import type { RemoteNavigation } from './web-view/remote-navigation.ts'
import { createRemoteView, type RemoteView } from './web-view/remote-view.ts'
import { executeRemoteControlScript } from './web-view/run-in-page.ts'
import { type ControlWebview, openControlWebview } from './web-view/web-view.ts'
import { createWebviewSizing } from './web-view/web-view-size.ts'

/**
 * Shown only while the status says the computer is connected, so its second sentence holds.
 */
const SIGNED_OUT =
  'Sign in again to see this page. Your computer remains connected and your saved settings are unchanged.'

/** What the hosted pages ask of the main process. */
export interface HostedPagesBridge extends BridgeOf<typeof hostedPagesBridge>, ExternalAuthorizationBridge {
  /**
   * Passed on as a function, so a page load hands over the means to ask for the token and not a
   * token fetched at mounting.
   */
  localControlToken(): Promise<string>
}

/** The control center's pages in the window's one web view, for every feature that needs one of them. */
export interface HostedPages
  extends HostedParts,
    ContextBars,
    RoutePages,
    Pick<RemoteNavigation, 'openRemotePath'>,
    Pick<RemoteView, 'showControlCenterProblem' | 'focusProblem'>,
    Pick<SetupGuide, 'provideSpeech'>,
    Pick<EditorTasks, 'showEditorTask' | 'bringHome'> {
  readonly page: HostedPage
  readonly scroll: ConnectionScroll
  /**
   * A change in the panel's own size calls this already, through the observer at the end of
   * mounting.
   */
  syncControlWebviewSize(): void
  /** Opens the creator's browser, where one approval signs these pages in again. */
  signInAgain(): void
  /** A hosted page asked for the set-up of Direct TikTok. */
  readonly tiktokSetupAsked: Listeners<void>
}

/**
 * Meant to run once per window: it subscribes to the shell, the account, the bridge and the
 * window's focus and keeps no handle to undo that, so a second call would double every reaction.
 */
export function mountHostedPages(shell: Shell, bridge: HostedPagesBridge, account: WindowAccount): HostedPages {
  const { navigation } = shell
  const origin = shell.settings.controlCenterOrigin
  const panel = shell.frame.panel('controlPanel')
  const view = byId<ControlWebview>('controlWebview')
  const tiktokSetupAsked = new Listeners<void>()

  // These callbacks name `routes`, `tasks` and `answers`, which are constants declared further
  // down. Calling one while the view is still being created would throw.
  const remote = createRemoteView({
    view,
    panel,
    origin,
    // The order matters: on a connected computer that landed on the sign-in page the first call
    // answers true, and the route's callback is skipped, as its part isn't on that page.
    reached: () => explainSignedOut() || routes.reached(),
    loaded: dressPage,
    confirmLeaving,
    // Reads `routes.shown` at the moment of the call, so the sidebar returns to the route shown
    // then.
    stayed: () => navigation.openSidebarRoute(routes.shown.route),
    signIn() {
      navigation.openSidebarRoute('connections')
      void account.connectAccount()
    },
    home: () => navigation.openSidebarRoute('command'),
    asked: (action) => answers[action](),
  })
  const { page, showControlCenterProblem } = remote
  const { openRemotePath } = remote.navigation
  const parts = createHostedParts({
    page,
    // Either half changing makes `parts` drop an answer that comes late. Two routes can share one
    // document, so “7 community” turning into “7 connections” counts as another selection though
    // the navigation id is the same.
    selection: () => `${remote.navigation.remoteNavigationId} ${navigation.route}`,
    showControlCenterProblem,
  })
  // The scroll state and the sizing need each other. The arrow function puts off the lookup of
  // `syncControlWebviewSize`, which doesn't exist yet on this line.
  const scroll = connectionScroll(view, panel, origin, () => syncControlWebviewSize())
  const syncControlWebviewSize = createWebviewSizing(view, panel, () => scroll.height)
  const tasks = createEditorTasks({
    page,
    panel,
    scroll,
    // Read anew on each call, because the status can change after mounting.
    creator: () => shell.status.creator,
    mayLeave: remote.mayLeave,
    openRemotePath,
    applyRemoteArea: parts.applyRemoteArea,
    syncControlWebviewSize: () => syncControlWebviewSize(),
  })
  const routes = createRoutePages({
    navigation,
    frame: shell.frame,
    panel,
    scroll,
    tasks,
    openRemotePath,
    syncControlWebviewSize: () => syncControlWebviewSize(),
  })
  const contextBars = createContextBars(shell, syncControlWebviewSize)
  const guide = createSetupGuide(shell, page, remote.showControlCenterAdvice)
  const giveLook = createEmbeddedLook(page)
  const refreshAfterExternalAuthorization = createExternalAuthorization(shell, bridge, page)

  /** The pages belong to another sign-in now. */
  function reopen(): Promise<void> {
    // Repeats the path requested last, hence `force`; when none has been requested, the empty path
    // gives way to the dashboard.
    const path = remote.navigation.requestedRemotePath || HOSTED_PAGES.dashboard
    return openRemotePath(path, { force: true })
  }

  // Reopens at most twice. If the second try ends on the sign-in page too, it stays there instead
  // of looping.
  async function reopenSignedIn(): Promise<void> {
    await reopen()
    // A page that was on its way already had asked without the new sign-in.
    if (page.remotePath === HOSTED_PAGES.signIn) await reopen()
  }

  /** A computer that is paired but whose pages are signed out needs the browser once, not another pairing. */
  function explainSignedOut(): boolean {
    // The answer is true even during a desktop logout. Only the message is held back then; the
    // caller still must not treat the page as the one the route wanted.
    const explained = page.remotePath === HOSTED_PAGES.signIn && shell.status.connected
    if (explained && !account.desktopLogoutInProgress) showControlCenterProblem(SIGNED_OUT, true)
    return explained
  }

  // Account sections return early, so `alone` has no effect on them. On the dashboard the area is
  // applied first and the single task is picked out of it afterwards. A refused request is
  // reported inside `parts` and not thrown, so the check after it runs either way.
  async function showPart({ key, document, part, alone }: HostedRoute): Promise<void> {
    if (document === accountDocument) return parts.applyAccountSection(part)
    await parts.applyRemoteArea(part)
    // By now the page may show another part, of which this would leave nothing.
    if (alone && key === navigation.route) await parts.showTask(key)
  }

  // Runs for each loaded page, since a new document has lost whatever was done to the one before.
  // The look and the local control are not awaited, and a failed hand-over is dropped, so neither
  // holds up the rest.
  function dressPage(): void {
    explainSignedOut()
    tasks.pageLoaded()
    void giveLook()
    void handOverLocalControl(page, shell.settings.overlayOrigin, bridge.localControlToken).catch(() => {})
  }

  // The route is opened before the focus is asked for, because the field belongs to that route.
  function openChatLength(): void {
    navigation.openSidebarRoute('community')
    navigation.focusFoundControl('#chatLengthInput')
  }

  // Ignored until the page is ready and a creator is known. The route opens first, so listeners
  // are told when the connections page is already selected.
  function openTikTokSetup(): void {
    if (!page.remotePageReady || !shell.status.creator) return
    navigation.openSidebarRoute('connections')
    void tiktokSetupAsked.tell()
  }

  /** The page's own sign-in doesn't connect this computer. The button above it does. */
  function hideSignIn(): void {
    // Compares with `false` strictly: while there is no current status the value is undefined, and
    // the class stays off until the computer is known to be unpaired.
    setClass(panel, 'connectsFirst', navigation.route === 'connections' && shell.status.current?.paired === false)
  }

  /** The page may be out of sight by now: the creator has gone on, and only its next one needs the place. */
  function confirmLeaving(): Promise<boolean> {
    // Here `page` is the name used in the question, not the hosted page of the outer scope. An
    // editor task's title wins; without one the route's label is used, so “Giveaways” gives “Leave
    // “Giveaways” without saving?”.
    const page = tasks.title || routes.shown.label
    const unsaved = `What you changed on “${page}” isn’t saved yet, and would be lost.`
    return shell.frame.confirmInApp(unsaved, `Leave “${page}” without saving?`)
  }

  // No address is passed along: the script inside the page has to know which link was held back.
  // Without a yes, nothing is run there.
  async function confirmLink(): Promise<void> {
    if (await confirmLeaving()) await executeRemoteControlScript(view, leaving, 'followLink')
  }

  // The keys must equal the action names that `asked` receives, since it calls the entry without
  // checking that there is one.
  const answers = {
    'confirm-leaving': () => void confirmLink(),
    'open-search': navigation.openSearch,
    'open-chat-length': openChatLength,
    'open-tiktok-setup': openTikTokSetup,
  }

  for (const route of hostedRoutes) {
    // `document` is the route's hosted document here, not the window's. An unlisted route gets the
    // entry “search” and its own heading, “connections” gets only the heading, and other routes
    // get neither; for a listed route the spread adds no `entry` key at all.
    const { key, document, panelScrolls = false, unlisted = false } = route
    routes.provideHostedPage(key, {
      path: () => document.path,
      panelScrolls,
      ...(unlisted && { entry: 'search' }),
      // The strip above these pages is their head.
      ownHeading: key === 'connections' || unlisted,
      reached: () => showPart(route),
    })
  }
  // The class depends on both the route and the pairing status, so a change in either has to
  // recompute it.
  navigation.onRoute(hideSignIn)
  shell.status.draw(hideSignIn)
  onDesktopLogoutRequest(page, sessionStorage, () => {
    account.completeDesktopLogout().catch((error) => showControlCenterProblem(error.message))
  })
  // What the view shows was loaded under the earlier sign-in, so it is requested again.
  account.connected.add(() => void reopenSignedIn())
  bridge.onHostedPageAction((action) => {
    if (action.kind === 'connect-account') void account.connectAccount()
    else guide.follow(action)
  })
  // An observer also reports once when it starts observing, which gives the view its first size
  // without a resize.
  new ResizeObserver(syncControlWebviewSize).observe(panel)
  // Coming back from the browser focuses the window, which is the moment to look for a finished
  // authorization. Other focus changes run it too.
  window.addEventListener('focus', () => void refreshAfterExternalAuthorization())
  // Comes after the subscriptions and constants above, so that the first page's events find them
  // in place.
  openControlWebview(view, origin)

  // The spreads come first, so a member named below them would win over one of the same name from
  // `parts` or `contextBars`.
  return {
    ...parts,
    ...contextBars,
    page,
    scroll,
    tiktokSetupAsked,
    openRemotePath,
    syncControlWebviewSize,
    signInAgain: () => void account.connectAccount(),
    showControlCenterProblem,
    focusProblem: remote.focusProblem,
    showEditorTask: tasks.showEditorTask,
    bringHome: tasks.bringHome,
    provideHostedPage: routes.provideHostedPage,
    routeOpened: routes.routeOpened,
    provideSpeech: guide.provideSpeech,
  }
}
