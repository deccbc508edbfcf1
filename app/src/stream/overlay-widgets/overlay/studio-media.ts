import { element } from '@qiv/events/element'
import { type OverlayStudioAsset, studioAssetAddress } from '../../overlay-projects/overlay-studio-asset.ts'
import { syncOverlayMedia } from './sync-overlay-media.ts'

/** The app may only have gone for a moment; a file that is gone for good shall cost nothing. */
const TRY_AGAIN = { first: 2000, longest: 60_000 }

export interface StudioMedia {
  readonly root: HTMLImageElement | HTMLVideoElement
  /** Plays, or rests, as the page is seen or hidden. */
  play(): void
  /** A video that isn't active stands still. */
  setActive(active: boolean): void
  /** Lets go of the file, for good. */
  release(): void
}

/**
 * One of the creator's pictures or videos. The element around it has `data-loaded` while there is something to see, and
 * `data-missing` while there is no such file.
 */
export function createStudioMedia({ id, mediaType }: Pick<OverlayStudioAsset, 'id' | 'mediaType'>): StudioMedia {
  const media =
    mediaType === 'video'
      ? element('video', { muted: true, loop: true, playsInline: true, preload: 'auto' })
      : element('img', { alt: '', decoding: 'async' })
  const address = studioAssetAddress(id)
  let pause = TRY_AGAIN.first
  let retry: ReturnType<typeof setTimeout> | undefined
  let active = true

  media.addEventListener(mediaType === 'video' ? 'loadeddata' : 'load', () => {
    pause = TRY_AGAIN.first
    if (!media.parentElement) return
    media.parentElement.dataset.loaded = ''
    delete media.parentElement.dataset.missing
  })
  media.addEventListener('error', () => {
    // Letting go of the file is an error too.
    if (!media.getAttribute('src')) return
    if (media.parentElement) {
      delete media.parentElement.dataset.loaded
      media.parentElement.dataset.missing = ''
    }
    media.removeAttribute('src')
    retry = setTimeout(() => {
      retry = undefined
      syncOverlayMedia(media, address, true)
    }, pause)
    pause = Math.min(pause * 2, TRY_AGAIN.longest)
  })

  function play(): void {
    if (retry) return
    syncOverlayMedia(media, address, true)
    if (!active && media instanceof HTMLVideoElement) media.pause()
  }

  return {
    root: media,
    play,
    setActive(next) {
      active = next
      play()
    },
    release() {
      clearTimeout(retry)
      syncOverlayMedia(media, '', false)
    },
  }
}
