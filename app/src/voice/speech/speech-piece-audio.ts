import { emptyWav, parseWav, type Samples, samplesAt, type Wav } from '@qiv/events/wav'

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
  const audible = piece.subarray(wav.dataStart + start * align, wav.dataStart + end * align)
  shaped.bytes.set(audible, shaped.dataStart)

  const target = samplesAt(shaped.bytes, shaped.dataStart, format)
  const fade = framesIn(FADE_MS, rate)
  function soften(frame: number): void {
    const gain = Math.min(1, (frame + 1) / fade, (kept - frame) / fade)
    for (let channel = 0; channel < channels; channel += 1) {
      target.write(frame * channels + channel, source.read((start + frame) * channels + channel) * gain)
    }
  }
  for (let frame = 0; frame < Math.min(fade, kept); frame += 1) {
    soften(frame)
    soften(kept - 1 - frame)
  }
  return shaped.bytes
}

/** How long the sound lasts; 0 for what can't be read. Nothing in the app calls it yet. */
export function wavDurationMs(bytes: Uint8Array): number {
  const wav = parseWav(bytes)
  return wav ? (wav.dataSize / wav.align / wav.rate) * 1000 : 0
}

/** The engine's answer as bytes of our own. An empty one can never play, so no audio element is spent on it. */
export function speechPieceBytes(answer: ArrayLike<number>): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(answer)
  if (bytes.length === 0) throw new Error('Natural voice audio could not play.')
  return bytes
}
