/*
 * Turns calls on named channels into wire text for the main process and hands incoming letters
 * back to listeners or waiting callers. A call to invoke takes a fresh id and parks its promise
 * under it; take finds that promise by the id of the answer, and treats a letter without an id as
 * a push to the channel's listeners. Message ports travel as names, which pagePorts makes and
 * opens.
 */
import { toWire } from '../wire.ts'
import type { Letter } from './letter.ts'
import type { PagePorts } from './ports.ts'

type Listener = (event: object, ...input: unknown[]) => void

/** A page's end of named channels to the main process: what an app knows as `ipcRenderer`. */
export interface Postbox {
  on(channel: string, listener: Listener): Postbox
  removeListener(channel: string, listener: Listener): Postbox
  send(channel: string, ...input: unknown[]): void
  postMessage(channel: string, message: unknown, transfer?: MessagePort[]): void
  invoke(channel: string, ...input: unknown[]): Promise<unknown>
}

export interface OpenPostbox {
  postbox: Postbox
  /** Takes what the main process answered or sent. */
  take(letter: Letter): void
}

export function openPostbox(box: string, toMain: (text: string) => void, pagePorts: PagePorts): OpenPostbox {
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>()
  const listeners = new Map<string, Listener[]>()
  let lastId = 0

  const postbox: Postbox = {
    on(channel, listener) {
      listeners.set(channel, [...(listeners.get(channel) ?? []), listener])
      return postbox
    },
    removeListener(channel, listener) {
      const known = listeners.get(channel) ?? []
      const at = known.lastIndexOf(listener)
      // Stores a new array, so a listener that removes itself does not disturb a delivery in
      // progress. With [a, b, a], removing a leaves [a, b].
      if (at >= 0) listeners.set(channel, known.toSpliced(at, 1))
      return postbox
    },
    send: (channel, ...input) => toMain(toWire({ box, channel, input })),
    postMessage: (channel, message, transfer = []) =>
      toMain(toWire({ box, channel, input: [message], ports: transfer.map(pagePorts.give) })),
    async invoke(channel, ...input) {
      const id = ++lastId
      toMain(toWire({ box, id, channel, input }))
      // The executor runs at once, so the caller is registered before invoke returns.
      return new Promise((resolve, reject) => waiting.set(id, { resolve, reject }))
    },
  }

  function take({ id, channel, input, ports = [], error }: Letter): void {
    if (id === undefined) {
      const event = { ports: ports.map(pagePorts.open) }
      for (const listener of listeners.get(channel) ?? []) listener(event, ...input)
      return
    }
    const caller = waiting.get(id)
    // An id is answered once; a second answer finds no caller and is dropped.
    waiting.delete(id)
    if (error === undefined) caller?.resolve(input[0])
    else caller?.reject(new Error(`Error invoking remote method '${channel}': ${error}`))
  }
  return { postbox, take }
}
