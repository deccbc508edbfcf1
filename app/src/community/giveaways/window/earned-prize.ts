import { plainWords } from '../../../base/core/plain-words.ts'
import { LONGEST_PRIZE } from '../giveaway-answers.ts'

interface Earned {
  creatorId: string
  prize: string
  started(): void
}

/** Voice writes a prize as it hears it. */
function isSame(one: string, other: string): boolean {
  const plain = plainWords(one)
  return one === other || (plain !== '' && plain === plainWords(other))
}

/** A prize that a goal has earned, until viewers can enter for it. It doesn't matter where its giveaway is opened. */
export class EarnedPrize {
  readonly #creator: () => string
  #offered: Earned | undefined
  /** Its entries are being opened, whatever has been offered since. */
  #asked: Earned | undefined

  constructor(creator: () => string) {
    this.#creator = creator
  }

  /** `started` is called once its giveaway is open. Answers the prize as forms hold it. */
  offer(wanted: string, started: () => void): string {
    const prize = wanted.trim().slice(0, LONGEST_PRIZE)
    this.#offered = { creatorId: this.#creator(), prize, started }
    return prize
  }

  /** Opens entries for a prize. */
  async open(prize: string, start: () => Promise<unknown>): Promise<void> {
    const asked = this.#isMeant(this.#offered, prize) ? this.#offered : undefined
    this.#asked = asked
    try {
      await start()
    } catch (error) {
      if (this.#asked === asked) this.#asked = undefined
      throw error
    }
  }

  /** Viewers can enter for this prize. Answers it as forms hold it; nothing when they hold the next one by now. */
  opened(prize: string): string | undefined {
    const earned = [this.#asked, this.#offered].find((one) => this.#isMeant(one, prize))
    this.#asked = undefined
    if (!earned) return prize
    const isNewer = this.#offered !== earned
    if (!isNewer) this.#offered = undefined
    earned.started()
    return isNewer ? undefined : earned.prize
  }

  #isMeant(earned: Earned | undefined, prize: string): earned is Earned {
    return earned !== undefined && earned.creatorId === this.#creator() && isSame(earned.prize, prize)
  }
}
