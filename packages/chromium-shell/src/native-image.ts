import { readFileSync } from 'node:fs'
import type Electron from 'electron'
import { type Bitmap, decodePng, encodePng } from './png.ts'

type Provided = 'isEmpty' | 'getSize' | 'toPNG' | 'toBitmap' | 'resize' | 'crop'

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

  toBitmap(): Buffer {
    return this.#pixels().pixels
  }

  crop({ x, y, width, height }: Electron.Rectangle): Electron.NativeImage {
    return this.#pick(width, height, (column, row) => [x + column, y + row])
  }

  resize({ width, height }: Electron.ResizeOptions): Electron.NativeImage {
    const size = this.getSize()
    const across = width ?? Math.round((size.width * (height ?? size.height)) / size.height)
    const down = height ?? Math.round((size.height * across) / size.width)
    return this.#pick(across, down, (column, row) => [
      Math.floor((column * size.width) / across),
      Math.floor((row * size.height) / down),
    ])
  }

  #pixels(): Bitmap {
    this.#bitmap ??= this.#png ? decodePng(this.#png) : { width: 0, height: 0, pixels: Buffer.alloc(0) }
    return this.#bitmap
  }

  #pick(
    width: number,
    height: number,
    source: (column: number, row: number) => [number, number],
  ): Electron.NativeImage {
    const from = this.#pixels()
    const pixels = Buffer.alloc(width * height * 4)
    for (let row = 0; row < height; row++) {
      for (let column = 0; column < width; column++) {
        const [x, y] = source(column, row)
        const at = (y * from.width + x) * 4
        from.pixels.copy(pixels, (row * width + column) * 4, at, at + 4)
      }
    }
    return new NativeImage(undefined, { width, height, pixels }) as unknown as Electron.NativeImage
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
