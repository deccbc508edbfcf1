import { applyVoiceEffect, funVoice } from '@qiv/events/voice-effects'
import { encodeWav } from '@qiv/events/wav'
import { DEFAULT_VOICE } from '../natural-voice-choice.ts'
import { speedOf, type WorkerRequest } from '../worker-messages.ts'
import type { SpeechEngine } from './engine-modules.ts'
import { loadEngine } from './load-engine.ts'

const PRACTICE = 'Ready.'

/** The engine with the voices that it has already used. It works on one request at a time: callers wait their turn. */
export class NaturalVoice {
  #engine: SpeechEngine | undefined
  #identity = ''
  /** A voice's first line is slow: its data is read, and everything runs for the first time. */
  readonly #preparedVoices = new Set<string>()
  readonly #tell: (progress: number) => void

  constructor(tell: (progress: number) => void) {
    this.#tell = tell
  }

  async warm(request: WorkerRequest): Promise<void> {
    const engine = await this.#load(request)
    const { voice } = request
    if (!voice || this.#preparedVoices.has(voice)) return
    await engine.generate(PRACTICE, { voice: funVoice(voice)?.base ?? voice, speed: 1 })
    this.#preparedVoices.add(voice)
  }

  async speak(request: WorkerRequest): Promise<Uint8Array> {
    const engine = await this.#load(request)
    const { text = '', voice = DEFAULT_VOICE, rate } = request
    const fun = funVoice(voice)
    const spoken = await engine.generate(text, { voice: fun?.base ?? voice, speed: speedOf(rate) })
    const wav = encodeWav(spoken.audio, spoken.sampling_rate)
    this.#preparedVoices.add(voice)
    return fun ? applyVoiceEffect(wav, fun.effect) : wav
  }

  async #load(request: WorkerRequest): Promise<SpeechEngine> {
    const identity = JSON.stringify([request.specifier, request.transformersSpecifier, request.cacheDir])
    if (this.#engine && this.#identity === identity) return this.#engine
    const engine = await loadEngine(request, this.#tell)
    this.#engine = engine
    this.#identity = identity
    this.#preparedVoices.clear()
    return engine
  }
}
