/** Set on the root of a page that is made ready for a broadcast before it is seen. */
const PREPARED = 'data-qiv-prepared-graphics'

function setSource(media: HTMLImageElement | HTMLVideoElement, source: string): void {
  if (media.getAttribute('src') !== source) media.setAttribute('src', source)
}

/**
 * Shows a picture or a video, or lets go of its file. What is shown already goes on undisturbed. A page that is being
 * prepared keeps hidden media loaded, so that their first frame is there at once.
 */
export function syncOverlayMedia(media: HTMLImageElement | HTMLVideoElement, source: string, visible: boolean): void {
  const video = media instanceof HTMLVideoElement ? media : undefined
  if (visible) {
    setSource(media, source)
    // Nobody sees a page that is hidden, such as a scene that isn't on air.
    if (document.hidden) video?.pause()
    // Refused when the file can't be played; the page shows that by showing nothing.
    else if (video?.paused) video.play().catch(() => {})
    return
  }
  const named = source !== '' && !source.endsWith('/')
  if (named && document.documentElement.getAttribute(PREPARED) === '1') {
    setSource(media, source)
    if (video) video.preload = 'auto'
    video?.pause()
    return
  }
  if (!media.getAttribute('src')) return
  video?.pause()
  media.removeAttribute('src')
  video?.load()
}
