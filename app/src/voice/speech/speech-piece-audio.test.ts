/*
 * Builds small WAV files byte by byte, lets shapeSpeechPiece trim and soften them, and reads the
 * result back through parseWav. Lengths are compared in milliseconds or frames, and single samples
 * show where fades and silence lie. Pieces of an unsupported kind must come back untouched.
 */
import { parseWav } from '@qiv/events/wav'
import { expect, test } from 'vitest'
import { shapeSpeechPiece, speechPieceBytes, wavDurationMs } from './speech-piece-audio.ts'

interface Recipe {
  /**
   * As in the WAV header: 3 is floating point, 1 is whole numbers (PCM).
   */
  format?: number
  bits?: number
  channels?: number
  rate?: number
  /** Bytes after the usual 16 of the format chunk. */
  extension?: number
  /** A chunk between format and sound. */
  extra?: boolean
}

function wavOf(frames: number[][], recipe: Recipe = {}): Uint8Array<ArrayBuffer> {
  const { format = 3, bits = 32, channels = 1, rate = 24_000, extension = 0, extra = false } = recipe
  // Bytes of one frame, which holds one sample for each channel: 4 for the default, also 4 for
  // 16-bit stereo.
  const align = (channels * bits) / 8
  const samples = Buffer.alloc(frames.length * align)
  // Samples of other widths, such as 24 bits, stay zero; for those only the header matters.
  frames.flat().forEach((value, index) => {
    if (format === 3) samples.writeFloatLE(value, index * 4)
    else if (bits === 16) samples.writeInt16LE(value, index * 2)
  })
  const fmt = Buffer.alloc(16 + extension)
  fmt.writeUInt16LE(format, 0)
  fmt.writeUInt16LE(channels, 2)
  fmt.writeUInt32LE(rate, 4)
  fmt.writeUInt16LE(align, 12)
  fmt.writeUInt16LE(bits, 14)
  const chunk = (id: string, body: Buffer) => {
    // “size” merely reserves the four bytes that the length overwrites.
    const head = Buffer.from(`${id}size`)
    head.writeUInt32LE(body.length, 4)
    // RIFF chunks start at even places, so an odd body gets a padding byte that its length doesn't
    // count. The three bytes of “odd” make use of this.
    return Buffer.concat([head, body, Buffer.alloc(body.length % 2)])
  }
  const parts = [Buffer.from('WAVE'), chunk('fmt ', fmt), ...(extra ? [chunk('LIST', Buffer.from('odd'))] : [])]
  // Copies into a buffer of its own that starts at byte 0; framesOf relies on that when it counts
  // dataStart from the start of the buffer.
  return Uint8Array.from(chunk('RIFF', Buffer.concat([...parts, chunk('data', samples)])))
}

/** Silence, a tone, silence; in milliseconds. */
function tone(before: number, sound: number, after: number): number[][] {
  // 24 frames are one millisecond at the default rate. The sign changes with each frame, beginning
  // with the negative.
  const part = (length: number, level: number) =>
    Array.from({ length: length * 24 }, (_, at) => [at % 2 ? level : -level])
  // The silence is faint noise instead of zeros, so it must be recognized by its level.
  return [...part(before, 0.0005), ...part(sound, 0.5), ...part(after, 0.0005)]
}

function framesOf(bytes: Uint8Array): number[] {
  const wav = parseWav(bytes)!
  const view = new DataView(bytes.buffer, wav.dataStart, wav.dataSize)
  const size = wav.align / wav.channels
  // Channels come interleaved: stereo gives two numbers for each frame.
  return Array.from({ length: wav.dataSize / size }, (_, index) =>
    wav.format === 3 ? view.getFloat32(index * 4, true) : view.getInt16(index * 2, true),
  )
}

test('a piece keeps its words with soft edges, and one breath follows', () => {
  const piece = wavOf(tone(200, 400, 200))
  // 20 ms of quiet stay before the 400 ms of sound and 70 ms after it.
  expect(wavDurationMs(shapeSpeechPiece(piece))).toBeCloseTo(490, 0)
  const shaped = shapeSpeechPiece(piece, 260)
  expect(wavDurationMs(shaped)).toBeCloseTo(750, 0)
  const frames = framesOf(shaped)
  // The added breath of 260 ms is 260 × 24 = 6240 frames of true zero.
  expect(frames.slice(-6240).every((frame) => frame === 0)).toBe(true)
  expect(Math.abs(frames[0]!)).toBeLessThan(0.0001)
  // Frame 600 is 25 ms in, 5 ms after the tone begins, and is at full level: the soft edge is over
  // by then.
  expect(Math.abs(frames[600]!)).toBe(0.5)
})

test('nothing is cut from a piece that is all words, and nothing stays of silence', () => {
  const full = shapeSpeechPiece(wavOf(tone(0, 100, 30)))
  // The 30 ms after the tone are less than the 70 that may stay, so all 130 remain.
  expect(wavDurationMs(full)).toBe(130)
  // The first frame of -0.5 is lowered to about a ninety-sixth; 96 frames are 4 ms.
  expect(framesOf(full)[0]).toBeCloseTo(-0.5 / 96)
  const silent = wavOf(tone(100, 0, 0))
  expect(wavDurationMs(shapeSpeechPiece(silent))).toBe(0)
  expect(wavDurationMs(shapeSpeechPiece(silent, 260))).toBe(260)
})

test('16-bit stereo keeps both channels as they were, also where only one is heard', () => {
  const frames = Array.from({ length: 2000 }, (_, at) => [0, at === 1000 ? 12_345 : 3])
  const piece = wavOf(frames, { format: 1, bits: 16, channels: 2, rate: 8000 })
  const shaped = framesOf(shapeSpeechPiece(piece))
  // At 8000 frames a second, 20 ms are 160 frames and 70 ms are 560; with the one loud frame
  // between them, times two channels.
  expect(shaped).toHaveLength(2 * (160 + 1 + 560))
  // Sample 320 is the left half of frame 160, the loud one, where neither edge has changed the
  // values.
  expect(shaped.slice(320, 324)).toEqual([0, 12_345, 0, 3])
})

test('a longer format chunk is kept, other chunks are not', () => {
  const shaped = shapeSpeechPiece(wavOf(tone(0, 50, 0), { extension: 2, extra: true }))
  // 12 bytes of RIFF head, 8 + 18 for the longer format chunk and 8 for the head of the sound make
  // 46. A kept LIST chunk would add 12.
  expect(parseWav(shaped)).toMatchObject({ dataStart: 46 })
  expect(shaped).toHaveLength(46 + 50 * 24 * 4)
})

test.each<[string, Uint8Array<ArrayBuffer>]>([
  ['24 bits', wavOf(tone(0, 50, 0), { format: 1, bits: 24 })],
  ['six channels', wavOf(tone(0, 60, 0), { channels: 6 })],
  ['a low rate', wavOf(tone(0, 50, 0), { rate: 4000 })],
  ['sound that is cut short', wavOf(tone(0, 50, 0)).slice(0, -1)],
  ['something else', Uint8Array.from({ length: 100 }, (_, at) => at)],
  ['next to nothing', new Uint8Array(1)],
])('%s is played as it came', (_, piece) => {
  // The very same object comes back, without the breath that was asked for.
  expect(shapeSpeechPiece(piece, 260)).toBe(piece)
  expect(wavDurationMs(piece)).toBe(0)
})

test('an empty answer is refused', () => {
  expect(() => speechPieceBytes([])).toThrow('Natural voice audio could not play.')
  expect(speechPieceBytes([1, 2])).toEqual(Uint8Array.of(1, 2))
})
