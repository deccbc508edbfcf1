/*
 * Holds a picture as PNG bytes, as a bitmap or as a distant picture, and converts from one form to
 * another when a caller asks. `#pixels` unpacks once and keeps the result, while `#part` can fetch
 * a piece of a distant picture without keeping it. Cutting and resizing give new images and leave
 * this one unchanged.
 */
import type Electron from 'electron'
import { encodeJpeg } from './jpeg.ts'
import { type Bitmap, decodePng, encodePng } from './png.ts'

const PIXEL = 4

type Provided = 'isEmpty' | 'getSize' | 'toPNG' | 'toJPEG' | 'toBitmap' | 'resize' | 'crop'

/**
 * One element per pixel, for copying whole pixels. The buffer has to start at a multiple of four
 * bytes, or the constructor throws.
 */
const wholePixels = ({ buffer, byteOffset, length }: Buffer) => new Uint32Array(buffer, byteOffset, length / PIXEL)

/** A picture that stands elsewhere, from where any part of it can be fetched. */
export interface DistantPicture extends Electron.Size {
  read(part: Electron.Rectangle): Bitmap
}

/** A picture that is only unpacked, or fetched, when somebody looks at its pixels. */
export class NativeImage implements Pick<Electron.NativeImage, Provided> {
  #png: Buffer | undefined
  #bitmap: Bitmap | undefined
  readonly #distant: DistantPicture | undefined

  constructor(png: Buffer | undefined, bitmap?: Bitmap, distant?: DistantPicture) {
    this.#png = png
    this.#bitmap = bitmap
    this.#distant = distant
  }

  isEmpty(): boolean {
    const { width, height } = this.getSize()
    return width === 0 || height === 0
  }

  getSize(): Electron.Size {
    const known = this.#bitmap ?? this.#distant
    if (known) return { width: known.width, height: known.height }
    // A PNG's header has width and height at bytes 16 and 20, so the size is known without
    // unpacking.
    return this.#png
      ? { width: this.#png.readUInt32BE(16), height: this.#png.readUInt32BE(20) }
      : { width: 0, height: 0 }
  }

  toPNG(): Buffer {
    this.#png ??= encodePng(this.#pixels())
    return this.#png
  }

  toJPEG(quality: number): Buffer {
    return encodeJpeg(this.#pixels(), quality)
  }

  /** A copy, with which the caller may do anything, as in the real shell. */
  toBitmap(): Buffer {
    // A distant picture is fetched anew and not kept here, whereas writes into a kept bitmap would
    // change this image.
    return this.#distant ? this.#unpacked().pixels : Buffer.from(this.#pixels().pixels)
  }

  crop({ x, y, width, height }: Electron.Rectangle): Electron.NativeImage {
    const distant = this.#distant
    if (distant) {
      // Nothing is fetched yet. A cut of a cut adds up the offsets: within a cut at x 64, a part
      // at x 8 is read from x 72.
      const read = (part: Electron.Rectangle) => distant.read({ ...part, x: x + part.x, y: y + part.y })
      return new NativeImage(undefined, undefined, { width, height, read }) as unknown as Electron.NativeImage
    }
    return new NativeImage(undefined, this.#part({ x, y, width, height })) as unknown as Electron.NativeImage
  }

  resize({ width, height }: Electron.ResizeOptions): Electron.NativeImage {
    const size = this.getSize()
    // A missing side follows the proportions: 128 by 96 with a width of 64 becomes 64 by 48.
    const across = width ?? Math.round((size.width * (height ?? size.height)) / size.height)
    const down = height ?? Math.round((size.height * across) / size.width)
    const pixels = Buffer.alloc(across * down * PIXEL)
    const to = wholePixels(pixels)
    for (let row = 0, at = 0; row < down; row++) {
      // Rows and pixels are picked without blending: from 96 rows to 48, row 10 comes from row 20.
      const y = Math.floor((row * size.height) / down)
      const line = wholePixels(this.#part({ x: 0, y, width: size.width, height: 1 }).pixels)
      for (let column = 0; column < across; column++, at++) to[at] = line[Math.floor((column * size.width) / across)]!
    }
    return new NativeImage(undefined, { width: across, height: down, pixels }) as unknown as Electron.NativeImage
  }

  /** Of a distant picture, only this part is fetched. */
  #part({ x, y, width, height }: Electron.Rectangle): Bitmap {
    if (this.#distant && !this.#bitmap) return this.#distant.read({ x, y, width, height })
    const from = this.#pixels()
    const start = (y * from.width + x) * PIXEL
    // Full rows lie next to each other, so a view is enough; such a cut shares its memory with
    // this image.
    if (width === from.width)
      return { width, height, pixels: from.pixels.subarray(start, start + height * width * PIXEL) }
    const pixels = Buffer.alloc(width * height * PIXEL)
    for (let row = 0; row < height; row++) {
      const at = start + row * from.width * PIXEL
      from.pixels.copy(pixels, row * width * PIXEL, at, at + width * PIXEL)
    }
    return { width, height, pixels }
  }

  #pixels(): Bitmap {
    this.#bitmap ??= this.#unpacked()
    return this.#bitmap
  }

  #unpacked(): Bitmap {
    if (this.#distant) return this.#distant.read({ x: 0, y: 0, ...this.getSize() })
    return this.#png ? decodePng(this.#png) : { width: 0, height: 0, pixels: Buffer.alloc(0) }
  }
}

export const nativeImage = {
  createFromBuffer: (png: Buffer) => new NativeImage(png),
}
