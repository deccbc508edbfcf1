import type { NativeImage } from 'electron'
import type { BroadcastCanvas, CanvasSize } from '../../shared/canvas.ts'
import { type BroadcastPaintPerformance, BroadcastPaintProgress } from '../../shared/paint-progress.ts'
import type { OutputConfiguration } from '../output-configuration.ts'
import { canvasArea, surfaceSize } from '../surface.ts'
import { HeldFrame } from './held-frame.ts'

export interface OutputThumbnail extends CanvasSize {
  /** A data address. */
  image: string
}

const THUMBNAIL = { width: 640, height: 360, quality: 65 }
const BYTES = 4
/** Encoders wait for the same process: thumbnails take no more than a tenth of its time, as long as one isn't too old. */
const THUMBNAIL_PAUSE = 9
const LONGEST_PAUSE = 2000

function isSize(image: NativeImage, { width, height }: CanvasSize): boolean {
  const size = image.getSize()
  return size.width === width && size.height === height
}

/** Brings a picture to a size, which it mostly has. */
function sized(image: NativeImage, { width, height }: CanvasSize): NativeImage {
  return isSize(image, { width, height }) ? image : image.resize({ width, height, quality: 'good' })
}

/**
 * The latest picture of an output. Its pixels are only fetched when an encoder asks, and once for each canvas and
 * picture: with both formats in full size, every copy more is 23 MB.
 */
export class PaintedSurface {
  readonly dimensions: CanvasSize
  readonly #configuration: OutputConfiguration
  readonly #progress = new BroadcastPaintProgress()
  readonly #samples = new Map<BroadcastCanvas | 'all', HeldFrame>()
  #image: NativeImage | undefined
  #sequence = 0
  #thumbnail: { picture: OutputThumbnail; sequence: number; until: number } | undefined

  constructor(configuration: OutputConfiguration) {
    this.#configuration = configuration
    this.dimensions = surfaceSize(configuration.input.mode)
  }

  get performance(): BroadcastPaintPerformance {
    return this.#progress.snapshot(performance.now())
  }

  take(image: NativeImage): void {
    this.#image = sized(image, this.dimensions)
    this.#sequence += 1
    this.#progress.paint(performance.now())
  }

  clear(): void {
    this.#image = undefined
    this.#samples.clear()
    this.#thumbnail = undefined
  }

  sample(): HeldFrame {
    return this.#sampleOf('all', this.dimensions, (image) => image)
  }

  canvasDimensions(canvas: BroadcastCanvas): CanvasSize {
    const { streamResolution = 1080 } = this.#configuration
    const [long, short] = streamResolution === 720 ? [1280, 720] : [1920, 1080]
    return canvas === 'landscape' ? { width: long, height: short } : { width: short, height: long }
  }

  sampleCanvas(canvas: BroadcastCanvas): HeldFrame {
    const area = canvasArea(this.#configuration.input.mode, canvas)
    if (!area) throw new Error('Canvas is not prepared.')
    const size = this.canvasDimensions(canvas)
    return this.#sampleOf(canvas, size, (image) => sized(isSize(image, area) ? image : image.crop(area), size))
  }

  /** For the studio. On a computer that is slow with it, it may be two seconds old. */
  thumbnail(): OutputThumbnail {
    const image = this.#latest()
    const begun = performance.now()
    const known = this.#thumbnail
    if (known && (known.sequence === this.#sequence || begun < known.until)) return known.picture
    const { width, height } = this.dimensions
    const scale = Math.min(THUMBNAIL.width / width, THUMBNAIL.height / height)
    const size = { width: Math.round(width * scale), height: Math.round(height * scale) }
    const jpeg = image.resize({ ...size, quality: 'good' }).toJPEG(THUMBNAIL.quality)
    const picture = { image: `data:image/jpeg;base64,${jpeg.toString('base64')}`, ...size }
    const made = performance.now()
    const until = made + Math.min(THUMBNAIL_PAUSE * (made - begun), LONGEST_PAUSE)
    this.#thumbnail = { picture, sequence: this.#sequence, until }
    return picture
  }

  #latest(): NativeImage {
    if (!this.#image) throw new Error('Output has no prepared frame.')
    return this.#image
  }

  #sampleOf(part: BroadcastCanvas | 'all', size: CanvasSize, cut: (image: NativeImage) => NativeImage): HeldFrame {
    const image = this.#latest()
    const known = this.#samples.get(part)
    if (known?.sequence === this.#sequence) return known
    const begun = performance.now()
    const pixels = cut(image).toBitmap({ scaleFactor: 1 })
    this.#progress.conversion(performance.now() - begun)
    if (pixels.length !== size.width * size.height * BYTES)
      throw new Error(
        part === 'all' ? 'Output bitmap does not match the prepared canvas.' : 'Canvas bitmap size changed.',
      )
    const sample = new HeldFrame(this.#sequence, pixels)
    this.#samples.set(part, sample)
    return sample
  }
}
