import type { AssistantProfile } from '../../../base/account/main/index.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { speechCancelled } from '../natural-chat-recovery.ts'
import { resolveNaturalVoice } from '../natural-voice-catalog.ts'
import { isNaturalVoice } from '../natural-voice-choice.ts'
import { VOICE_READY } from '../voice-texts.ts'
import { speedOf } from '../worker-messages.ts'
import { type NaturalTtsOptions, NaturalTtsRequests } from './natural-tts-requests.ts'
import { SpeechAudioCache } from './speech-audio-cache.ts'

export type NaturalVoiceState = 'idle' | 'preparing' | 'ready' | 'failed'

/**
 * For so long nothing is loaded in the background after the engine hung or could not be loaded. It is longer than the
 * pause between two refreshes of the profile, which would bring the trouble back each time. Speech itself never waits.
 */
const REWARM_PAUSE = 5 * 60_000

type HostOptions = Pick<NaturalTtsOptions, 'startProcess' | 'runtime' | 'prepareFolder'>

/** Speaks one line at a time with the creator's natural voice, and keeps the engine loaded for the next. */
export class NaturalVoiceHost {
  naturalVoiceState: NaturalVoiceState = 'idle'
  readonly #core: Pick<Core, 'settings' | 'status'>
  readonly #profile: Pick<AssistantProfile, 'tavrinProfile'>
  readonly #requests: NaturalTtsRequests
  readonly #naturalSpeechCache = new SpeechAudioCache()
  /** Under way or done; whoever needs the engine waits for the same one. */
  #naturalTtsWarmup: Promise<void> | undefined
  readonly #naturalVoicePreparations = new Map<string, Promise<void>>()
  #naturalTtsProgress = 0
  #naturalTtsRewarmAfter = 0

