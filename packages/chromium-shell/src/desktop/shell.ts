import type Electron from 'electron'
import { desk } from '../desk.ts'
import { session } from '../web/session.ts'

/** Pages here share nothing with the app's, as in the browser that a person has beside it. */
const SYSTEM_BROWSER = 'system-browser'

async function openInBrowser(address: string): Promise<void> {
  const page = await session.fromPartition(SYSTEM_BROWSER).openPage({ visible: true })
  page.begin()
  await page.session.send('Page.navigate', { url: address })
}

export const shell = {
  async openExternal(address: string): Promise<void> {
    desk.hand('address', address)
    // A test that controls the shell reads the address and acts as the browser itself.
    if (!desk.controlled && /^https?:/i.test(address)) await openInBrowser(address)
  },
  async openPath(file: string): Promise<string> {
    desk.hand('file', file)
    return ''
  },
  showItemInFolder(file: string): void {
    desk.hand('folder', file)
  },
} satisfies Partial<Electron.Shell>
