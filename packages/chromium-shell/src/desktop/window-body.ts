import type { Protocol } from 'devtools-protocol'
import type Electron from 'electron'
import type { HeldPage } from '../chromium/chromium.ts'
import type { WebContents } from '../web/web-contents.ts'
import { screen } from './screen.ts'

/** What stands behind a `BrowserWindow`: a window on the screen, or a page that only has a size. */
export interface WindowBody {
  arrange(bounds: Electron.Rectangle, visible: boolean): void
}

export function drawnWindow(page: Promise<HeldPage>, contents: WebContents): WindowBody {
  return {
    arrange({ width, height }) {
      contents.setRoom(width, height)
      page.then(({ session, surface }) => surface?.fill({ session, width, height })).catch(gone)
    },
  }
}

/** The window manager puts its bar above what Chromium counts as the window. None is taller than this. */
const TITLE_BAR = 40

/** Keeps the bar on the screen, by which a person moves and closes the window. */
function belowTitleBar({ x, y, width, height }: Electron.Rectangle): Protocol.Browser.Bounds {
  const { workArea } = screen.getDisplayMatching({ x, y, width, height })
  const top = Math.max(y, workArea.y + TITLE_BAR)
  return { left: x, top, width, height: Math.min(height, workArea.y + workArea.height - top) }
}

/** Orders to a window whose page went away meanwhile fail, and nobody misses them. */
const gone = () => {}

/**
 * `moved` hears the bounds that a person gave the window. Chromium opens its windows in sight; one that is to show a
 * moment later waits where it stands, since it would only flicker.
 */
export function screenWindow(page: Promise<HeldPage>, moved: (bounds: Electron.Rectangle) => void): WindowBody {
  let shown = false
  /** Before it is where the app wants it, a window passes through places of Chromium's choice. */
  let inPlace = false

  async function look({ session }: HeldPage): Promise<void> {
    const { bounds } = await session.send('Browser.getWindowForTarget')
    const { left: x = 0, top: y = 0, width = 0, height = 0, windowState } = bounds
    if (inPlace && windowState !== 'minimized') moved({ x, y, width, height })
  }

  async function place(wished: Electron.Rectangle, hides: boolean): Promise<void> {
    inPlace = false
    const { session, unseen } = await page
    if (unseen) return
    const { windowId, bounds } = await session.send('Browser.getWindowForTarget')
    const change = (next: Protocol.Browser.Bounds) =>
      session.send('Browser.setWindowBounds', { windowId, bounds: next })
    if (hides) {
      await change({ windowState: 'minimized' })
      return
    }
    if (bounds.windowState !== 'normal') await change({ windowState: 'normal' })
    await change(belowTitleBar(wished))
    inPlace = shown
  }

  page.then((held) => held.session.on('Page.frameResized', () => look(held).catch(gone))).catch(gone)
  return {
    arrange(bounds, visible) {
      const hides = shown && !visible
      shown ||= visible
      place(bounds, hides).catch(gone)
    },
  }
}
