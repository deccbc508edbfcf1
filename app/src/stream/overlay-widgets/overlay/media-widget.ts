import './media-widget.css'
import { element } from '@qiv/events/element'
import { type OverlayStudioAsset, studioAssetAddress } from '../../overlay-projects/overlay-studio-asset.ts'
import type { StudioState } from '../studio-state.ts'
import { drawBorder } from './project-look.ts'
import { placeItem } from './stage.ts'
import { syncOverlayMedia } from './sync-overlay-media.ts'
import type { WidgetEntry } from './widget.ts'

/** The app may only have gone for a moment; a file that is gone for good shall cost nothing. */
const TRY_AGAIN = { first: 2000, longest: 60_000 }

interface MediaItem {
  /** Plays, or rests, as the page is seen or hidden. */
  play(): void
  update(asset: OverlayStudioAsset, state: StudioState): void
  remove(): void
}

function createMediaItem(layer: HTMLElement, { id, mediaType }: OverlayStudioAsset): MediaItem {
  const media =
    mediaType === 'video'
      ? element('video', { muted: true, loop: true, playsInline: true, preload: 'auto' })
      : element('img', { alt: '', decoding: 'async' })
  const box = element('figure', { class: 'media' }, media)
  layer.append(box)
  const address = studioAssetAddress(id)
  /** A creator may have hundreds of pictures, and an edit mostly changes one. */
  let drawn = ''
  let pause = TRY_AGAIN.first
  let retry: ReturnType<typeof setTimeout> | undefined

  media.addEventListener(mediaType === 'video' ? 'loadeddata' : 'load', () => {
    pause = TRY_AGAIN.first
    box.dataset.loaded = ''
  })
  media.addEventListener('error', () => {
    // Letting go of the file is an error too.
    if (!media.getAttribute('src')) return
    delete box.dataset.loaded
    media.removeAttribute('src')
    retry = setTimeout(() => {
      retry = undefined
      syncOverlayMedia(media, address, true)
    }, pause)
    pause = Math.min(pause * 2, TRY_AGAIN.longest)
  })

  let active = true

  function play(): void {
    if (retry) return
    syncOverlayMedia(media, address, true)
    if (!active && media instanceof HTMLVideoElement) media.pause()
  }

  return {
    play,
    update(asset, { accentColor, mediaActive }) {
      const look = JSON.stringify([asset, accentColor])
      if (look !== drawn) {
        placeItem(box, asset)
        box.style.zIndex = String(asset.zIndex)
        drawBorder(box, asset, accentColor)
      }
      drawn = look
      // A preview can hold its videos still.
      active = mediaActive !== false
      play()
    },
    remove() {
      clearTimeout(retry)
      syncOverlayMedia(media, '', false)
      box.remove()
    },
  }
}

/** Those of the project's pictures and videos that the page shows. One that stays is neither loaded nor started anew. */
export function mediaWidget(shows: (asset: OverlayStudioAsset) => boolean): WidgetEntry {
  return {
    create(stage) {
      const layer = element('div', { class: 'mediaLayer' })
      stage.canvas.append(layer)
      const items = new Map<string, MediaItem>()
      const playAll = () => {
        for (const item of items.values()) item.play()
      }
      document.addEventListener('visibilitychange', playAll)
      function keepOnly(assets: readonly OverlayStudioAsset[]): void {
        for (const [id, item] of items) {
          if (assets.some((asset) => asset.id === id)) continue
          item.remove()
          items.delete(id)
        }
      }
      return {
        update(state) {
          const assets = state.assets.filter((asset) => asset.visible && shows(asset))
          keepOnly(assets)
          for (const asset of assets) {
            const item = items.get(asset.id) ?? createMediaItem(layer, asset)
            items.set(asset.id, item)
            item.update(asset, state)
          }
        },
        show() {},
        lost() {},
        dispose() {
          document.removeEventListener('visibilitychange', playAll)
          keepOnly([])
          layer.remove()
        },
      }
    },
  }
}
