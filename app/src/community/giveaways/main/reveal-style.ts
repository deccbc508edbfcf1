/*
 * Keeps one reveal style per creator in a file of its own. Loading falls back to the wheel, while
 * saving first makes sure that the creator is the one of the current account and that the value is
 * a valid style.
 */
import { type Core, CreatorRecord } from '../../../base/core/main/index.ts'
import { listed, record } from '../../../base/core/normalize.ts'
import { type GiveawayRevealStyle, giveawayRevealStyles, validReveal } from '../giveaway-reveal.ts'

const creatorChanged = 'Your creator profile changed. Reopen the game queue controls.'

/** How each creator shows their winners. */
export class RevealStyles {
  readonly #account: Core['account']
  readonly #saved: CreatorRecord<{ style: GiveawayRevealStyle }>

  constructor(core: Core) {
    this.#account = core.account
    this.#saved = new CreatorRecord(core, {
      // Encoding keeps the id within one file name: "a/b" gives "giveaway-reveal-a%2Fb.json".
      file: (creatorId) => `giveaway-reveal-${encodeURIComponent(creatorId)}.json`,
      normalize: (stored) => ({ style: listed(record(stored).style, giveawayRevealStyles, 'wheel') }),
      unreadable: 'Your saved reveal can’t be read now, so nothing was changed. Try again in a moment.',
      creatorChanged,
      compact: true,
    })
  }

  /** The wheel, unless the creator has chosen something else that can be read. */
  async load(creatorId: string): Promise<GiveawayRevealStyle> {
    return creatorId ? (await this.#saved.load(creatorId)).style : 'wheel'
  }

  /**
   * The change is not told whose record it is for, so the check before it must refuse any creator
   * but the current one.
   */
  async save(creatorId: string, value: unknown): Promise<{ style: GiveawayRevealStyle }> {
    this.check(creatorId)
    const style = validReveal(value)
    return this.#saved.change(() => ({ style }))
  }

  /**
   * An empty id is refused even when the account has none either.
   */
  check(creatorId: string): void {
    if (!creatorId || creatorId !== this.#account.creatorId) throw new Error(creatorChanged)
  }
}
