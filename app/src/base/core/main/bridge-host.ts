import type { BrowserWindow, IpcMain, IpcMainEvent, IpcMainInvokeEvent } from 'electron'
import type { NoticeEntry, PushEntry, RequestEntry } from '../bridge-table.ts'
import { Listeners } from '../listeners.ts'
import { ApiRequestError } from './control-center-client.ts'
import { isOutOfRoom, noRoom } from './not-saved.ts'
import { creatorChanged } from './settings.ts'

export interface BridgeHostOptions {
  ipcMain: Pick<IpcMain, 'handle' | 'on'>
  /** The window, unless there is none or it was destroyed. */
  usableWindow(): BrowserWindow | undefined
  isItsPage(address: string): boolean
  /** Whose data the page may show and change now. */
  creator?(): string
}

interface Missed {
  creator: string
  tell(): void
}

/** More than a busy chat brings while the window is loaded. */
const MOST_MISSED = 500

const FOREIGN = 'This request did not come from the QIV Tavrin window.'

/**
 * The page shows the message of a plain `Error` and replaces that of any other type, which no person wrote. The service's
 * sentences are written for the creator, so they cross as plain errors.
 */
export function forThePage(error: unknown): unknown {
  if (error instanceof ApiRequestError) return new Error(error.message)
  return isOutOfRoom(error) ? new Error(noRoom, { cause: error }) : error
}

/** The only way for a window to reach the main process, and back. `core.bridge` is the main window's. */
export class BridgeHost {
  /** The page's features listen, at each load. They know nothing of what the page before them had begun. */
  readonly pageListens = new Listeners()
  readonly #options: BridgeHostOptions
  /** What the page that is being loaded couldn't hear. */
  #missed: Missed[] | undefined
  /** Whose data the page shows, as far as it was told; absent before the first page loads. */
  #shown: string | undefined

  constructor(options: BridgeHostOptions) {
    this.#options = options
  }

  /**
   * The bridge of another window, such as a hidden one. Its preload script exposes a table of its own; nothing of the
   * main window's table answers there. `isItsPage` says which addresses may ask, however the window got there.
   */
  forWindow(window: BrowserWindow, isItsPage: (address: string) => boolean): BridgeHost {
    return new BridgeHost({
      ipcMain: window.webContents.ipc,
      usableWindow: () => (window.isDestroyed() ? undefined : window),
      isItsPage,
    })
  }

  /** `foreignAnswer`: what any other sender hears, for the few requests that answer it instead of refusing. */
  handle<Input extends unknown[], Answer>(
    entry: RequestEntry<Input, Answer>,
    handler: (...input: Input) => Answer | Promise<Answer>,
    foreignAnswer?: Answer,
  ): void {
    this.#options.ipcMain.handle(entry.channel, async (event, ...input) => {
      if (!this.#fromItsPage(event)) {
        if (foreignAnswer !== undefined) return foreignAnswer
        throw new Error(FOREIGN)
      }
      if (this.#outlived) throw new Error(creatorChanged)
      try {
        return await handler(...(input as Input))
      } catch (error) {
        throw forThePage(error)
      }
    })
  }

  /** A message that nobody waits for; one that fails is dropped with a line on the console. */
  on<Input extends unknown[]>(entry: NoticeEntry<Input>, handler: (...input: Input) => void): void {
    this.#options.ipcMain.on(entry.channel, (event, ...input) => {
      if (!this.#fromItsPage(event) || this.#outlived) return
      try {
        handler(...(input as Input))
      } catch (error) {
        console.error(`"${entry.channel}" failed.`, error)
      }
    })
  }

  /** Whether there is a window to tell anything. */
  get open(): boolean {
    return this.#options.usableWindow() !== undefined
  }

  /** Whether the page's features hear at once what they are told. */
  get heard(): boolean {
    return this.open && !this.#missed && !this.#outlived
  }

  /** Tells the page. While one is loaded, this waits until its features listen. */
  push<Value>(entry: PushEntry<Value>, value: Value): void {
    if (this.#outlived) this.#missed ??= []
    const tell = () => this.pushNow(entry, value)
    if (!this.#missed) tell()
    else if (this.#missed.push({ creator: this.#creator, tell }) > MOST_MISSED) this.#missed.shift()
  }

  /** For what the page's first lines take in, before its features are there. */
  pushNow<Value>(entry: PushEntry<Value>, value: Value): void {
    this.#options.usableWindow()?.webContents.send(entry.channel, value)
  }

  /** Another page takes the place of the one that was there, if any. */
  pageLoads(): void {
    this.#missed ??= []
    this.#shown = ''
  }

  /** The page is told how things stand, and so whose data it shows. Only one that is loaded anew shows another's. */
  pageIsTold(): void {
    if (this.#shown === '') this.#shown = this.#creator
  }

  featuresListen(): void {
    const missed = this.#missed ?? []
    this.#missed = undefined
    for (const { creator, tell } of missed) if (creator === this.#creator) tell()
    void this.pageListens.tell()
  }

  get #creator(): string {
    return this.#options.creator?.() ?? ''
  }

  /** The page's creator has left: what is still asked there would begin for the next one. */
  get #outlived(): boolean {
    return Boolean(this.#shown) && this.#shown !== this.#creator
  }

  #fromItsPage(event: IpcMainEvent | IpcMainInvokeEvent): boolean {
    const page = this.#options.usableWindow()?.webContents
    if (!page || event.sender !== page || !event.senderFrame) return false
    return event.senderFrame === page.mainFrame && this.#options.isItsPage(event.senderFrame.url)
  }
}
