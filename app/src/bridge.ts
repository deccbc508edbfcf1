import { contextBridge, type IpcRendererEvent, ipcRenderer } from 'electron'
import { bridgeTable } from './bridge-tables.ts'
import type { BridgeEntry } from './core/bridge-table.ts'

function method({ kind, channel }: BridgeEntry): unknown {
  if (kind === 'request') return (...input: unknown[]) => ipcRenderer.invoke(channel, ...input)
  if (kind === 'notice') return (...input: unknown[]) => ipcRenderer.send(channel, ...input)
  return (listener: (value: unknown) => void) => {
    const pass = (_event: IpcRendererEvent, value: unknown) => listener(value)
    ipcRenderer.on(channel, pass)
    return () => ipcRenderer.removeListener(channel, pass)
  }
}

const methods = Object.entries(bridgeTable).map(([name, entry]) => [name, method(entry)])
contextBridge.exposeInMainWorld('qivBridge', Object.fromEntries(methods))
