import type { PageServices } from './services.ts'

/** How an app asks for one of the sources that `desktopCapturer` lists. */
interface DesktopWish {
  mandatory?: { chromeMediaSource?: string }
}

/**
 * Only the real shell lets a page choose a source by its id. Here Chromium itself chooses or asks, and it does so only
 * for somebody who has just clicked.
 */
export function captureDesktop({ invoke }: PageServices): void {
  const { mediaDevices } = navigator
  if (!mediaDevices) return
  const getUserMedia = mediaDevices.getUserMedia.bind(mediaDevices)
  mediaDevices.getUserMedia = async (wished = {}) => {
    const { mandatory } = (wished.video ?? {}) as DesktopWish
    if (mandatory?.chromeMediaSource !== 'desktop') return getUserMedia(wished)
    await invoke('click')
    return mediaDevices.getDisplayMedia({ video: true })
  }
}
