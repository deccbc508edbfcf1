import { pictureKind } from './picture-kind.ts'

export interface PictureSize {
  width: number
  height: number
}

/** How many of a file's first bytes tell its size: photographs have notes and a small copy of themselves before it. */
export const PICTURE_HEAD_BYTES = 256 * 1024

/** More than any screen shows. Every page that draws the picture holds all of it in memory, however small the file is. */
const MOST_POINTS = 40_000_000

export const pictureTooLarge =
  'Choose a picture with fewer points, at most about 7,000 × 5,500. This one would slow down your stream.'

function jpegSize(data: DataView): PictureSize | undefined {
  let at = 2
  while (at + 9 <= data.byteLength && data.getUint8(at) === 0xff) {
    const marker = data.getUint8(at + 1)
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)
    if (isFrame) return { width: data.getUint16(at + 7), height: data.getUint16(at + 5) }
    // A marker may be preceded by any number of filling bytes.
    at += marker === 0xff ? 1 : 2 + data.getUint16(at + 2)
  }
  return undefined
}

/** A first frame that is larger than the picture says makes it as large. */
function gifSize(data: DataView): PictureSize {
  const [width, height] = [data.getUint16(6, true), data.getUint16(8, true)]
  const packed = data.getUint8(10)
  let at = 13 + (packed & 0x80 ? 3 << ((packed & 7) + 1) : 0)
  // Notes may stand before the frame, each in blocks that say their length.
  while (at + 10 <= data.byteLength && data.getUint8(at) === 0x21) {
    at += 2
    while (at < data.byteLength && data.getUint8(at) > 0) at += 1 + data.getUint8(at)
    at += 1
  }
  if (at + 10 > data.byteLength || data.getUint8(at) !== 0x2c) return { width, height }
  const reach = (place: number) => data.getUint16(at + place, true) + data.getUint16(at + place + 4, true)
  return { width: Math.max(width, reach(1)), height: Math.max(height, reach(3)) }
}

function webpSize(data: DataView): PictureSize | undefined {
  const form = data.getUint8(15)
  if (form === 0x58) {
    const side = (at: number) => 1 + data.getUint16(at, true) + data.getUint8(at + 2) * 0x10000
    return { width: side(24), height: side(27) }
  }
  if (form === 0x4c) {
    const sides = data.getUint32(21, true)
    return { width: 1 + (sides & 0x3fff), height: 1 + ((sides >> 14) & 0x3fff) }
  }
  return { width: data.getUint16(26, true) & 0x3fff, height: data.getUint16(28, true) & 0x3fff }
}

/** What a picture's head says of its size; nothing when that is not to be found there. */
export function pictureSize(head: Uint8Array): PictureSize | undefined {
  const data = new DataView(head.buffer, head.byteOffset, head.byteLength)
  const kind = pictureKind(head)
  if (kind === 'jpg') return jpegSize(data)
  if (head.byteLength < 30) return undefined
  if (kind === 'png') return { width: data.getUint32(16), height: data.getUint32(20) }
  if (kind === 'gif') return gifSize(data)
  return kind && webpSize(data)
}

/** Refuses a picture that is small as a file and huge once it is drawn. */
export function checkPictureSize(head: Uint8Array): void {
  const size = pictureSize(head)
  if (size && size.width * size.height > MOST_POINTS) throw new Error(pictureTooLarge)
}
