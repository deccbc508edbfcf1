import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'

export interface VoiceSavingOptions {
  save(voiceId: string, isCurrent: () => boolean): Promise<void>
  /** Says how it goes. */
  say(sentence: string, state?: 'bad'): void
  /** Another voice is wanted now, or none any more. */
  changed(): void
}

/** Saves what the creator picks. Whoever tries out several voices doesn't wait for each: after the first comes the last. */
export class VoiceSaving {
  readonly #parts: VoiceSavingOptions
  #pick: { wanted: string } | undefined

  constructor(parts: VoiceSavingOptions) {
    this.#parts = parts
  }

  /** What was picked last, until it is saved or refused. */
  get wanted(): string | undefined {
    return this.#pick?.wanted
  }

  /** The creator is gone, and their choice with them. */
  forget(): void {
    this.#pick = undefined
  }

  async choose(voiceId: string): Promise<void> {
    const { changed } = this.#parts
    if (this.#pick) {
      this.#pick.wanted = voiceId
      changed()
      return
    }
    const mine = { wanted: voiceId }
    this.#pick = mine
    changed()
    await this.#saveUntilLast(mine)
    if (this.#pick !== mine) return
    this.#pick = undefined
    changed()
  }

  async #saveUntilLast(mine: { wanted: string }): Promise<void> {
    const { save, say } = this.#parts
    const isCurrent = () => this.#pick === mine
    let tried: string | undefined
    while (isCurrent() && tried !== mine.wanted) {
      tried = mine.wanted
      say('Saving your voice…')
      const failure = await save(tried, isCurrent).then(
        () => '',
        (error: unknown) => friendlyBridgeError(error, 'The selected voice could not be prepared.'),
      )
      if (isCurrent()) say(failure, failure ? 'bad' : undefined)
    }
  }
}
