/*
 * Keeps at most one handler per channel for calls that expect an answer, while plain messages go
 * through the inherited emitter. Importers share the one instance made at the end.
 */
import { EventEmitter } from 'node:events'
import type Electron from 'electron'

type Handler = (event: Electron.IpcMainInvokeEvent, ...input: unknown[]) => unknown

export class IpcMain extends EventEmitter implements Pick<Electron.IpcMain, 'handle' | 'removeHandler'> {
  readonly #handlers = new Map<string, Handler>()

  handle(channel: string, handler: Handler): void {
    if (this.#handlers.has(channel)) throw new Error(`Attempted to register a second handler for '${channel}'`)
    this.#handlers.set(channel, handler)
  }

  removeHandler(channel: string): void {
    this.#handlers.delete(channel)
  }

  has(channel: string): boolean {
    return this.#handlers.has(channel)
  }

  /**
   * Being async, it turns a missing handler or one that throws into a rejected promise.
   */
  async invoke(event: Electron.IpcMainInvokeEvent, channel: string, input: unknown[]): Promise<unknown> {
    const handler = this.#handlers.get(channel)
    if (!handler) throw new Error(`No handler registered for '${channel}'`)
    return handler(event, ...input)
  }
}

export const ipcMain = new IpcMain()
