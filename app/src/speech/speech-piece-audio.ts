/**
 * The voice answers one WAV file a piece, with silence of any length around the words. Shaped, the pieces of a message
 * sound like one reading: each begins and ends softly, right at its words, and the next one follows after one breath.
 */

/** The silence after each piece but a message's last. */
export const SPEECH_PIECE_PAUSE_MS = 260
/** Kept before and after what can be heard, for soft consonants and breaths. */
const LEAD_MS = 20
const TAIL_MS = 70
/** Fades both edges, so that no cut clicks. */
const FADE_MS = 4

const QUIET = 0.002
const QUIET_SHARE = 0.01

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

/** Nothing for bytes that are no WAV file, or one of a kind that isn't shaped. */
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

interface Samples {
  read(index: number): number
  write(index: number, value: number): void
}

/** The samples from a byte on, as numbers from -1 to 1. */
function samplesAt(bytes: Uint8Array, start: number, format: Wav['format']): Samples {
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

/** The frames to keep, from the first up to but without the last. */
function audibleRange(samples: Samples, { channels, rate, align, dataSize }: Wav): [number, number] {
  const frames = dataSize / align
  const level = (frame: number) => {
    const first = Math.abs(samples.read(frame * channels))
    return channels === 1 ? first : Math.max(first, Math.abs(samples.read(frame * channels + 1)))
  }
  let peak = 0
  for (let frame = 0; frame < frames; frame += 1) peak = Math.max(peak, level(frame))
  const threshold = Math.max(QUIET, peak * QUIET_SHARE)
  if (peak <= threshold) return [0, 0]

  let first = 0
  while (level(first) <= threshold) first += 1
  let last = frames - 1
  while (level(last) <= threshold) last -= 1
  return [Math.max(0, first - framesIn(LEAD_MS, rate)), Math.min(frames, last + 1 + framesIn(TAIL_MS, rate))]
}

function framesIn(milliseconds: number, rate: number): number {
  return Math.round((milliseconds * rate) / 1000)
}

/** A file with room for this much sound, all silent, and where its sound begins. */
function emptyWav(fmt: Uint8Array, dataSize: number): { bytes: Uint8Array<ArrayBuffer>; dataStart: number } {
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

/** Trims one piece and ends it with a pause. What can't be read is played as it came. */
export function shapeSpeechPiece(piece: Uint8Array<ArrayBuffer>, pauseAfter = 0): Uint8Array<ArrayBuffer> {
  const wav = parseWav(piece)
  if (!wav) return piece
  const { format, channels, rate, align, fmt } = wav
  const source = samplesAt(piece, wav.dataStart, format)
  const [start, end] = audibleRange(source, wav)
  const kept = end - start
  const pause = Math.max(0, framesIn(pauseAfter, rate))

  const shaped = emptyWav(fmt, (kept + pause) * align)
  const target = samplesAt(shaped.bytes, shaped.dataStart, format)
  const fade = framesIn(FADE_MS, rate)
  for (let frame = 0; frame < kept; frame += 1) {
    const gain = Math.min(1, (frame + 1) / fade, (kept - frame) / fade)
    for (let channel = 0; channel < channels; channel += 1) {
      target.write(frame * channels + channel, source.read((start + frame) * channels + channel) * gain)
    }
  }
  return shaped.bytes
}

/** How long the sound lasts; 0 for what can't be read. */
export function wavDurationMs(bytes: Uint8Array): number {
  const wav = parseWav(bytes)
  return wav ? (wav.dataSize / wav.align / wav.rate) * 1000 : 0
}

/** The engine's answer as bytes of our own. An empty one can never play, so no audio element is spent on it. */
export function speechPieceBytes(answer: ArrayLike<number>): Uint8Array<ArrayBuffer> {
  const bytes = Uint8Array.from(answer)
  if (bytes.length === 0) throw new Error('Natural voice audio could not play.')
  return bytes
}
