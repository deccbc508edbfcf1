/*
 * Keeps one small JSON file per creator with the style in which winners are revealed. Reading is
 * forgiving and falls back to the wheel, while saving is strict: it refuses a style that isn't
 * valid and a creator who is no longer the account's current one.
 */
import { join } from 'node:path'
import type { AccountSession } from '../../account/main/index.ts'
import type { Core } from '../../core/main/index.ts'
import { record } from '../../core/normalize.ts'
import { type GiveawayRevealStyle, validReveal } from '../giveaway-reveal.ts'

/** How each creator shows their winners. */
export class RevealStyles {
  readonly #core: Core
  readonly #account: Pick<AccountSession, 'creator'>

  constructor(core: Core, account: Pick<AccountSession, 'creator'>) {
    this.#core = core
    this.#account = account
  }

  /** The wheel, unless the creator has chosen something else that can be read. */
  async load(creatorId: string): Promise<GiveawayRevealStyle> {
    if (!creatorId) return 'wheel'
    // A file read as something other than a valid style makes validReveal throw, and the catch
    // below turns that into the wheel.
    const { value } = await this.#core.files.read(this.#file(creatorId))
    try {
      return validReveal(record(value).style)
    } catch {
      return 'wheel'
    }
  }

  async save(creatorId: string, value: unknown): Promise<{ style: GiveawayRevealStyle }> {
    // Runs at once, and is handed to the write as well, because the creator can change while the
    // file is being written.
    const check = () => this.check(creatorId)
    check()
    const style = validReveal(value)
    await this.#core.files.writeCompact(this.#file(creatorId), { style }, check)
    return { style }
  }

  check(creatorId: string): void {
    if (!creatorId || creatorId !== this.#account.creator) {
      throw new Error('Your creator profile changed. Reopen the game queue controls.')
    }
  }

  #file(creatorId: string): string {
    // Encoding keeps slashes and other special characters of an id from changing the path.
    return join(this.#core.profile.userData, `giveaway-reveal-${encodeURIComponent(creatorId)}.json`)
  }
}
