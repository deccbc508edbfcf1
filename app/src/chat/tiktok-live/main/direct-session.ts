import type { Cookies } from 'electron'
import { parseDirectPageSummary } from '../../tiktok/live-analytics.ts'
import type {
  DirectReaderObservation,
  DirectTikTokReaderState,
  DirectViewerDisplay,
} from '../../tiktok/observations.ts'
import { countOf } from '../gift-receipt.ts'
import type { PageQuestion, PageReport, PageView } from '../page-bridge.ts'
import type { TikTokSite } from '../page-map.ts'
import { PageRows } from './page-rows.ts'
import type { PageNews, ReaderPage } from './reader-page.ts'

const SECOND = 1000
const MINUTE = 60 * SECOND
/** How long the page may show nothing that is known. */
const BLANK_LIMIT = 25 * SECOND
const FIRST_RETRY = 3 * SECOND
const LONGEST_RETRY = 5 * MINUTE
/** A page that shows nothing known so often in a row has changed. */
const MOST_STALLS = 3
/** A creator who streams elsewhere may go LIVE here late in the evening, and isn't asked to help until then. */
const LIVE_WAIT = 12 * 60 * MINUTE
/** How often it is looked whether the LIVE has begun. Each look loads the whole page beside a game. */
const FIRST_LOOKS = MINUTE
const LATER_LOOKS = 3 * MINUTE
const FIRST_HOUR = 60 * MINUTE
/** A chat that says nothing for so long is opened anew, in case the page no longer hears it; then less and less often. */
const FIRST_QUIET = 5 * MINUTE
const LONGEST_QUIET = 40 * MINUTE
const PULSE_PAUSE = 30 * SECOND
const SIGN_IN_LOOK = 3 * SECOND
/** How often it is looked whether the creator still has the page before them. */
const UNSEEN_LOOK = 3 * SECOND

export interface ReaderSession {
  cookies: Pick<Cookies, 'get'>
  clearStorageData(): Promise<void>
}

export interface DirectSessionOptions {
  site: TikTokSite
  /** What a moment of TikTok's is on this computer's clock. */
  here(moment: number): number
  sessionFor(creatorId: string): ReaderSession
  openPage(creatorId: string, news: PageNews): ReaderPage
  onStatus(state: DirectTikTokReaderState): void
  onObservation(observation: DirectReaderObservation): void
  /** Chat came back after its quiet page was opened anew. */
  onReconnected(): void
}

/** One reading of a creator's LIVE, from its start to its end. */
interface Reading {
  creatorId: string
  handle: string
  rows: PageRows
  /** Missing until the LIVE is first opened, and after its window was lost. */
  page: ReaderPage | undefined
}

/** Reads one creator's LIVE page at a time, and keeps it readable through everything that such a page does. */
export class DirectSession {
  readonly #options: DirectSessionOptions
  #reading: Reading | undefined
  #state: DirectTikTokReaderState = 'stopped'
  /** The next thing to do unless the page says something before. */
  #next: ReturnType<typeof setTimeout> | undefined
  #pulse: ReturnType<typeof setTimeout> | undefined
  #failures = 0
  #waitUntil = 0
  #quiet = FIRST_QUIET
  /** The page was opened anew because its chat was quiet, and nothing has come since. */
  #woken = false
  /** This LIVE was being read when the page was opened anew. */
  #interrupted = false
  /** The sign-in with which the page still asked for one. */
  #refusedSignIn = ''
  /** Its window shows another page of the site, which may be somebody else's LIVE. */
  #elsewhere = false

  constructor(options: DirectSessionOptions) {
    this.#options = options
  }

  get state(): DirectTikTokReaderState {
    return this.#state
  }

  start(creatorId: string, handle: string): void {
    this.stop()
    const { here, onObservation } = this.#options
    const rows = new PageRows({
      handle,
      here,
      observe: (observation) => this.#reading?.rows === rows && onObservation(observation),
    })
    this.#failures = 0
    this.#quiet = FIRST_QUIET
    this.#refusedSignIn = ''
    this.#elsewhere = false
    this.#interrupted = false
    this.#reading = { creatorId, handle, rows, page: undefined }
    this.#tell('opening')
    this.attach()
  }

