import type Electron from 'electron'
import type { HeldPage } from '../chromium/chromium.ts'
import type { WebContents } from '../web/web-contents.ts'

/** Where hidden windows wait: Chromium can minimise a window but not take it off the screen. */
const AWAY = { x: -32_000, y: -32_000 }

/** What stands behind a `BrowserWindow`: a window on the screen, or a page that only has a size. */
export interface WindowBody {
  arrange(bounds: Electron.Rectangle, visible: boolean): void
}

export function drawnWindow(contents: WebContents): WindowBody {
  return { arrange: ({ width, height }) => contents.setRoom(width, height) }
}

/** `moved` hears the bounds that a person gave the window. */
export function screenWindow(page: Promise<HeldPage>, moved: (bounds: Electron.Rectangle) => void): WindowBody {
  page.then(({ session }) => {
    session.on('Page.frameResized', async () => {
      const { bounds } = await session.send('Browser.getWindowForTarget')
      const { left: x = 0, top: y = 0, width = 0, height = 0 } = bounds
      if (x !== AWAY.x) moved({ x, y, width, height })
    })
  })
  return {
    async arrange(wished, visible) {
      const { session } = await page
      const { windowId } = await session.send('Browser.getWindowForTarget')
      const { x: left, y: top, width, height } = { ...wished, ...(visible ? {} : AWAY) }
      session.tell('Browser.setWindowBounds', { windowId, bounds: { left, top, width, height } })
    },
  }
}
