/*
 * Checks and shapes what the window sends before it reaches the speaker. Both public methods first
 * refuse any platform but Windows, then share one private path that cleans up the words, voice and
 * rate. They part in how they treat failure: speech aloud that had already started ends as an
 * interrupted answer, while captured sound is delivered whole or throws.
 */
import { text } from '../../../base/core/normalize.ts'
import type { SystemSpeechAnswer } from '../bridge.ts'
import { type SpeechResult, type SystemSpeaker, SystemSpeechError } from './system-speaker.ts'

const LONGEST_TEXT = 1000

/** The Windows rate for a multiplier whose 1 is the usual speed. */
export function windowsRate(multiplier: unknown): number {
  // Speed 0.8 gives -1. What isn't a number gives NaN, which the next line turns into 0, the usual
  // rate.
  const rate = Math.round((Number(multiplier) - 1) * 5)
  return Math.min(10, Math.max(-10, rate || 0))
}

/** What the window may ask of the Windows voices. */
export class SystemSpeech {
  readonly #speaker: SystemSpeaker
  readonly #platform: NodeJS.Platform

  constructor(speaker: SystemSpeaker, platform: NodeJS.Platform) {
    this.#speaker = speaker
    this.#platform = platform
  }

  async speakSystem(words: unknown, voiceId: unknown, rate: unknown): Promise<SystemSpeechAnswer> {
    this.#refuseElsewhere('Native desktop speech is currently available on Windows.')
    try {
      const { preparationMs } = await this.#speak(words, voiceId, rate, false)
      return { preparationMs }
    } catch (error) {
      // Only a failure after the start becomes an answer; one before it is thrown on to the
      // caller.
      if (error instanceof SystemSpeechError && error.started) return { preparationMs: 0, interrupted: true }
      throw error
    }
  }

  async speakSystemAudio(words: unknown, voiceId: unknown, rate: unknown): Promise<Uint8Array> {
    this.#refuseElsewhere('Windows voices require Windows for a separate listening output.')
    const { audio } = await this.#speak(words, voiceId, rate, true)
    if (!audio) throw new Error('Windows voice audio could not be prepared.')
    return audio
  }

  #speak(words: unknown, voiceId: unknown, rate: unknown, captureAudio: boolean): Promise<SpeechResult> {
    // Null and undefined become an empty name, and a name without the prefix passes unchanged.
    const voice = String(voiceId ?? '').replace(/^native:/, '')
    return this.#speaker.speak(text(String(words ?? ''), LONGEST_TEXT), voice, windowsRate(rate), captureAudio)
  }

  #refuseElsewhere(sentence: string): void {
    if (this.#platform !== 'win32') throw new Error(sentence)
  }
}
