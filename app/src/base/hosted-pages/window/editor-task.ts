import { HOSTED_PAGES } from '../../core/service-contract.ts'
import { wait } from '../../core/wait.ts'
import { setClass, setFlag, show } from '../../page-tools/window/index.ts'
import dashboardPanels from './hosted/dashboard-panels.ts?script'
import type { ConnectionScroll } from './web-view/connection-scroll-bridge.ts'
import type { HostedPage } from './web-view/hosted-page.ts'
import { executeRemoteControlScript, runInPage } from './web-view/run-in-page.ts'
import { awaitWebviewGuest } from './web-view/web-view.ts'

const RETRY_DELAYS = [500, 1500]

/** Tries again until the delays are used up, then fails as `load` did. Nothing once somebody wants something newer. */
export async function retryHostedEditorLoad<Result>(
  load: () => Promise<Result>,
  current: () => boolean,
  delays: readonly number[] = RETRY_DELAYS,
): Promise<Result | undefined> {
  for (const delay of delays) {
    try {
      return await load()
    } catch {
      if (!current()) return undefined
      await wait(delay)
      if (!current()) return undefined
    }
  }
  return load()
}

/**
 * "kept": the page before it holds something unsaved, and the creator stays with it. "signed-out": the control center asks
 * for a sign-in, though the computer is connected. Once that is done, the task loads by itself.
 */
export type EditorTaskState = 'loading' | 'ready' | 'failed' | 'kept' | 'signed-out'

export interface EditorTask {
  /** Where the page is to stand. */
  container: HTMLElement
  /** What the creator calls it. */
  title: string
  task: 'giveaways' | 'community-points' | 'community-rewards'
  focus: '' | 'bonus'
  /** Hears how it goes, also later on when the page was loaded anew. */
  tell(state: EditorTaskState): void
}

export interface EditorTaskOptions {
  page: HostedPage
  /** Holds the view; it is moved as a whole. */
  panel: HTMLElement
  scroll: ConnectionScroll
  creator(): string
  mayLeave(): Promise<boolean>
  openRemotePath(path: string): Promise<void>
  applyRemoteArea(area: string): Promise<void>
  syncControlWebviewSize(): void
}

export interface EditorTasks {
  /** The window's one web view stands in another page of the window. */
  readonly hosted: boolean
  /** Of the task that the page shows; empty while it stands in its own place. */
  readonly title: string
  showEditorTask(task: EditorTask): Promise<void>
  /** Puts the view back, out of sight. Answers false when the creator stays because of something unsaved. */
  bringHome(): Promise<boolean>
  /** The page was loaded anew, and shows everything again. */
  pageLoaded(): void
}

/**
 * Lends the one web view to another page of the window, for one task of the creator dashboard. Moving it costs the page
 * that it shows: it loads again where it arrives. So it stays until it is needed elsewhere.
 */
export function createEditorTasks(options: EditorTaskOptions): EditorTasks {
  const { page, panel, scroll } = options
  const home = document.createComment('the control center is elsewhere')
  /** Rises with each wish, so that an older one ends without a word. */
  let revision = 0
  let open: { wanted: EditorTask; state: EditorTaskState } | undefined

  async function prepare({ task, focus }: EditorTask, creator: string, current: () => boolean): Promise<unknown> {
    await options.openRemotePath(HOSTED_PAGES.dashboard)
    if (!current()) return undefined
    if (page.remotePath === HOSTED_PAGES.signIn) return 'signed-out'
    if (!page.remotePageReady || page.remotePath !== HOSTED_PAGES.dashboard) {
      throw new Error('The creator dashboard did not open.')
    }
    await options.applyRemoteArea('giveaways')
    return runInPage(page.view, dashboardPanels, 'showProjectTask', creator, task, focus)
  }

  function moveInto(container: HTMLElement): void {
    if (!home.parentNode) panel.before(home)
    container.append(panel)
    setClass(panel, 'connectionPage', false)
    setClass(panel, 'projectWidgetPage', true)
    show(panel, true)
    const around = container.closest<HTMLElement>('.panel')
    if (around) scroll.setPanel(around)
  }

  async function showEditorTask(wanted: EditorTask): Promise<void> {
    revision += 1
    const own = revision
    const creator = options.creator()
    const current = () => own === revision && creator !== '' && options.creator() === creator
    const moved = !wanted.container.contains(panel)
    if (moved && page.remotePageReady && !(await options.mayLeave())) {
      if (current()) wanted.tell('kept')
      return
    }
    if (!current()) return
    open = { wanted, state: 'loading' }
    wanted.tell('loading')
    if (moved) moveInto(wanted.container)
    setFlag(panel, 'inert', true)
    scroll.setEnabled(true)
    await awaitWebviewGuest(page.view)
    if (!current()) return
    try {
      const confirmed = await retryHostedEditorLoad(() => prepare(wanted, creator, current), current)
      if (!current()) return
      if (confirmed === 'signed-out') {
        open = { wanted, state: confirmed }
        return wanted.tell(confirmed)
      }
      if (confirmed !== true) throw new Error('The page belongs to somebody else.')
    } catch {
      if (current()) wanted.tell('failed')
      return
    }
    open = { wanted, state: 'ready' }
    setFlag(panel, 'inert', false)
    options.syncControlWebviewSize()
    wanted.tell('ready')
  }

  return {
    get hosted() {
      return open !== undefined
    },
    get title() {
      return open?.wanted.title ?? ''
    },
    showEditorTask,
    async bringHome() {
      revision += 1
      if (!open) return true
      const own = revision
      if (page.remotePageReady && !(await options.mayLeave())) return false
      if (own !== revision) return false
      await executeRemoteControlScript(page.view, dashboardPanels, 'leaveProjectTask')
      open = undefined
      home.replaceWith(panel)
      show(panel, false)
      setFlag(panel, 'inert', false)
      setClass(panel, 'projectWidgetPage', false)
      scroll.setPanel(panel)
      return true
    },
    pageLoaded() {
      const shown = open?.state === 'ready' || open?.state === 'signed-out'
      if (open && shown && page.remotePath === HOSTED_PAGES.dashboard) void showEditorTask(open.wanted)
    },
  }
}
