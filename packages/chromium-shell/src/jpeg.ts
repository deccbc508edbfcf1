/*
 * Turns a bitmap into a JPEG file in memory. The picture is walked in blocks of 8 by 8, and for
 * each block and channel the pixels become wave strengths, which are divided by a table, rounded
 * and written as Huffman codes. The code tables are built once when the module loads, and the same
 * lists go into the file's header, so a decoder rebuilds equal codes. `before` and the bit buffer
 * carry over from block to block, which makes the order of blocks binding.
 */
import type { Bitmap } from './png.ts'

/** Writes baseline JPEG files without subsampling, with the coarseness that the standard suggests. */

const SIDE = 8
const BLOCK = SIDE * SIDE

const LIGHT = [
  16, 11, 10, 16, 24, 40, 51, 61, 12, 12, 14, 19, 26, 58, 60, 55, 14, 13, 16, 24, 40, 57, 69, 56, 14, 17, 22, 29, 51,
  87, 80, 62, 18, 22, 37, 56, 68, 109, 103, 77, 24, 35, 55, 64, 81, 104, 113, 92, 49, 64, 78, 87, 103, 121, 120, 101,
  72, 92, 95, 98, 112, 100, 103, 99,
]
/**
 * The 16 finer divisors fill the top left corner and 99 the rest: place 9 is row 1, column 1 and
 * gets `near[5]`, which is 21.
 */
const COLOUR = Array.from({ length: BLOCK }, (_, at) => {
  const near = [17, 18, 24, 47, 18, 21, 26, 66, 24, 26, 56, 99, 47, 66, 99, 99]
  return at % SIDE < 4 && at < BLOCK / 2 ? near[(at >> 3) * 4 + (at % SIDE)]! : 99
})

/** The places of a block from coarse to fine, along its diagonals. */
const ZIGZAG = Array.from({ length: BLOCK }, (_, at) => at).sort((a, b) => {
  // Odd diagonals run downwards and even ones upwards, which gives 0, 1, 8, 16, 9, 2 and so on.
  const [one, two] = [(a % SIDE) + (a >> 3), (b % SIDE) + (b >> 3)]
  return one - two || (one % 2 ? a - b : b - a)
})

const COSINES = Array.from({ length: BLOCK }, (_, at) => {
  const [wave, place] = [at >> 3, at % SIDE]
  return (wave === 0 ? Math.SQRT1_2 : 1) * 0.5 * Math.cos(((2 * place + 1) * wave * Math.PI) / 16)
})

/** How many codes there are of each length, and what they stand for, the most frequent first. */
interface Codes {
  /**
   * The counts start with codes of one bit, and their sum must equal the number of symbols.
   */
  lengths: number[]
  symbols: number[]
}

const END = 0x00
const SIXTEEN_ZEROS = 0xf0

const STEPS: Codes = {
  lengths: [0, 1, 5, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0],
  symbols: Array.from({ length: 12 }, (_, size) => size),
}

/** A symbol is a run of zeros and the size of the value behind it. Short runs and small values are frequent. */
const VALUES: Codes = {
  lengths: [0, 2, 1, 3, 3, 2, 4, 3, 5, 5, 4, 4, 0, 0, 1, 125],
  symbols: [
    ...Array.from({ length: 160 }, (_, at) => ((at % 16) << 4) | (Math.floor(at / 16) + 1)),
    END,
    SIXTEEN_ZEROS,
  ].sort((a, b) => rarity(a) - rarity(b)),
}

function rarity(symbol: number): number {
  // This puts it sixth, behind 0x01, 0x02, 0x11, 0x03 and 0x12, where the codes have 4 bits.
  if (symbol === END) return 3.5
  return symbol === SIXTEEN_ZEROS ? 9 : (symbol & 15) + 1.4 * (symbol >> 4)
}

function codeTable({ lengths, symbols }: Codes): { code: number; length: number }[] {
  const table: { code: number; length: number }[] = []
  let code = 0
  let next = 0
  for (const [at, count] of lengths.entries()) {
    // Codes count up and double with every further bit: for `STEPS`, size 0 gets 00, size 1 gets
    // 010 and size 6 gets 1110.
    for (let left = count; left > 0; left--) table[symbols[next++]!] = { code: code++, length: at + 1 }
    code <<= 1
  }
  return table
}

const stepTable = codeTable(STEPS)
const valueTable = codeTable(VALUES)

class Bits {
  readonly bytes: number[] = []
  #held = 0
  #count = 0

