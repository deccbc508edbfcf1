/*
 * Turns PNG files into raw bitmaps and back. Decoding joins and inflates the compressed chunks,
 * undoes the row filters in place and swaps red and blue; encoding swaps them again and writes
 * unfiltered rows. Only RGB and RGBA without interlacing can be read, and what is written is RGBA.
 */
import { crc32, deflateSync, inflateSync } from 'node:zlib'

/** A picture as the real shell gives it: four bytes a pixel, in the order blue, green, red, alpha. */
export interface Bitmap {
  width: number
  height: number
  pixels: Buffer
}

const SIGNATURE = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])
/**
 * Bytes a pixel by PNG colour type: 2 is RGB, 6 is RGBA.
 */
const CHANNELS: Record<number, number> = { 2: 3, 6: 4 }
const UNREADABLE = 'Only PNG pictures with 8 bits a colour can be read here.'

/**
 * Picks the neighbour nearest to left + up - corner. For 10, 20 and 12 the guess is 18, the
 * distances are 8, 2 and 6, and up wins. Ties must go to left, then up, as the format says.
 */
function paeth(left: number, up: number, corner: number): number {
  const guess = left + up - corner
  const [a, b, c] = [Math.abs(guess - left), Math.abs(guess - up), Math.abs(guess - corner)]
  if (a <= b && a <= c) return left
  return b <= c ? up : corner
}

/** Every row of a PNG is written as differences from its neighbours; this adds them up, in place. */
function restoreRows(data: Buffer, stride: number, step: number): void {
  // A filter byte stands before the pixels of a row: two RGB pixels make a stride of 6, so rows
  // start at 0, 7 and 14.
  for (let row = 0; row < data.length; row += stride + 1) {
    const filter = data[row]
    for (let at = row + 1; at <= row + stride; at++) {
      const left = at - step > row ? data[at - step]! : 0
      // The row above is already restored, which is why rows go from top to bottom. Sums wrap at
      // 256 when stored in the buffer, as the filters need.
      const up = row > 0 ? data[at - stride - 1]! : 0
      const corner = row > 0 && at - step > row ? data[at - step - stride - 1]! : 0
      if (filter === 1) data[at]! += left
      else if (filter === 2) data[at]! += up
      else if (filter === 3) data[at]! += (left + up) >> 1
      else if (filter === 4) data[at]! += paeth(left, up, corner)
    }
  }
}

export function decodePng(file: Buffer): Bitmap {
  if (!file.subarray(0, 8).equals(SIGNATURE)) throw new Error(UNREADABLE)
  // The header chunk comes first, so its fields lie at fixed places: 8 bytes of signature, then 8
  // of length and name.
  const width = file.readUInt32BE(16)
  const height = file.readUInt32BE(20)
  const channels = CHANNELS[file[25]!]
  if (!channels || file[24] !== 8 || file[28] !== 0) throw new Error(UNREADABLE)
  const parts: Buffer[] = []
  // The 12 bytes beyond the data are length, name and checksum, 4 each.
  for (let at = 8; at < file.length; at += file.readUInt32BE(at) + 12) {
    if (file.toString('latin1', at + 4, at + 8) === 'IDAT')
      parts.push(file.subarray(at + 8, at + 8 + file.readUInt32BE(at)))
  }
  // All data chunks together form one compressed stream, so they cannot be inflated one by one.
  const data = inflateSync(Buffer.concat(parts))
  const stride = width * channels
  restoreRows(data, stride, channels)
  const pixels = Buffer.allocUnsafe(width * height * 4)
  for (let y = 0, to = 0; y < height; y++) {
    for (let from = y * (stride + 1) + 1; from < (y + 1) * (stride + 1); from += channels, to += 4) {
      pixels[to] = data[from + 2]!
      pixels[to + 1] = data[from + 1]!
      pixels[to + 2] = data[from]!
      pixels[to + 3] = channels === 4 ? data[from + 3]! : 255
    }
  }
  return { width, height, pixels }
}

function chunk(name: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(name, 'latin1'), data])
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(data.length)
  // The checksum covers name and data, but not the length.
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, check])
}

export function encodePng({ width, height, pixels }: Bitmap): Buffer {
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width)
  header.writeUInt32BE(height, 4)
  header.set([8, 6], 8)
  const rows = Buffer.alloc(height * (width * 4 + 1))
  for (let from = 0, to = 0; from < pixels.length; from += 4) {
    // Skips one byte at the start of a row; its zero means no filter.
    if (from % (width * 4) === 0) to += 1
    rows[to++] = pixels[from + 2]!
    rows[to++] = pixels[from + 1]!
    rows[to++] = pixels[from]!
    rows[to++] = pixels[from + 3]!
  }
  return Buffer.concat([
    SIGNATURE,
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}
