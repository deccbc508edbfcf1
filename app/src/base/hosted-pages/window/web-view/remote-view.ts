import { HOSTED_PAGES } from '../../../core/service-contract.ts'
import { wait } from '../../../core/wait.ts'
import { setClass } from '../../../page-tools/window/index.ts'
import leaving from '../hosted/leaving.ts?script'
import { createHostedPage, type HostedPage } from './hosted-page.ts'
import { createLoadingNote } from './loading-note.ts'
import { type PageEventOptions, watchHostedPage } from './page-events.ts'
import { createProblemPanel, type ProblemRemedy } from './problem-panel.ts'
import { createGuestReplacement } from './remote-load.ts'
import { createRemoteNavigation, type RemoteNavigation } from './remote-navigation.ts'
import { createRemoteRecovery } from './remote-recovery.ts'
import { executeRemoteControlScript, runInPage } from './run-in-page.ts'
import { type ControlWebview, listen } from './web-view.ts'

const UNREACHED = 'This page could not open. Try again reloads it; the rest of QIV Tavrin remains available.'
const ANSWER_LIMIT = 1500
const PICTURE_WAIT = 1000
/** Where the page is lent to another one, that one says what went wrong. */
const OFF_SCREEN = '[hidden], [data-task-excluded="true"], .projectWidgetPage'

export interface RemoteViewOptions extends Pick<PageEventOptions, 'asked' | 'loaded'> {
  view: ControlWebview
  /** Holds the view. */
  panel: HTMLElement
  /** The control center's origin. */
  origin: string
  /** The selected page is there. It is shown once this has settled. */
  reached(): unknown
  /** The shown page holds something unsaved. Asks the creator whether to leave it all the same. */
  confirmLeaving(): Promise<boolean>
  /** The page that was shown before the selection stays. */
  stayed(): void
  signIn(): void
  home(): void
}

export interface RemoteView {
  readonly page: HostedPage
  readonly navigation: RemoteNavigation
  /** Shows a sentence in place of the page, which is opened again after a while unless only a sign-in mends it. */
  showControlCenterProblem(message: string, needsSignIn?: boolean): void
  /** The page is fine, but something that it asked for can't be done. It waits behind the sentence as it is. */
  showControlCenterAdvice(message: string): void
  /** Leads to what is said in place of the page. */
  focusProblem(): void
  /** Whether the page may go. It may hold something that the creator hasn't saved. */
  mayLeave(): Promise<boolean>
}

/** The one web view with everything that keeps a page in it: opening, failures, trying again. */
export function createRemoteView(options: RemoteViewOptions): RemoteView {
  const { view, panel, origin } = options
  const page = createHostedPage(view, origin)
  const replacement = createGuestReplacement(view)
  const loading = createLoadingNote()
  /** Why the navigation under way failed so far. It counts only when the last try fails too. */
  let heldProblem = ''

  /** Rises whenever a page goes, since it no longer belongs to the heading above it. */
  let departures = 0

  function conceal(): void {
    departures += 1
    setClass(view, 'concealed', true)
  }

  async function reveal(ready?: unknown): Promise<void> {
    const departure = departures
    await ready
    if (departure === departures) setClass(view, 'concealed', false)
  }

  // A picture that doesn't come keeps nobody from the rest of its page.
  listen(view, 'dom-ready', () => void reveal(wait(PICTURE_WAIT)))

  const navigation = createRemoteNavigation({
    page,
    resetRemoteWebview: replacement.resetRemoteWebview,
    begun(recovery) {
      // A page that is tried again by itself stays behind its problem until it is there.
      if (recovery) return
      heldProblem = ''
      problem.hideProblem()
      loading.begin()
    },
    leaving: conceal,
    reached() {
      loading.end()
      problem.hideProblem()
      void reveal(options.reached())
    },
    unreached() {
      void reveal()
      loading.end()
      if (!page.state.authorizationReady(page.address)) showControlCenterProblem(heldProblem || UNREACHED)
    },
    mayLeave,
    stay() {
      loading.end()
      options.stayed()
    },
  })

  async function mayLeave(anyhow = false): Promise<boolean> {
    // A page that can't answer, or hangs, is not waited for.
    const answer = runInPage(view, leaving, 'objectsToLeaving').catch(() => false)
    const objects = await Promise.race([answer, wait(ANSWER_LIMIT)])
    if (objects !== true) return true
    const confirmed = anyhow || (await options.confirmLeaving())
    if (confirmed) await executeRemoteControlScript(view, leaving, 'leave')
    return confirmed
  }

  const recovery = createRemoteRecovery(navigation)
  const problem = createProblemPanel(view, { mend, home })
  view.before(loading.root, problem.root)

  function tell(message: string, remedy: ProblemRemedy): void {
    // A late failure of a page that nobody looks at must not take over what is on screen.
    if (panel.closest(OFF_SCREEN)) return
    problem.showProblem(message, remedy)
    if (remedy === 'reload') recovery.scheduleRemoteRecovery(navigation.requestedRemotePath || page.remotePath)
    else recovery.cancelRemoteRecovery()
  }

  function showControlCenterProblem(message: string, needsSignIn = false): void {
    tell(message, needsSignIn ? 'sign-in' : 'reload')
  }

  function mend(remedy: ProblemRemedy): void {
    recovery.cancelRemoteRecovery()
    const path = navigation.requestedRemotePath || page.remotePath || HOSTED_PAGES.dashboard
    if (remedy === 'sign-in') options.signIn()
    else if (remedy === 'return') problem.hideProblem()
    else void navigation.openRemotePath(path, { force: true })
  }

  function home(): void {
    navigation.abandonSelection()
    recovery.cancelRemoteRecovery()
    problem.hideProblem()
    options.home()
  }

  function settleWell(): void {
    recovery.recovered()
    loading.end()
    problem.hideProblem()
  }

  watchHostedPage({
    page,
    resetting: () => replacement.resettingRemoteWebview,
    asked: options.asked,
    failed(message) {
      if (navigation.remoteNavigationInFlight) heldProblem = message
      else showControlCenterProblem(message)
    },
    authorizing: settleWell,
    loaded() {
      settleWell()
      options.loaded()
    },
  })

  return {
    page,
    navigation,
    showControlCenterProblem,
    showControlCenterAdvice: (message) => tell(message, 'return'),
    focusProblem: problem.focusProblem,
    mayLeave: () => mayLeave(),
  }
}
