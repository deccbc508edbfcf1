import { contextBridge, type IpcRendererEvent, ipcRenderer } from 'electron'
import type { BridgeEntry, BridgeTable } from '../bridge-table.ts'

type Listener = (value: unknown) => void

/** More than a busy chat brings while the window starts. */
const MOST_EARLY = 500

/** What is told before the page listens waits for it, so that nothing is missed while the window starts or is loaded anew. */
function pushed(channel: string): (listener: Listener) => () => void {
  const listeners = new Set<Listener>()
  let early: unknown[] | undefined = []

  function tell(value: unknown): void {
    for (const listener of listeners) listener(value)
  }

  /** One at a time, each behind whatever the page is doing now: it mounts its features in one go. */
  function tellEarly(): void {
    if (!early?.length) {
      early = undefined
      return
    }
    setTimeout(tellEarly)
    tell(early.shift())
  }

  ipcRenderer.on(channel, (_event: IpcRendererEvent, value: unknown) => {
    if (!early) tell(value)
    else if (early.push(value) > MOST_EARLY) early.shift()
  })
  return (listener) => {
    if (early && listeners.size === 0) setTimeout(tellEarly)
    listeners.add(listener)
    return () => void listeners.delete(listener)
  }
}

function method({ kind, channel }: BridgeEntry): unknown {
  if (kind === 'request') return (...input: unknown[]) => ipcRenderer.invoke(channel, ...input)
  if (kind === 'notice') return (...input: unknown[]) => ipcRenderer.send(channel, ...input)
  return pushed(channel)
}

/** What a table offers, as plain functions: a preload script may call them itself (`BridgeOf` is their type). */
export function bridgeMethods(table: BridgeTable): Record<string, unknown> {
  return Object.fromEntries(Object.entries(table).map(([name, entry]) => [name, method(entry)]))
}

/** Gives the page a table's functions as a global object of this name. */
export function exposeBridge(name: string, table: BridgeTable): void {
  contextBridge.exposeInMainWorld(name, bridgeMethods(table))
}