  write(value: number, length: number): void {
    // At most 7 bits wait between calls, so a 16-bit code makes 23 and fits JavaScript's 32-bit
    // operations.
    this.#held = (this.#held << length) | value
    this.#count += length
    while (this.#count >= 8) {
      this.#count -= 8
      const byte = (this.#held >> this.#count) & 0xff
      this.bytes.push(byte)
      // A marker begins with this byte; a zero behind it says that none does.
      if (byte === 0xff) this.bytes.push(0)
      this.#held &= (1 << this.#count) - 1
    }
  }

  /** A value in as many bits as it has, under the code of that size. */
  number(value: number, table: typeof stepTable, zeros = 0): void {
    const size = 32 - Math.clz32(Math.abs(value))
    const { code, length } = table[(zeros << 4) | size]!
    this.write(code, length)
    // A negative value is shifted so that its first bit is 0, which tells it from a positive one:
    // 5 becomes 101 and -5 becomes 010.
    if (size > 0) this.write(value > 0 ? value : value + (1 << size) - 1, size)
  }

  symbol(symbol: number): void {
    const { code, length } = valueTable[symbol]!
    this.write(code, length)
  }
}

/** How strong each wave is in a block of pixels. */
function waves(pixels: Float32Array, between: Float32Array, found: Float32Array): void {
  const pass = (from: Float32Array, to: Float32Array) => {
    for (let line = 0; line < SIDE; line++) {
      for (let wave = 0; wave < SIDE; wave++) {
        let sum = 0
        for (let at = 0; at < SIDE; at++) sum += from[line * SIDE + at]! * COSINES[wave * SIDE + at]!
        to[wave * SIDE + line] = sum
      }
    }
  }
  // Each pass turns lines into waves and writes them out transposed, so the second one handles the
  // columns and restores the orientation.
  pass(pixels, between)
  pass(between, found)
}

function segment(marker: number, ...bytes: number[]): Buffer {
  // The length counts its own two bytes but not the marker.
  const length = bytes.length + 2
  return Buffer.from([0xff, marker, length >> 8, length & 0xff, ...bytes])
}

function coarseness(table: number[], quality: number): number[] {
  // A quality of 50 leaves the table as it is; 90 gives a scale of 20, and 16 becomes 3. The lower
  // limit of 1 keeps a division by zero away, and 255 is the most that a byte holds.
  const scale = quality < 50 ? 5000 / Math.max(1, quality) : 200 - 2 * quality
  return table.map((value) => Math.min(255, Math.max(1, Math.floor((value * scale + 50) / 100))))
}

/** Brightness and the two colour differences of a pixel. */
const CHANNELS = [
  (blue: number, green: number, red: number) => 0.299 * red + 0.587 * green + 0.114 * blue - 128,
  (blue: number, green: number, red: number) => -0.1687 * red - 0.3313 * green + 0.5 * blue,
  (blue: number, green: number, red: number) => 0.5 * red - 0.4187 * green - 0.0813 * blue,
]

export function encodeJpeg({ width, height, pixels }: Bitmap, quality: number): Buffer {
  const tables = [coarseness(LIGHT, quality), coarseness(COLOUR, quality)]
  const bits = new Bits()
  const [block, between, found] = [new Float32Array(BLOCK), new Float32Array(BLOCK), new Float32Array(BLOCK)]
  const before = [0, 0, 0]

  function writeBlock(left: number, top: number, channel: number): void {
    const look = CHANNELS[channel]!
    for (let at = 0; at < BLOCK; at++) {
      // Beyond its edges, the picture goes on as it ends.
      const x = Math.min(width - 1, left + (at % SIDE))
      const y = Math.min(height - 1, top + (at >> 3))
      const from = (y * width + x) * 4
      block[at] = look(pixels[from]!, pixels[from + 1]!, pixels[from + 2]!)
    }
    waves(block, between, found)
    const table = tables[Math.min(channel, 1)]!
    const strength = (place: number) => Math.round(found[place]! / table[place]!)
    const first = strength(0)
    bits.number(first - before[channel]!, stepTable)
    before[channel] = first
    let zeros = 0
    for (const place of ZIGZAG.slice(1)) {
      const value = strength(place)
      if (value === 0) {
        zeros += 1
        continue
      }
      // Runs are split only when a value follows, because `END` covers trailing zeros: 20 zeros
      // become one such symbol and a run of 4.
      for (; zeros > 15; zeros -= 16) bits.symbol(SIXTEEN_ZEROS)
      bits.number(value, valueTable, zeros)
      zeros = 0
    }
    // A block whose last place holds a value is full and needs no end.
    if (zeros > 0) bits.symbol(END)
  }

  for (let top = 0; top < height; top += SIDE)
    for (let left = 0; left < width; left += SIDE) for (const channel of CHANNELS.keys()) writeBlock(left, top, channel)
  // Seven ones push out a byte that was begun, and what then stays in the buffer is padding: with
  // 3 bits waiting, 10 make one byte and leave 2.
  bits.write(0x7f, 7)

  const size = [height >> 8, height & 0xff, width >> 8, width & 0xff]
  return Buffer.concat([
    Buffer.from([0xff, 0xd8]),
    segment(0xe0, ...Buffer.from('JFIF\0'), 1, 1, 0, 0, 1, 0, 1, 0, 0),
    ...tables.map((table, id) => segment(0xdb, id, ...ZIGZAG.map((place) => table[place]!))),
    segment(0xc0, 8, ...size, 3, 1, 0x11, 0, 2, 0x11, 1, 3, 0x11, 1),
    segment(0xc4, 0x00, ...STEPS.lengths, ...STEPS.symbols),
    segment(0xc4, 0x10, ...VALUES.lengths, ...VALUES.symbols),
    segment(0xda, 3, 1, 0, 2, 0, 3, 0, 0, 63, 0),
    Buffer.from(bits.bytes),
    Buffer.from([0xff, 0xd9]),
  ])
}
