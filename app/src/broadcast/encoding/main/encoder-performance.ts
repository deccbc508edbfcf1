/*
 * Collects the raw values of a progress block until its closing "progress" key. Then it returns
 * them as numbers, with null for whatever is absent or malformed. Only the last byte count and its
 * time outlive a block, because the bitrate is worked out from two of them.
 */
import type { BroadcastEncoderPerformance } from '../../shared/live-state.ts'

const read = ['fps', 'speed', 'drop_frames', 'dup_frames', 'total_size'] as const
type Field = (typeof read)[number]
const LONGEST_VALUE = 64

/** What FFmpeg doesn't know it writes as "N/A", or leaves out. */
function reading(value: string | undefined, form: RegExp): number | null {
  const digits = value?.match(form)?.[1]
  const number = Number(digits)
  return digits !== undefined && number <= Number.MAX_SAFE_INTEGER ? number : null
}

const whole = /^(\d+)$/
const fraction = /^(\d+(?:\.\d+)?)$/
const times = /^(\d+(?:\.\d+)?)x?$/

/** Turns an encoder's progress into one measurement for each block. */
export class BroadcastPerformanceProgress {
  #values: Partial<Record<Field, string>> = {}
  #before: { atMs: number; bytes: number } | undefined

  line(key: string, value: string, atMs: number): BroadcastEncoderPerformance | null {
    if (read.includes(key as Field)) this.#values[key as Field] = value.slice(0, LONGEST_VALUE)
    if (key !== 'progress') return null
    const values = this.#values
    // Emptied before the checks, so that a rejected block can't pass its values on to the next.
    this.#values = {}
    if ((value !== 'continue' && value !== 'end') || !Number.isFinite(atMs) || atMs < 0) return null
    return {
      sampleAtMs: atMs,
      fps: reading(values.fps, fraction),
      speed: reading(values.speed, times),
      droppedFrames: reading(values.drop_frames, whole),
      duplicatedFrames: reading(values.dup_frames, whole),
      encodedMbps: this.#rate(reading(values.total_size, whole), atMs),
    }
  }

  #rate(bytes: number | null, atMs: number): number | null {
    const before = this.#before
    // Replaced even when no rate comes out: after a count that fell, the next block is measured
    // from the lower one, and after a missing count there is nothing to measure from.
    this.#before = bytes === null ? undefined : { atMs, bytes }
    if (bytes === null || !before || atMs <= before.atMs || bytes < before.bytes) return null
    return ((bytes - before.bytes) * 8) / (atMs - before.atMs) / 1000
  }
}
