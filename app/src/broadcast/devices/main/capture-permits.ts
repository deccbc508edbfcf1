import type { DesktopCapturerSource, Session, WebContents } from 'electron'
import type { PermissionRule } from '../../../base/app-window/main/index.ts'
import { broadcastLoopbackOnlySource } from '../sound-rules.ts'

interface CapturePermitsOptions {
  readonly session: Session
  /** Of the overlay server. */
  readonly origin: string
  /** Throws while nobody may broadcast. */
  check(): void
  /** A screen or a window by the system's name of it. */
  desktopSource(key: string): Promise<DesktopCapturerSource | undefined>
  /** A screen whose sound alone is wanted. */
  anyScreen(): Promise<DesktopCapturerSource | undefined>
}

interface OutputCapture {
  readonly check: () => void
  /** The screen or window that brings the sound of the desktop, if the output takes that at all. */
  readonly desktopSound: string | undefined
}

/** What the hidden pages of the broadcaster may capture: one that lists devices may never open any. */
export class CapturePermits {
  readonly #options: CapturePermitsOptions
  readonly #outputs = new Map<WebContents, OutputCapture>()
  /** The page that lists devices, while it does. */
  #listing: WebContents | undefined

  constructor(options: CapturePermitsOptions) {
    this.#options = options
    const { session, origin } = options
    session.setDisplayMediaRequestHandler((request, answer) => {
      const { frame, securityOrigin, audioRequested } = request
      const own = frame && originOf(securityOrigin) === origin && audioRequested
      const page = own ? [...this.#outputs.keys()].find(({ mainFrame }) => frame.top === mainFrame) : undefined
      void this.#desktopSoundOf(page).then(
        (video) => answer(video ? { video, audio: 'loopback' } : {}),
        () => answer({}),
      )
    })
  }

  /** For every window of the session: the shell knows one rule for all of them. */
  readonly rule: PermissionRule = ({ address, permission, contents, begins }) => {
    if (permission !== 'media' || !contents || originOf(address) !== this.#options.origin) return false
    if (contents === this.#listing) return !begins
    return this.#mayCapture(this.#outputs.get(contents))
  }

  /** While the work lasts, its page learns which devices there are. */
  async whileListing<Result>(page: WebContents, work: () => Promise<Result>): Promise<Result> {
    this.#listing = page
    try {
      return await work()
    } finally {
      this.#listing = undefined
    }
  }

  /** Lets the page of an output capture what was prepared for it, until the answer is called. */
  capture(page: WebContents, check: () => void, desktopSound?: string): () => void {
    const output = { check, desktopSound }
    const release = () => {
      if (this.#outputs.get(page) === output) this.#outputs.delete(page)
    }
    this.#outputs.set(page, output)
    page.once('destroyed', release)
    return release
  }

  #mayCapture(output: OutputCapture | undefined): output is OutputCapture {
    if (!output) return false
    try {
      this.#options.check()
      output.check()
      return true
    } catch {
      return false
    }
  }

  async #desktopSoundOf(page: WebContents | undefined): Promise<DesktopCapturerSource | undefined> {
    const output = page && this.#outputs.get(page)
    if (!page || !output?.desktopSound || !this.#mayCapture(output)) return undefined
    const { desktopSound } = output
    const { anyScreen, desktopSource } = this.#options
    const source = await (desktopSound === broadcastLoopbackOnlySource ? anyScreen() : desktopSource(desktopSound))
    // The output may have ended while its screen was looked up.
    return this.#outputs.get(page) === output && this.#mayCapture(output) ? source : undefined
  }
}

function originOf(address: string): string {
  return URL.parse(address)?.origin ?? ''
}
