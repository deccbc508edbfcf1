/*
 * Answers at once how wide a canvas item is for its height, even before its file has loaded. For
 * an asset, `of` reads a cache or starts a load and gives 16 / 9 meanwhile; once the real size
 * comes, the cache is corrected and `changed` is called, so that the owner can ask again. A widget
 * takes the bounds last given to `takeDrawn`, else its own shape, else 4.
 */
import { element } from '../../../base/page-tools/window/index.ts'
import { widgetOf } from '../../overlay-projects/layout-items.ts'
import { type OverlayStudioAsset, studioAssetAddress } from '../../overlay-projects/overlay-studio-asset.ts'
import type { PreviewStatus } from '../../overlay-widgets/preview-messages.ts'
import type { StudioWidgets } from '../../overlay-widgets/window/index.ts'
import { type CanvasItem, idOf } from '../canvas-item.ts'

const USUAL_WIDGET = 4
const USUAL_MEDIA = 16 / 9

/** How wide things on the canvas are for their height: widgets as the preview draws them, media by their files. */
export class Shapes {
  readonly #widgets: StudioWidgets
  readonly #origin: string
  readonly #changed: () => void
  readonly #media = new Map<string, number>()
  #drawn: PreviewStatus['bounds'] = {}

  constructor(widgets: StudioWidgets, origin: string, changed: () => void) {
    this.#widgets = widgets
    this.#origin = origin
    this.#changed = changed
  }

  takeDrawn(bounds: PreviewStatus['bounds']): void {
    this.#drawn = bounds
  }

  of({ key, kind }: Pick<CanvasItem, 'key' | 'kind'>, assets: readonly OverlayStudioAsset[]): number {
    if (kind === 'asset') {
      const id = idOf(key)
      return this.#media.get(id) ?? this.#load(assets.find((asset) => asset.id === id))
    }
    const widget = widgetOf(key)
    const drawn = widget && this.#drawn[widget]
    if (drawn) return drawn.width / drawn.height
    return (widget && this.#widgets.find(widget)?.shape) ?? USUAL_WIDGET
  }

  #load(asset: OverlayStudioAsset | undefined): number {
    // An unknown asset isn't cached, so it is looked for again at the next call.
    if (!asset) return USUAL_MEDIA
    const { id, mediaType } = asset
    // Set before the load starts: later calls find it and don't load the file again. A file that
    // fails keeps this ratio.
    this.#media.set(id, USUAL_MEDIA)
    const take = (width: number, height: number) => {
      // A side of 0 would give a ratio of 0, Infinity or NaN. A picture of 1080 × 1920 gives
      // 0.5625.
      if (width <= 0 || height <= 0) return
      this.#media.set(id, width / height)
      this.#changed()
    }
    const src = this.#origin + studioAssetAddress(id)
    if (mediaType === 'image') {
      const image = element('img', { src })
      image.onload = () => take(image.naturalWidth, image.naturalHeight)
    } else {
      const video = element('video', { src, muted: true, preload: 'metadata' })
      video.onloadedmetadata = () => {
        take(video.videoWidth, video.videoHeight)
        // The size must be read before this: without a source, `load` resets the element and lets
        // go of the file.
        video.removeAttribute('src')
        video.load()
      }
    }
    return USUAL_MEDIA
  }
}
