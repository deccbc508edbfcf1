import './media-widget.css'
import { element } from '@qiv/events/element'
import type { OverlayStudioAsset } from '../../overlay-projects/overlay-studio-asset.ts'
import type { StudioState } from '../studio-state.ts'
import { drawBorder } from './project-look.ts'
import { placeItem } from './stage.ts'
import { createStudioMedia } from './studio-media.ts'
import type { WidgetEntry } from './widget.ts'

interface MediaItem {
  /** Plays, or rests, as the page is seen or hidden. */
  play(): void
  update(asset: OverlayStudioAsset, state: StudioState): void
  remove(): void
}

function createMediaItem(layer: HTMLElement, asset: OverlayStudioAsset): MediaItem {
  const media = createStudioMedia(asset)
  const box = element('figure', { class: 'media' }, media.root)
  layer.append(box)
  /** A creator may have hundreds of pictures, and an edit mostly changes one. */
  let drawn = ''
  return {
    play: media.play,
    update(asset, { accentColor, mediaActive }) {
      const look = JSON.stringify([asset, accentColor])
      if (look !== drawn) {
        placeItem(box, asset)
        box.style.zIndex = String(asset.zIndex)
        drawBorder(box, asset, accentColor)
      }
      drawn = look
      // A preview can hold its videos still.
      media.setActive(mediaActive !== false)
    },
    remove() {
      media.release()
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
