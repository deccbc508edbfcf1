import { createHash } from 'node:crypto'
import { join } from 'node:path'
import type { Session } from 'electron'
import { openHiddenWindow } from '../../../base/app-window/main/index.ts'
import type { Core, Host } from '../../../base/core/main/index.ts'
import { within } from '../../../base/core/wait.ts'
import { normalizePageReport, type PageQuestion, type PageReport, tiktokPageBridge } from '../page-bridge.ts'
import { type TikTokSite, tiktokPageMap } from '../page-map.ts'

const ANSWER_LIMIT = 15_000
const UNANSWERED = 'The TikTok page did not answer.'

/** What the session hears of the page that it reads. */
export interface PageNews {
  report(report: PageReport): void
  /** Another page of the site has opened. */
  moved(address: string): void
  /** The page could not be loaded, or has crashed or hangs. */
  failed(): void
  /** The creator closed what they saw of it. */
  hidden(): void
  /** The window is gone although nobody here closed it. */
  closed(): void
}

/** One window on TikTok's site. It is read while nobody sees it. */
export interface ReaderPage {
  /** The creator sees it now. */
  readonly shown: boolean
  open(address: string): void
  show(): void
  hide(): void
  /** Fails when the page doesn't answer in time. The answer is outside input. */
  ask(question: PageQuestion): Promise<unknown>
  close(): void
}

/** Each creator signs in for themselves, and finds their own sign-in again. */
export function creatorSession({ desktop }: Core, creatorId: string): Session {
  const owner = createHash('sha256').update(creatorId).digest('hex').slice(0, 32)
  return desktop.session.fromPartition(`persist:qiv-tiktok-${owner}`)
}

/** The reader's own scripts lie beside an installed app. */
export function readerFolder({ packaged, folders }: Host): string {
  return join(packaged ? folders.resources : folders.app, 'tiktok-direct')
}

export interface ReaderPageOptions {
  core: Core
  site: TikTokSite
  session: Session
  news: PageNews
  /** Runs in every page of the site, and reads it. */
  script: string
}

/** Opens the window. What it shows reaches the app only through the few messages of its own table. */
export function openReaderPage({ core, site, session, news, script }: ReaderPageOptions): ReaderPage {
  const window = openHiddenWindow(core, {
    session,
    title: 'TikTok LIVE',
    size: { width: 1100, height: 800 },
    preload: join(readerFolder(core.host), 'tiktok-page-preload'),
    mayShow: (address) => site.mayShow(address),
    opensWindows: true,
    failed: () => news.failed(),
  })
  const page = window.webContents
  const bridge = core.bridge.forWindow(window, site.isSite)
  const questions = new Map<number, (answer: unknown) => void>()
  let asked = 0
  let closing = false

  page.setAudioMuted(true)
  bridge.handle(tiktokPageBridge.begin, () => tiktokPageMap)
  bridge.on(tiktokPageBridge.report, (report) => news.report(normalizePageReport(report)))
  bridge.on(tiktokPageBridge.answer, (id, answer) => questions.get(id as number)?.(answer))

  page.on('dom-ready', () => {
    if (site.isSite(page.getURL()) && !site.isSignIn(page.getURL())) page.executeJavaScript(script).catch(() => {})
  })
  page.on('did-navigate', (_event, address, status) => {
    if (status >= 500) news.failed()
    else news.moved(address)
  })
  page.on('did-navigate-in-page', (_event, address, isMainFrame) => {
    if (isMainFrame) news.moved(address)
  })
  // The creator closes what they see; the reading behind it goes on.
  window.on('close', (event) => {
    if (closing || core.quit.allowed) return
    event.preventDefault()
    window.hide()
    news.hidden()
  })
  window.on('closed', () => {
    if (!closing) news.closed()
  })

  return {
    get shown() {
      return window.isVisible()
    },
    // A failure is told by `failed`.
    open: (address) => void window.loadURL(address).catch(() => {}),
    show: () => window.show(),
    hide: () => window.hide(),
    async ask(question) {
      asked += 1
      const id = asked
      const answered = new Promise<unknown>((settle) => questions.set(id, settle))
      bridge.push(tiktokPageBridge.onQuestion, { ...question, id })
      return within(ANSWER_LIMIT, answered, UNANSWERED).finally(() => questions.delete(id))
    },
    close() {
      closing = true
      if (!window.isDestroyed()) window.destroy()
    },
  }
}
