import type { BrowserWindow, IpcMain, IpcMainEvent, IpcMainInvokeEvent } from 'electron'
import type { NoticeEntry, PushEntry, RequestEntry } from '../bridge-table.ts'
import { ApiRequestError } from './control-center-client.ts'

export interface BridgeHostOptions {
  ipcMain: Pick<IpcMain, 'handle' | 'on'>
  /** The main window, unless there is none or it was destroyed. */
  usableWindow(): BrowserWindow | undefined
  isAppPage(address: string): boolean
}

const FOREIGN = 'This request did not come from the QIV Tavrin window.'

const NO_ROOM = new Set(['ENOSPC', 'EDQUOT', 'EFBIG'])
const noRoom = "This computer's disk is full, so this could not be saved. Free some space, then try again."

/**
 * The page reads an error's type name as "no person wrote this" and shows its own sentence instead. The service's
 * sentences are written for the creator, so they cross as plain errors.
 */
function forThePage(error: unknown): unknown {
  if (error instanceof ApiRequestError) return new Error(error.message)
  const full = NO_ROOM.has((error as NodeJS.ErrnoException | undefined)?.code ?? '')
  return full ? new Error(noRoom, { cause: error }) : error
}

/** The only way for the main window to reach the main process, and back. */
export class BridgeHost {
  readonly #options: BridgeHostOptions

  constructor(options: BridgeHostOptions) {
    this.#options = options
  }

  /** `foreignAnswer`: what any other sender hears, for the few requests that answer it instead of refusing. */
  handle<Input extends unknown[], Answer>(
    entry: RequestEntry<Input, Answer>,
    handler: (...input: Input) => Answer | Promise<Answer>,
    foreignAnswer?: Answer,
  ): void {
    this.#options.ipcMain.handle(entry.channel, async (event, ...input) => {
      if (!this.#fromMainPage(event)) {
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
      if (!this.#fromMainPage(event)) return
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

  #fromMainPage(event: IpcMainEvent | IpcMainInvokeEvent): boolean {
    const page = this.#options.usableWindow()?.webContents
    if (!page || event.sender !== page || !event.senderFrame) return false
    return event.senderFrame === page.mainFrame && this.#options.isAppPage(event.senderFrame.url)
  }
}
