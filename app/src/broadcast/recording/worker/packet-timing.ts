/*
 * Turns a list of packet records into a report on how evenly their presentation times are spaced.
 * `analyzePackets` reads times through `numeric`, sorts the distinct presentation times, and has
 * `gapsBetween` turn neighbours into gaps. The gap lengths, sorted again, feed `percentile`.
 * Decode times stay in packet order, since their order is what gets checked.
 */
import { isRecord, numberFromText } from '../../../base/core/normalize.ts'

const LONG_GAP_MS = 50
const MOST_EXAMPLES = 8

interface Gap {
  /** Since the first picture. */
  atSeconds: number
  gapMs: number
}

export interface PacketReport {
  packets: number
  ptsAvailable: number
  duplicatePts: number
  dtsAvailable: number
  /**
   * Counts readable decode times that are equal to or below the one before: 0, 2, 2, 1 gives 2.
   */
  nonIncreasingDts: number
  firstPts: number | null
  lastPts: number | null
  medianGapMs: number | null
  p95GapMs: number | null
  maxGapMs: number | null
  gapsOver50ms: number
  gapExamples: Gap[]
  /**
   * Judged by where a gap begins, so one from 0.98 s to 1.2 s is left out.
   */
  gapsOver50msAfterFirstSecond: number
  interpretation: string
}

export function numeric(value: unknown): number | null {
  const number = numberFromText(value)
  return typeof number === 'number' && Number.isFinite(number) ? number : null
}

/** The value below which that share of an ascending list lies; null for an empty one. */
export function percentile(ascending: readonly number[], share: number): number | null {
  // Nearest rank, without interpolation: four values at 0.5 give index 1, the lower of the middle
  // two.
  return ascending[Math.max(0, Math.ceil(ascending.length * share) - 1)] ?? null
}

/**
 * Removes floating-point residue: 1.05 − 1 comes to slightly more than 0.05, and unrounded it
 * would count as longer than 50 ms.
 */
const rounded = (value: number) => Number(value.toFixed(6))

function gapsBetween(times: readonly number[]): Gap[] {
  return times.slice(1).map((time, place) => {
    // `slice(1)` shifts the indexes by one, so `place` points at the time before `time`.
    const before = times[place]!
    return { atSeconds: rounded(before - times[0]!), gapMs: rounded((time - before) * 1000) }
  })
}

/** How a picture's packets are spaced, from ffprobe's list of them. */
export function analyzePackets(packets: readonly unknown[]): PacketReport {
  const timesOf = (field: string) =>
    packets.map((packet) => numeric(isRecord(packet) ? packet[field] : null)).filter((time) => time !== null)
  const shown = timesOf('pts_time')
  const decoded = timesOf('dts_time')
  // Repeated times are dropped here so that they add no zero gaps; the difference in length still
  // tells how many there were.
  const times = [...new Set(shown)].sort((one, other) => one - other)
  const gaps = gapsBetween(times)
  const long = gaps.filter(({ gapMs }) => gapMs > LONG_GAP_MS)
  const lengths = gaps.map(({ gapMs }) => gapMs).sort((one, other) => one - other)
  return {
    packets: packets.length,
    ptsAvailable: shown.length,
    duplicatePts: shown.length - times.length,
    dtsAvailable: decoded.length,
    nonIncreasingDts: decoded.filter((time, place) => place > 0 && time <= decoded[place - 1]!).length,
    firstPts: times[0] ?? null,
    lastPts: times.at(-1) ?? null,
    medianGapMs: percentile(lengths, 0.5),
    p95GapMs: percentile(lengths, 0.95),
    maxGapMs: lengths.at(-1) ?? null,
    gapsOver50ms: long.length,
    gapExamples: long.slice(0, MOST_EXAMPLES),
    gapsOver50msAfterFirstSecond: long.filter(({ atSeconds }) => atSeconds >= 1).length,
    interpretation:
      'Presentation times are sorted for spacing; decode times are checked in packet order. Source-level repeated images are not measured.',
  }
}
