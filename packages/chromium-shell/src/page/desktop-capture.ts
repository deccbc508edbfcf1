import type { PageServices, ScreenWish } from './services.ts'

/** How an app asks for one of the sources that `desktopCapturer` lists. */
interface DesktopWish {
  mandatory?: { chromeMediaSource?: string }
}

/**
 * Only the real shell lets the app choose what a page captures. Here the app still says whether, and Chromium itself
 * chooses or asks.
 */
export function captureDesktop({ invoke }: PageServices): void {
  const { mediaDevices } = navigator
  if (!mediaDevices) return
  const getUserMedia = mediaDevices.getUserMedia.bind(mediaDevices)
  const getDisplayMedia = mediaDevices.getDisplayMedia.bind(mediaDevices)

  async function capture(wish: ScreenWish): Promise<MediaStream> {
    if (!(await invoke('capture', wish))) throw new DOMException('Permission denied', 'NotAllowedError')
    return getDisplayMedia({ video: true })
  }

  mediaDevices.getDisplayMedia = ({ audio = false, video = true } = {}) =>
    capture({ audio: Boolean(audio), video: Boolean(video), chosen: false })
  mediaDevices.getUserMedia = async (wished = {}) => {
    const { mandatory } = (wished.video ?? {}) as DesktopWish
    if (mandatory?.chromeMediaSource !== 'desktop') return getUserMedia(wished)
    return capture({ audio: false, video: true, chosen: true })
  }
}
