/** How loud one sound is right now, in decibels below full scale. */
export interface BroadcastAudioLevel {
  readonly id: string
  readonly rmsDb: number
  readonly peakDb: number
  /** Viewers hear it crackle. */
  readonly clipping: boolean
}

const SILENCE = 0.001

function decibels(value: number): number {
  return Math.min(6, Math.max(-60, 20 * Math.log10(Math.max(value, SILENCE))))
}

export function broadcastAudioLevel(id: string, samples: Float32Array): BroadcastAudioLevel {
  let squares = 0
  let peak = 0
  for (const sample of samples) {
    if (!Number.isFinite(sample)) continue
    squares += sample * sample
    peak = Math.max(peak, Math.abs(sample))
  }
  const rms = Math.sqrt(squares / Math.max(1, samples.length))
  return { id, rmsDb: decibels(rms), peakDb: decibels(peak), clipping: peak >= 1 }
}
