import type { QivBridge } from './bridge-tables.ts'

declare global {
  interface Window {
    readonly qivBridge: QivBridge
  }
}
