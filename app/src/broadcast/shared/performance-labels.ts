/*
 * Turns measurements into the sentences that tell how the encoder, the picture and the computer
 * do. Labels name what is unknown and join their parts with a dot, while warnings are empty when
 * there is nothing to warn of. The age of an encoder sample is counted against `elapsedMs`, that
 * of a system sample against epoch time, so the two must not be mixed. The paint functions check
 * no age and show what they are given.
 */
import type { BroadcastLiveDiagnostic } from './live-state.ts'
import type { BroadcastPaintPerformance } from './paint-progress.ts'
import type { SystemPerformance } from './system-performance.ts'

/** A measurement is shown for so long. After that nobody knows how it is now. */
const CURRENT_MS = 5000
/** An encoder that has only begun is still catching up. */
const SETTLED_MS = 10_000
const SLOWER_THAN_REAL_TIME = 0.95
const GIBIBYTE = 1024 ** 3

type Measured = Pick<BroadcastLiveDiagnostic, 'elapsedMs' | 'performance' | 'maxLatenessMs'>

/**
 * A negative age, as after the clock was set back, is not current either: 0 and 5000 are, -1 and
 * 5001 are not.
 */
const isCurrent = (age: number) => age >= 0 && age <= CURRENT_MS
/**
 * Parts that are false or empty drop out, so that no dot is left without a neighbour.
 */
const joined = (parts: readonly (string | false)[]) => parts.filter(Boolean).join(' · ')

/** What an encoder does at the moment. */
export function broadcastPerformanceLabel(diagnostic?: Measured | null): string {
  const { elapsedMs = 0, performance, maxLatenessMs } = diagnostic ?? {}
  // A sample taken at 5500 is shown until 10,500 have elapsed.
  if (!performance || elapsedMs - performance.sampleAtMs > CURRENT_MS) {
    return 'Encoder statistics awaiting a current sample'
  }
  const { fps, speed, droppedFrames, encodedMbps } = performance
  // Lateness and the encoded rate are left out when unknown, whereas the other three say that they
  // are unavailable. A lateness of 0 is shown.
  const late = maxLatenessMs !== undefined && Number.isFinite(maxLatenessMs) && maxLatenessMs >= 0
  return joined([
    fps === null ? 'Encoder FPS unavailable' : `${fps.toFixed(1)} encoder fps`,
    speed === null ? 'Throughput unavailable' : `${speed.toFixed(2)}× encoding throughput`,
    droppedFrames === null ? 'Encoder drops unavailable' : `${droppedFrames} encoder-dropped frames`,
    late && `${maxLatenessMs.toFixed(0)} ms maximum frame-delivery lateness`,
    encodedMbps !== null && `${encodedMbps.toFixed(2)} Mbps encoded feed`,
  ])
}

export function broadcastEncoderPerformanceWarning(diagnostic?: Measured | null): string {
  const { elapsedMs = 0, performance } = diagnostic ?? {}
  // At 10,000 elapsed with a sample from 9000 the speed is judged; at 9999 it isn't yet, however
  // slow.
  if (!performance || elapsedMs < SETTLED_MS || !isCurrent(elapsedMs - performance.sampleAtMs)) return ''
  // An unknown speed is no reason to warn, nor is 0.95 itself; 0.94 is.
  if (performance.speed === null || performance.speed >= SLOWER_THAN_REAL_TIME) return ''
  return 'The encoder is producing media slower than real time. Reduce preview load and review your encoding settings before the next broadcast.'
}

/**
 * The rate is null until a first window of a second has ended, and again after a window that took
 * over ten seconds.
 */
export function broadcastPaintRate({ paintFps }: BroadcastPaintPerformance): string {
  return paintFps === null ? 'Paint rate warming up' : `${paintFps.toFixed(1)} compositor paints/s`
}

/** How smoothly the picture is composed. */
export function broadcastPaintLabel(sample: BroadcastPaintPerformance): string {
  const { frameAgeMs, bitmapTransferMaxMs } = sample
  return joined([
    broadcastPaintRate(sample),
    frameAgeMs === null ? 'Frame age unavailable' : `Frame age ${frameAgeMs.toFixed(0)} ms`,
    bitmapTransferMaxMs === null
      ? 'Bitmap transfer awaiting a sample'
      : `Bitmap transfer max ${bitmapTransferMaxMs.toFixed(1)} ms`,
  ])
}

/** What the whole computer does at the moment. */
export function broadcastSystemPerformanceLabel(sample?: SystemPerformance | null, now = Date.now()): string {
  if (!sample || !isCurrent(now - sample.sampleAtEpochMs)) return 'System statistics awaiting a current sample'
  const { cpuPercent, availableMemoryBytes, gpuPercent } = sample
  // Counted in units of 1024, so 2 × 1024³ bytes read as 2.0 GiB.
  const free = availableMemoryBytes === null ? null : (availableMemoryBytes / GIBIBYTE).toFixed(1)
  return joined([
    cpuPercent === null ? 'System CPU warming up' : `System CPU ${cpuPercent.toFixed(0)}%`,
    free === null ? 'Available memory unknown' : `${free} GiB memory available`,
    gpuPercent === null ? 'GPU usage unavailable' : `GPU busiest engine ${gpuPercent.toFixed(0)}%`,
  ])
}

export function broadcastSystemPerformanceWarning(sample?: SystemPerformance | null, now = Date.now()): string {
  // Pressure that was measured too long ago may have passed, so it is not warned of.
  if (!sample || !isCurrent(now - sample.sampleAtEpochMs)) return ''
  // Both can hold at once. They are whole sentences, so a space joins them, with the processors
  // first.
  const warnings = [
    sample.cpuPressure && 'Sustained high system CPU usage. Close unnecessary background tasks or reduce preview load.',
    sample.memoryPressure &&
      'Available system memory is low. Close unnecessary applications before adding more sources.',
  ]
  return warnings.filter(Boolean).join(' ')
}
