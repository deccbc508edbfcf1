/** An accepted WAV file: 16-bit integers or 32-bit floats, one or two channels, little-endian. */
export interface Wav {
  /** 1 for integers, 3 for floats. */
  readonly format: 1 | 3
  readonly channels: number
  /** Frames a second. */
  readonly rate: number
  readonly bits: number
  /** Bytes a frame. */
  readonly align: number
  /** The format chunk's body as it came. */
  readonly fmt: Uint8Array
  readonly dataStart: number
  readonly dataSize: number
}

const SHORTEST_FILE = 44
const SHORTEST_FORMAT = 16
const BITS = { 1: 16, 3: 32 } as const

function tagAt(bytes: Uint8Array, at: number): string {
  return String.fromCharCode(...bytes.subarray(at, at + 4))
}

function readFormat(fmt: Uint8Array, dataStart: number, dataSize: number): Wav | undefined {
  const view = new DataView(fmt.buffer, fmt.byteOffset, fmt.byteLength)
  const format = view.getUint16(0, true)
  const channels = view.getUint16(2, true)
  const rate = view.getUint32(4, true)
  const align = view.getUint16(12, true)
  const bits = view.getUint16(14, true)
  if ((format !== 1 && format !== 3) || bits !== BITS[format]) return undefined
  if (channels < 1 || channels > 2 || rate < 8000 || rate > 96_000) return undefined
  if (align !== (channels * bits) / 8 || dataSize % align !== 0) return undefined
  return { format, channels, rate, bits, align, fmt, dataStart, dataSize }
}

/** Describes the file, or gives nothing when it isn't a WAV of an accepted form, whole and with its format first. */
export function parseWav(bytes: Uint8Array): Wav | undefined {
  if (bytes.length < SHORTEST_FILE || tagAt(bytes, 0) !== 'RIFF' || tagAt(bytes, 8) !== 'WAVE') return undefined
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  let fmt: Uint8Array | undefined
  for (let at = 12; at + 8 <= bytes.length; ) {
    const size = view.getUint32(at + 4, true)
    const body = at + 8
    if (body + size > bytes.length) return undefined
    const tag = tagAt(bytes, at)
    if (tag === 'data') return fmt && fmt.length >= SHORTEST_FORMAT ? readFormat(fmt, body, size) : undefined
    if (tag === 'fmt ') fmt = bytes.subarray(body, body + size)
    at = body + size + (size % 2)
  }
  return undefined
}

/** A file of one channel of 32-bit floats. */
export function encodeWav(samples: Float32Array, rate: number): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(SHORTEST_FILE + samples.length * 4)
  const view = new DataView(bytes.buffer)
  const write = (at: number, tag: string) => bytes.set(new TextEncoder().encode(tag), at)
  write(0, 'RIFF')
  view.setUint32(4, bytes.length - 8, true)
  write(8, 'WAVEfmt ')
  view.setUint32(16, SHORTEST_FORMAT, true)
  view.setUint16(20, 3, true)
  view.setUint16(22, 1, true)
  view.setUint32(24, rate, true)
  view.setUint32(28, rate * 4, true)
  view.setUint16(32, 4, true)
  view.setUint16(34, 32, true)
  write(36, 'data')
  view.setUint32(40, samples.length * 4, true)
  for (const [index, sample] of samples.entries()) view.setFloat32(SHORTEST_FILE + index * 4, sample, true)
  return bytes
}