  constructor(
    core: Pick<Core, 'settings' | 'status'>,
    profile: Pick<AssistantProfile, 'tavrinProfile'>,
    options: HostOptions,
  ) {
    this.#core = core
    this.#profile = profile
    this.#requests = new NaturalTtsRequests({
      ...options,
      onProgress: (progress) => this.#showProgress(progress),
      onReset: () => {
        this.#naturalTtsWarmup = undefined
        this.#naturalVoicePreparations.clear()
        this.#show('idle')
      },
      onStuck: () => this.#restInBackground(),
    })
  }

  /** One line as a WAV file. */
  async speakNatural(text: string, voiceId: string, rate: number): Promise<Uint8Array> {
    const { generation } = this.#requests
    const stopIfCancelled = () => {
      if (generation !== this.#requests.generation) throw new Error(speechCancelled)
    }
    const voice = resolveNaturalVoice(voiceId)
    const speed = speedOf(rate)
    const key = JSON.stringify([this.#core.settings.saved?.creatorId ?? null, text, voice, speed])
    const known = this.#naturalSpeechCache.get(key)
    if (known) return known

    await this.loadNaturalTts()
    stopIfCancelled()
    const bytes = await this.#requests.naturalTtsRequest('speak', { text, voice, rate: speed })
    stopIfCancelled()
    if (!bytes?.length) throw new Error('Natural voice returned no audio.')
    this.#naturalSpeechCache.put(key, bytes)
    if (this.naturalVoiceState !== 'ready') this.#show('ready')
    return bytes
  }

  /** Cancels every line that is being prepared. The engine's process ends only if it was working on one. */
  stopNaturalSpeech(): void {
    this.#naturalSpeechCache.clear()
    const engineEnded = this.#requests.stopLines()
    if (engineEnded && this.#core.settings.saved?.creatorId) this.warmInBackground()
  }

  /** Gets the creator's voice ready for its first line, unless the engine has just made trouble. */
  warmInBackground(): void {
    if (performance.now() >= this.#naturalTtsRewarmAfter) this.prepareSelectedVoice()
  }

  prepareSelectedVoice(): void {
    // The state tells how it went, and the next line tries again.
    this.loadNaturalTts(this.selectedNaturalVoice()).catch(() => {})
  }

  close(): void {
    this.#requests.end('QIV Tavrin is closing.')
  }

  /** Completes once the engine is loaded and, with a voice, that voice has been used once. */
  loadNaturalTts(voice?: string): Promise<void> {
    const known = this.#naturalTtsWarmup
    if (known && voice) return this.#prepareNaturalVoice(voice, known)
    // Another creator may have connected since, whose settings don't have the mark yet.
    if (known) return known.then(() => this.#rememberInstalled())
    const warmup: Promise<void> = this.#warmUp(voice, () => this.#naturalTtsWarmup === warmup)
    this.#naturalTtsWarmup = warmup
    if (voice) this.#naturalVoicePreparations.set(voice, warmup)
    return warmup
  }

  /** The voice to have ready: what speaks for a creator who saved an older kind of voice is the default one. */
  selectedNaturalVoice(): string {
    const chosen = this.#core.settings.saved?.desktopVoiceName || this.#profile.tavrinProfile.voiceName
    return resolveNaturalVoice(isNaturalVoice(chosen) ? chosen : '')
  }

  async #warmUp(voice: string | undefined, recorded: () => boolean): Promise<void> {
    const stopIfReplaced = () => {
      if (!recorded()) throw new Error(speechCancelled)
    }
    this.#show('preparing', "Preparing your Tavrin's natural voice in the background…")
    try {
      await this.#requests.naturalTtsRequest('warm', voice ? { voice } : {})
      stopIfReplaced()
      this.#naturalTtsProgress = 100
      await this.#rememberInstalled()
      stopIfReplaced()
      this.#show('ready', VOICE_READY)
    } catch (error) {
      // After a restart of the engine a newer warm-up is in place, which must not be undone.
      if (recorded()) {
        this.#naturalTtsWarmup = undefined
        if (voice) this.#naturalVoicePreparations.delete(voice)
        this.#restInBackground()
        this.#show('failed', "Your Tavrin's natural voice could not be prepared.")
      }
      throw error
    }
  }

  #restInBackground(): void {
    this.#naturalTtsRewarmAfter = performance.now() + REWARM_PAUSE
  }

  async #rememberInstalled(): Promise<void> {
    const { settings } = this.#core
    if (!settings.saved || settings.saved.naturalVoicesInstalled) return
    // The voice speaks all the same when the disk is full; the mark is written with the next change of the settings.
    await settings.change({ naturalVoicesInstalled: true }).catch(() => {})
  }

  #prepareNaturalVoice(voice: string, warmup: Promise<void>): Promise<void> {
    const known = this.#naturalVoicePreparations.get(voice)
    if (known) return known
    const recorded = () => this.#naturalVoicePreparations.get(voice) === preparation
    const preparation: Promise<void> = this.#practise(voice, warmup, recorded)
    this.#naturalVoicePreparations.set(voice, preparation)
    return preparation
  }

  async #practise(voice: string, warmup: Promise<void>, recorded: () => boolean): Promise<void> {
    try {
      await warmup
      if (voice !== this.selectedNaturalVoice()) {
        // The creator has chosen another one meanwhile.
        if (recorded()) this.#naturalVoicePreparations.delete(voice)
        return
      }
      this.#show('preparing')
      await this.#requests.naturalTtsRequest('warm', { voice })
      if (recorded()) this.#show('ready')
    } catch (error) {
      if (recorded()) {
        this.#naturalVoicePreparations.delete(voice)
        this.#show('failed')
      }
      throw error
    }
  }

  #showProgress(progress: number): void {
    const milestone = Math.floor(Math.max(0, progress || 0) / 10) * 10
    if (milestone === this.#naturalTtsProgress) return
    this.#naturalTtsProgress = milestone
    this.#core.status.say(`Preparing your Tavrin's natural voice… ${milestone}%`)
  }

  #show(state: NaturalVoiceState, sentence?: string): void {
    this.naturalVoiceState = state
    if (sentence) this.#core.status.say(sentence)
    else this.#core.status.emit()
  }
}
