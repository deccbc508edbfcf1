import type Electron from 'electron'
import { desk } from '../desk.ts'

export const shell = {
  async openExternal(address: string): Promise<void> {
    desk.hand('address', address)
  },
  async openPath(file: string): Promise<string> {
    desk.hand('file', file)
    return ''
  },
  showItemInFolder(file: string): void {
    desk.hand('folder', file)
  },
  beep(): void {
    process.stdout.write('\u0007')
  },
} satisfies Partial<Electron.Shell>
