/** The WAV files that voices write: 16-bit integers or 32-bit floats, in one or two channels. */

const PCM = 1
const FLOAT = 3

export interface Wav {
  format: typeof PCM | typeof FLOAT
  channels: number
  /** Frames a second. */
  rate: number
  /** Bytes a frame. */
  align: number
  /** The format chunk's body as it came. */
  fmt: Uint8Array
  dataStart: number
  dataSize: number
}

const viewOf = (bytes: Uint8Array) => new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)

function tag(bytes: Uint8Array, at: number): string {
  return String.fromCharCode(...bytes.subarray(at, at + 4))
}

function findChunks(bytes: Uint8Array): { fmt: Uint8Array; dataStart: number; dataSize: number } | undefined {
  const view = viewOf(bytes)
  let fmt: Uint8Array | undefined
  for (let at = 12; at + 8 <= bytes.length; ) {
    const size = view.getUint32(at + 4, true)
    const start = at + 8
    if (start + size > bytes.length) return undefined
    const id = tag(bytes, at)
    if (id === 'data') return fmt && { fmt, dataStart: start, dataSize: size }
    if (id === 'fmt ') fmt = bytes.subarray(start, start + size)
    at = start + size + (size % 2)
  }
  return undefined
}

/** Nothing for bytes that are no WAV file, or one of a kind that no voice writes. */
export function parseWav(bytes: Uint8Array): Wav | undefined {
  if (bytes.length < 44 || tag(bytes, 0) !== 'RIFF' || tag(bytes, 8) !== 'WAVE') return undefined
  const chunks = findChunks(bytes)
  if (!chunks || chunks.fmt.length < 16) return undefined
  const fields = viewOf(chunks.fmt)
  const format = fields.getUint16(0, true)
  const channels = fields.getUint16(2, true)
  const rate = fields.getUint32(4, true)
  const align = fields.getUint16(12, true)
  const bits = fields.getUint16(14, true)
  if (!(format === FLOAT && bits === 32) && !(format === PCM && bits === 16)) return undefined
  if (channels < 1 || channels > 2 || rate < 8000 || rate > 96_000) return undefined
  if (align !== (channels * bits) / 8 || chunks.dataSize % align !== 0) return undefined
  return { format, channels, rate, align, ...chunks }
}

export interface Samples {
  read(index: number): number
  write(index: number, value: number): void
}

/** The samples from a byte on, as numbers from -1 to 1. */
export function samplesAt(bytes: Uint8Array, start: number, format: Wav['format']): Samples {
  const view = viewOf(bytes)
  if (format === FLOAT) {
    return {
      read: (index) => view.getFloat32(start + index * 4, true),
      write: (index, value) => view.setFloat32(start + index * 4, value, true),
    }
  }
  return {
    read: (index) => view.getInt16(start + index * 2, true) / 32_768,
    write(index, value) {
      const whole = Math.floor(value * 32_768 + 0.5)
      view.setInt16(start + index * 2, Math.max(-32_768, Math.min(32_767, whole)), true)
    },
  }
}

/** A file with room for this much sound, all silent, and where its sound begins. */
export function emptyWav(fmt: Uint8Array, dataSize: number): { bytes: Uint8Array<ArrayBuffer>; dataStart: number } {
  const dataStart = 28 + fmt.length + (fmt.length % 2)
  const bytes = new Uint8Array(dataStart + dataSize)
  const view = viewOf(bytes)
  const write = (at: number, id: string, size: number) => {
    bytes.set(new TextEncoder().encode(id), at)
    view.setUint32(at + 4, size, true)
  }
  write(0, 'RIFF', bytes.length - 8)
  write(8, 'WAVE', 0)
  write(12, 'fmt ', fmt.length)
  bytes.set(fmt, 20)
  write(dataStart - 8, 'data', dataSize)
  return { bytes, dataStart }
}

/** A file of one channel of 16-bit integers: nobody hears what floats would say beyond them. */
export function encodeWav(sound: Float32Array, rate: number): Uint8Array<ArrayBuffer> {
  const fmt = new Uint8Array(16)
  const fields = viewOf(fmt)
  fields.setUint16(0, PCM, true)
  fields.setUint16(2, 1, true)
  fields.setUint32(4, rate, true)
  fields.setUint32(8, rate * 2, true)
  fields.setUint16(12, 2, true)
  fields.setUint16(14, 16, true)
  const { bytes, dataStart } = emptyWav(fmt, sound.length * 2)
  const samples = samplesAt(bytes, dataStart, PCM)
  for (const [index, value] of sound.entries()) samples.write(index, value)
  return bytes
}