  #openWindow(reading: Reading): ReaderPage {
    // What an earlier window still says reaches nobody.
    const current = () => this.#reading === reading && reading.page === page
    const page = this.#options.openPage(reading.creatorId, {
      report: (report) => current() && this.#report(report),
      moved: (address) => current() && this.#moved(address),
      failed: () => current() && this.#retry('page-unavailable'),
      // Whoever looked around on the site has finished.
      hidden: () => current() && this.#state === 'other-page' && this.#openRoom('navigating'),
      closed: () => {
        if (!current()) return
        reading.page = undefined
        this.#retry('recovering')
      },
    })
    return page
  }

  stop(): void {
    const reading = this.#reading
    if (!reading) return
    reading.rows.end()
    this.#reading = undefined
    clearTimeout(this.#next)
    clearTimeout(this.#pulse)
    reading.page?.close()
    this.#tell('stopped')
  }

  /** The creator goes live now, or soon: looks for the LIVE at once and waits for it anew. */
  attach(): void {
    this.#waitUntil = performance.now() + LIVE_WAIT
    if (this.#reading && !['observing', 'sign-in', 'navigating'].includes(this.#state)) this.#openRoom('navigating')
  }

  /** Does what the creator asked of the window; answers whether it was done. */
  navigate(action: string): boolean {
    const page = this.#reading?.page
    if (!page) return false
    if (action === 'show') page.show()
    else if (action === 'hide') page.hide()
    else if (action === 'room') {
      this.#waitUntil = performance.now() + LIVE_WAIT
      this.#openRoom('navigating')
    } else if (action === 'sign-in') {
      page.open(this.#options.site.signInAddress)
      page.show()
    } else return false
    return true
  }

  async hasSavedSignIn(creatorId: string): Promise<boolean> {
    return (await this.#signIn(creatorId)) !== ''
  }

  /** Only while nothing reads with it. */
  async forgetSignIn(creatorId: string): Promise<boolean> {
    if (this.#reading) return false
    await this.#options.sessionFor(creatorId).clearStorageData()
    return !(await this.hasSavedSignIn(creatorId))
  }

  /** The answer is outside input. */
  async ask(question: PageQuestion): Promise<unknown> {
    const page = this.#reading?.page
    if (!page || this.#state !== 'observing') throw new Error('TikTok is not being read.')
    return page.ask(question)
  }

  #tell(state: DirectTikTokReaderState): void {
    this.#state = state
    this.#options.onStatus(state)
  }

  #later(pause: number, work: () => void): void {
    clearTimeout(this.#next)
    this.#next = setTimeout(work, pause)
  }

  /** Opens the LIVE anew, but never under the creator's eyes: they may be solving a puzzle that TikTok asks for. */
  #openUnseen(): void {
    if (this.#reading?.page?.shown) this.#later(UNSEEN_LOOK, () => this.#openUnseen())
    else this.#openRoom()
  }

  #openRoom(state?: DirectTikTokReaderState): void {
    const reading = this.#reading!
    const { handle, rows } = reading
    reading.page ??= this.#openWindow(reading)
    clearTimeout(this.#pulse)
    this.#interrupted ||= this.#state === 'observing'
    rows.opened(this.#interrupted)
    if (state) this.#tell(state)
    this.#later(BLANK_LIMIT, () => this.#retry('capture-stalled'))
    reading.page.open(this.#options.site.roomAddress(handle))
  }

  /** Says what is wrong, and tries again after a pause that grows. */
  #retry(state: DirectTikTokReaderState): void {
    this.#interrupted ||= this.#state === 'observing'
    clearTimeout(this.#pulse)
    const pause = Math.min(FIRST_RETRY * 2 ** this.#failures, LONGEST_RETRY)
    this.#failures += 1
    this.#tell(state === 'capture-stalled' && this.#failures > MOST_STALLS ? 'capture-unavailable' : state)
    // Where nothing has loaded, nothing can be lost.
    this.#later(pause, () => (state === 'page-unavailable' ? this.#openRoom() : this.#openUnseen()))
  }

  #report({ view, rows, viewers, summary }: PageReport): void {
    if (this.#elsewhere) return
    if (view) this.#shows(view)
    if (summary) this.#summarize(summary)
    // A page that is left may still have something to say.
    if (this.#state !== 'observing') return
    const count = displayedCount(viewers)
    if (count) this.#options.onObservation({ kind: 'viewer-display', value: count })
    if (rows.length === 0) return
    this.#heard(rows.some(({ late }) => !late))
    this.#reading?.rows.take(rows)
  }

  #shows(view: PageView): void {
    if (view === 'chat') this.#observe()
    else if (view === 'sign-in') void this.#needSignIn()
    else if (view === 'offline' || view === 'ended') this.#waitForLive()
    // Its parts may only be missing for a moment.
    else if (this.#state === 'observing') this.#later(BLANK_LIMIT, () => this.#retry('capture-stalled'))
  }

  #observe(): void {
    this.#failures = 0
    this.#refusedSignIn = ''
    if (this.#state !== 'observing') this.#tell('observing')
    this.#watchQuiet()
    this.#feelPulse()
  }

  #watchQuiet(pause = this.#quiet): void {
    this.#later(pause, () => {
      if (this.#reading?.page?.shown) return this.#watchQuiet(UNSEEN_LOOK)
      this.#quiet = Math.min(this.#quiet * 2, LONGEST_QUIET)
      this.#woken = true
      this.#openRoom('navigating')
    })
  }

  #heard(live: boolean): void {
    if (this.#woken) this.#options.onReconnected()
    this.#woken = false
    if (live) this.#quiet = FIRST_QUIET
    this.#watchQuiet()
  }

  #feelPulse(): void {
    clearTimeout(this.#pulse)
    const reading = this.#reading
    this.#pulse = setTimeout(() => {
      this.ask({ ask: 'pulse' }).then(
        () => this.#reading === reading && this.#state === 'observing' && this.#feelPulse(),
        () => this.#reading === reading && this.#state === 'observing' && this.#openRoom('recovering'),
      )
    }, PULSE_PAUSE)
  }

  #waitForLive(): void {
    clearTimeout(this.#pulse)
    this.#interrupted = false
    this.#failures = 0
    const left = this.#waitUntil - performance.now()
    if (left < 0) {
      clearTimeout(this.#next)
      if (this.#state !== 'live-wait-ended') this.#tell('live-wait-ended')
      return
    }
    if (this.#state !== 'waiting-for-live') this.#tell('waiting-for-live')
    this.#later(LIVE_WAIT - left < FIRST_HOUR ? FIRST_LOOKS : LATER_LOOKS, () => this.#openUnseen())
  }

  async #signIn(creatorId: string): Promise<string> {
    const { site, sessionFor } = this.#options
    const [found] = await sessionFor(creatorId).cookies.get({ url: site.origin, name: site.sessionCookie })
    return found?.value ?? ''
  }

  /** Stays with the sign-in until the creator has a new one, then leads back to the LIVE. */
  async #needSignIn(): Promise<void> {
    const reading = this.#reading!
    clearTimeout(this.#pulse)
    clearTimeout(this.#next)
    if (this.#state !== 'sign-in') {
      this.#interrupted ||= this.#state === 'observing'
      this.#tell('sign-in')
      this.#refusedSignIn = await this.#signIn(reading.creatorId).catch(() => '')
    }
    if (this.#reading === reading && this.#state === 'sign-in')
      this.#later(SIGN_IN_LOOK, () => this.#lookForSignIn(reading))
  }

  async #lookForSignIn(reading: Reading): Promise<void> {
    const signIn = await this.#signIn(reading.creatorId).catch(() => '')
    if (this.#reading !== reading || this.#state !== 'sign-in') return
    if (!signIn || signIn === this.#refusedSignIn) {
      this.#later(SIGN_IN_LOOK, () => this.#lookForSignIn(reading))
      return
    }
    reading.page?.hide()
    this.#openRoom('navigating')
  }

  #moved(address: string): void {
    const { site } = this.#options
    const { handle, page } = this.#reading!
    const isRoom = address.split(/[?#]/)[0]!.toLowerCase() === site.roomAddress(handle).toLowerCase()
    if (!isRoom && !site.isSignIn(address) && !site.isSite(address)) return
    this.#elsewhere = !isRoom
    if (isRoom) {
      // Whoever looked around has found back.
      if (this.#state === 'other-page') this.#openRoom('navigating')
    } else if (site.isSignIn(address)) void this.#needSignIn()
    // Whoever has signed in is led on by the site.
    else if (this.#state === 'sign-in') this.#refusedSignIn = ''
    // Nobody looks around in a window that nobody sees: the site has led it there.
    else if (!page?.shown) this.#retry('page-unavailable')
    else {
      clearTimeout(this.#next)
      clearTimeout(this.#pulse)
      this.#interrupted ||= this.#state === 'observing'
      this.#tell('other-page')
    }
  }

  #summarize(figures: NonNullable<PageReport['summary']>): void {
    // What TikTok rounds ("1.2K") is no figure.
    const counts = Object.entries(figures).filter(([, words]) => countOf(words) > 0 || words === '0')
    const known = Object.fromEntries(counts.map(([name, words]) => [name, countOf(words)]))
    const value = parseDirectPageSummary({ checkedAt: new Date().toISOString(), ...known })
    if (value) this.#options.onObservation({ kind: 'page-summary', value })
  }
}

/** A count as the page shows it, such as "1.2K" or "1,234"; nothing for other words. */
function displayedCount(text: unknown): DirectViewerDisplay | undefined {
  if (typeof text !== 'string' || !/^\d[\d.,]{0,17}[KMB]?$/i.test(text)) return undefined
  return { viewerDisplayText: text, viewerDisplayAt: new Date().toISOString() }
}
