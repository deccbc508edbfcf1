import { readFileSync } from 'node:fs'
import type Electron from 'electron'
import { encodeJpeg } from './jpeg.ts'
import { type Bitmap, decodePng, encodePng } from './png.ts'

const PIXEL = 4

type Provided = 'isEmpty' | 'getSize' | 'toPNG' | 'toJPEG' | 'toDataURL' | 'toBitmap' | 'resize' | 'crop'

const wholePixels = ({ buffer, byteOffset, length }: Buffer) => new Uint32Array(buffer, byteOffset, length / PIXEL)

/** A picture that is only unpacked when somebody looks at its pixels. */
export class NativeImage implements Pick<Electron.NativeImage, Provided> {
  #png: Buffer | undefined
  #bitmap: Bitmap | undefined

  constructor(png: Buffer | undefined, bitmap?: Bitmap) {
    this.#png = png
    this.#bitmap = bitmap
  }

  isEmpty(): boolean {
    const { width, height } = this.getSize()
    return width === 0 || height === 0
  }

  getSize(): Electron.Size {
    if (this.#bitmap) return { width: this.#bitmap.width, height: this.#bitmap.height }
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

  toDataURL(): string {
    return `data:image/png;base64,${this.toPNG().toString('base64')}`
  }

  toBitmap(): Buffer {
    return this.#pixels().pixels
  }

  crop({ x, y, width, height }: Electron.Rectangle): Electron.NativeImage {
    const from = this.#pixels()
    const pixels = Buffer.alloc(width * height * PIXEL)
    for (let row = 0; row < height; row++) {
      const at = ((y + row) * from.width + x) * PIXEL
      from.pixels.copy(pixels, row * width * PIXEL, at, at + width * PIXEL)
    }
    return new NativeImage(undefined, { width, height, pixels }) as unknown as Electron.NativeImage
  }

  resize({ width, height }: Electron.ResizeOptions): Electron.NativeImage {
    const size = this.getSize()
    const across = width ?? Math.round((size.width * (height ?? size.height)) / size.height)
    const down = height ?? Math.round((size.height * across) / size.width)
    const from = wholePixels(this.#pixels().pixels)
    const pixels = Buffer.alloc(across * down * PIXEL)
    const to = wholePixels(pixels)
    for (let row = 0, at = 0; row < down; row++) {
      const line = Math.floor((row * size.height) / down) * size.width
      for (let column = 0; column < across; column++, at++) {
        to[at] = from[line + Math.floor((column * size.width) / across)]!
      }
    }
    return new NativeImage(undefined, { width: across, height: down, pixels }) as unknown as Electron.NativeImage
  }

  #pixels(): Bitmap {
    this.#bitmap ??= this.#png ? decodePng(this.#png) : { width: 0, height: 0, pixels: Buffer.alloc(0) }
    return this.#bitmap
  }
}

export const nativeImage = {
  createFromBuffer: (png: Buffer) => new NativeImage(png),
  /** A file that can't be read gives an empty picture, as in the real shell. */
  createFromPath(file: string): NativeImage {
    try {
      return new NativeImage(readFileSync(file))
    } catch {
      return new NativeImage(undefined)
    }
  },
}
