import type { BuiltInAlertSound } from '../../stream-events/reward-look.ts'

interface Pattern {
  /** In hertz, one after the other. */
  notes: readonly number[]
  /** From one note to the next. */
  step: number
  /** How long a note rings. */
  ring: number
  /** Brings all patterns to one loudness; measured, see `scripts/measure-sounds.ts`. */
  level: number
}

/** All notes are from one scale, so that two sounds at once don't clash. */
export const builtInAlertSoundPatterns: Readonly<Record<BuiltInAlertSound, Pattern>> = {
  gentle: { notes: [587.33, 880], step: 0.14, ring: 1.1, level: 0.39 },
  chime: { notes: [783.99, 987.77, 1174.66], step: 0.1, ring: 1, level: 0.33 },
  celebrate: { notes: [523.25, 659.25, 783.99, 1046.5, 1318.51], step: 0.085, ring: 1.1, level: 0.28 },
  pulse: { notes: [440, 440, 587.33], step: 0.13, ring: 0.6, level: 0.46 },
}

/** A struck bar: a strong fundamental with little above it. */
const OVERTONES = [0, 1, 0.22, 0.1, 0.03]
/** A note that starts at full level clicks. */
const SOFT_START = 0.012
const SILENCE = 0.0001
/** What the last note leaves in the speaker's buffers. */
const TAIL = 0.1

/** Puts the notes on the context's clock. Answers when the last one has faded, in seconds. */
export function scheduleNotes(
  context: BaseAudioContext,
  { notes, step, ring, level }: Pattern,
  volume: number,
): number {
  const wave = context.createPeriodicWave(new Float32Array(OVERTONES.length), new Float32Array(OVERTONES))
  const start = context.currentTime
  for (const [place, note] of notes.entries()) {
    const at = start + place * step
    const oscillator = context.createOscillator()
    oscillator.setPeriodicWave(wave)
    oscillator.frequency.value = note
    const envelope = context.createGain()
    envelope.gain.setValueAtTime(SILENCE, at)
    envelope.gain.linearRampToValueAtTime(level * volume, at + SOFT_START)
    envelope.gain.exponentialRampToValueAtTime(SILENCE, at + ring)
    oscillator.connect(envelope).connect(context.destination)
    oscillator.start(at)
    oscillator.stop(at + ring)
  }
  return (notes.length - 1) * step + ring
}

/** A saved volume as a gain; 0.8 for what is no number. */
export function builtInAlertVolume(value: unknown): number {
  const volume = typeof value === 'string' && value.trim() ? Number(value) : value
  return typeof volume === 'number' && Number.isFinite(volume) ? Math.min(1, Math.max(0, volume)) : 0.8
}

export interface BuiltInAlertSounds {
  /** True when the sound has started. */
  playBuiltInAlertSound(sound: string | undefined, volume: number): boolean
  /** Silences what still rings. */
  stop(): void
}

/** The sounds that need no file. */
export function createBuiltInAlertSounds(): BuiltInAlertSounds {
  const ringing = new Set<AudioContext>()

  function end(context: AudioContext): void {
    if (ringing.delete(context)) void context.close()
  }

  return {
    playBuiltInAlertSound(sound = 'silent', volume) {
      if (!Object.hasOwn(builtInAlertSoundPatterns, sound) || volume <= 0 || typeof AudioContext === 'undefined')
        return false
      const context = new AudioContext()
      ringing.add(context)
      const seconds = scheduleNotes(context, builtInAlertSoundPatterns[sound as BuiltInAlertSound], volume)
      setTimeout(end, (seconds + TAIL) * 1000, context)
      return true
    },
    stop() {
      for (const context of ringing) end(context)
    },
  }
}
