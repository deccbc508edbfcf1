import type { BrowserWindow, IpcMain, IpcMainEvent, IpcMainInvokeEvent } from 'electron'
import type { NoticeEntry, PushEntry, RequestEntry } from '../bridge-table.ts'
import { ApiRequestError } from './control-center-client.ts'
import { isOutOfRoom, noRoom } from './disk-room.ts'

export interface BridgeHostOptions {
  ipcMain: Pick<IpcMain, 'handle' | 'on'>
  /** The window, unless there is none or it was destroyed. */
  usableWindow(): BrowserWindow | undefined
  isItsPage(address: string): boolean
}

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
  readonly #options: BridgeHostOptions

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
      if (!this.#fromItsPage(event)) return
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

  push<Value>(entry: PushEntry<Value>, value: Value): void {
    this.#options.usableWindow()?.webContents.send(entry.channel, value)
  }

  #fromItsPage(event: IpcMainEvent | IpcMainInvokeEvent): boolean {
    const page = this.#options.usableWindow()?.webContents
    if (!page || event.sender !== page || !event.senderFrame) return false
    return event.senderFrame === page.mainFrame && this.#options.isItsPage(event.senderFrame.url)
  }
}
