/*
 * Saves voice choices for the creator who is signed in when the request comes. Each save first
 * notes that creator, then hands the profile save a check that throws if another has taken their
 * place. The shared voice is written to the local settings only after the service step has
 * succeeded, while platform voices go to the profile alone.
 */
import type { AccountSession } from '../../../base/account/main/index.ts'
import { normalizePlatformVoices } from '../../../base/account/tavrin-profile.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { text } from '../../../base/core/normalize.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import { isNaturalVoice } from '../natural-voice-choice.ts'
import type { NaturalVoiceHost } from './natural-voice-host.ts'

const LONGEST_VOICE_ID = 180

/** Keeps the creator's voices: in their profile at the service, and the shared one on this computer too. */
export class VoiceSettings {
  readonly #core: Core
  readonly #account: AccountSession
  readonly #host: NaturalVoiceHost

  constructor(core: Core, account: AccountSession, host: NaturalVoiceHost) {
    this.#core = core
    this.#account = account
    this.#host = host
  }

  async setDesktopVoice(voiceId: unknown): Promise<BridgeStatus> {
    const { settings, status } = this.#core
    const { paired, profile } = this.#account
    const voiceName = text(voiceId, LONGEST_VOICE_ID)
    // Made before the first await, so that it remembers the creator who asked.
    const check = this.#check("Creator account changed. Your new account's voice was kept.")
    if (paired) await this.#account.saveProfile('voice', () => ({ voiceName }), check)
    // Asked again because the creator may have changed during the save. Without it, the old
    // creator's voice would land in the new one's settings.
    check()
    await settings.change({ desktopVoiceName: voiceName })
    // Not awaited: the answer doesn't wait for the voice to load.
    if (isNaturalVoice(voiceName)) this.#host.prepareSelectedVoice()
    status.say(`${profile.tavrinName}'s voice was saved ${paired ? 'to the creator profile' : 'on this computer'}.`)
    return status.status()
  }

  async setPlatformVoices(voices: unknown): Promise<BridgeStatus> {
    const { status } = this.#core
    if (!this.#account.paired) throw new Error('Connect this computer before saving platform voices.')
    const platformVoices = normalizePlatformVoices(voices)
    await this.#account.saveProfile(
      'platform-voices',
      () => ({ platformVoices }),
      this.#check('Creator account changed.'),
    )
    status.say('Platform voice assignments were saved to the creator profile.')
    return status.status()
  }

  /** Answers what throws the sentence once another creator has signed in. */
  #check(sentence: string): () => void {
    // The scope is taken when the check is made, not when it is called, so make it before any
    // await.
    const scope = this.#core.account.scope()
    return () => {
      if (!scope.current()) throw new Error(sentence)
    }
  }
}
