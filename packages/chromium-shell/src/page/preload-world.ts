/*
 * Gives a preload script its require, with a channel object to the main process and a bridge into
 * the page's world. Outgoing calls are written as text through the binding, and deliver brings
 * answers and pushes back. Both directions meet in the module's two maps: waiting callers by id,
 * and listeners by channel. The worlds are linked first, and only then does the script run.
 */
import { fromWire, toWire } from '../wire.ts'
import { linkWorlds } from './world-link.ts'

type Listener = (event: object, ...input: unknown[]) => void
type Preload = (require: (name: string) => unknown, process: object, module: object, exports: object) => void

export interface PreloadOptions {
  greeting: string
  /** The name under which Chromium put the way to the main process into this world. */
  binding: string
  process: object
}

/**
 * Kept at module level because deliver is called from outside and has no other way to the
 * renderer's callers and listeners.
 */
const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>()
const listeners = new Map<string, Listener[]>()
let lastId = 0

function createRenderer(toMain: (text: string) => void): object {
  const add = (channel: string, listener: Listener) => {
    listeners.set(channel, [...(listeners.get(channel) ?? []), listener])
    return ipcRenderer
  }
  const remove = (channel: string, listener: Listener) => {
    const kept = [...(listeners.get(channel) ?? [])]
    const at = kept.lastIndexOf(listener)
    if (at >= 0) listeners.set(channel, kept.toSpliced(at, 1))
    return ipcRenderer
  }
  const once = (channel: string, listener: Listener) => {
    const first: Listener = (event, ...input) => {
      // Taken off first, so the listener runs once even if it throws or causes another delivery on
      // the channel.
      remove(channel, first)
      listener(event, ...input)
    }
    return add(channel, first)
  }
  const ipcRenderer = {
    on: add,
    addListener: add,
    once,
    off: remove,
    removeListener: remove,
    removeAllListeners(channel: string) {
      listeners.delete(channel)
      return ipcRenderer
    },
    send(channel: string, ...input: unknown[]) {
      toMain(toWire({ channel, input }))
    },
    async invoke(channel: string, ...input: unknown[]) {
      const id = ++lastId
      // Registered before the message leaves, so that even an immediate answer finds its caller.
      const answer = new Promise((resolve, reject) => waiting.set(id, { resolve, reject }))
      toMain(toWire({ id, channel, input }))
      return answer
    },
  }
  return ipcRenderer
}

/** Called by the main process with an answer to `invoke` or with a pushed message. */
export function deliver(text: string): void {
  const message = fromWire(text) as { id?: number; channel: string; input: unknown[]; error?: string }
  if (message.id === undefined) {
    // Adding and removing store new arrays, so this loop finishes over the listeners that were
    // there when it began.
    for (const listener of listeners.get(message.channel) ?? []) listener({ ports: [] }, ...message.input)
    return
  }
  const caller = waiting.get(message.id)
  waiting.delete(message.id)
  if (message.error === undefined) caller?.resolve(message.input[0])
  else caller?.reject(new Error(`Error invoking remote method '${message.channel}': ${message.error}`))
}

/** Runs the app's preload script in a world of its own, with what a sandboxed preload script has. */
export function runPreload(preload: Preload, { greeting, binding, process }: PreloadOptions): void {
  const port = document.createElement('i')
  const world = linkWorlds(port, 'preload', 'page', () => {})
  // dispatchEvent runs the listeners before it returns, so the page's side has been handed the
  // node by the time the preload script exposes anything.
  document.dispatchEvent(new MouseEvent(greeting, { relatedTarget: port }))
  const toMain = (globalThis as unknown as Record<string, (text: string) => void>)[binding]!
  const electron = {
    ipcRenderer: createRenderer(toMain),
    contextBridge: { exposeInMainWorld: (name: string, api: unknown) => world.expose(name, api) },
  }
  const require = (name: string) => {
    if (name === 'electron' || name === 'electron/renderer') return electron
    throw new Error(`module not found: ${name}`)
  }
  const module = { exports: {} }
  preload(require, process, module, module.exports)
}
