import { contextBridge, type IpcRendererEvent, ipcRenderer } from 'electron'
import type { BridgeEntry, BridgeTable } from '../bridge-table.ts'

function method({ kind, channel }: BridgeEntry): unknown {
  if (kind === 'request') return (...input: unknown[]) => ipcRenderer.invoke(channel, ...input)
  if (kind === 'notice') return (...input: unknown[]) => ipcRenderer.send(channel, ...input)
  return (listener: (value: unknown) => void) => {
    const pass = (_event: IpcRendererEvent, value: unknown) => listener(value)
    ipcRenderer.on(channel, pass)
    return () => ipcRenderer.removeListener(channel, pass)
  }
}

/** What a table offers, as plain functions: a preload script may call them itself (`BridgeOf` is their type). */
export function bridgeMethods(table: BridgeTable): Record<string, unknown> {
  return Object.fromEntries(Object.entries(table).map(([name, entry]) => [name, method(entry)]))
}

/** Gives the page a table's functions as a global object of this name. */
export function exposeBridge(name: string, table: BridgeTable): void {
  contextBridge.exposeInMainWorld(name, bridgeMethods(table))
}
