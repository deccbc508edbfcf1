import { encodeWav } from '@qiv/events/wav'
import { boundedNumber, numberFromText } from '../../../base/core/normalize.ts'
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
const RATE = 48_000

/** Puts the notes on the context's clock. */
export function scheduleNotes(context: BaseAudioContext, { notes, step, ring, level }: Pattern, volume: number): void {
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
}

/** The sound as the address of a file. */
async function render(pattern: Pattern, volume: number): Promise<string> {
  const seconds = (pattern.notes.length - 1) * pattern.step + pattern.ring
  const context = new OfflineAudioContext(1, Math.ceil(seconds * RATE), RATE)
  scheduleNotes(context, pattern, volume)
  const sound = (await context.startRendering()).getChannelData(0)
  return URL.createObjectURL(new Blob([encodeWav(sound, RATE)], { type: 'audio/wav' }))
}

/** A saved volume as a gain; 0.8 for what is no number. */
export function builtInAlertVolume(value: unknown): number {
  return boundedNumber(numberFromText(value), 0, 1, 0.8)
}

export interface BuiltInAlertSounds {
  /** True when there is something to hear. */
  playBuiltInAlertSound(sound: string | undefined, volume: number): boolean
  /** Silences what still rings. */
  stop(): void
}

/** The sounds that need no file of the creator's. They play as files all the same: a broadcast hears nothing else. */
export function createBuiltInAlertSounds(): BuiltInAlertSounds {
  const ringing = new Set<HTMLAudioElement>()

  function end(player: HTMLAudioElement): void {
    if (!ringing.delete(player)) return
    player.pause()
    URL.revokeObjectURL(player.src)
  }

  async function play(player: HTMLAudioElement, pattern: Pattern, volume: number): Promise<void> {
    try {
      player.src = await render(pattern, volume)
      if (ringing.has(player)) await player.play()
    } catch {
      // Without a speaker, the alert is silent.
      end(player)
    }
  }

  return {
    playBuiltInAlertSound(sound = 'silent', volume) {
      if (!Object.hasOwn(builtInAlertSoundPatterns, sound) || volume <= 0) return false
      const player = new Audio()
      ringing.add(player)
      player.onended = () => end(player)
      void play(player, builtInAlertSoundPatterns[sound as BuiltInAlertSound], volume)
      return true
    },
    stop() {
      for (const player of ringing) end(player)
    },
  }
}
