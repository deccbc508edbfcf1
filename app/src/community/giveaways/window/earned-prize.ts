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
  #earned: Earned | undefined

  constructor(creator: () => string) {
    this.#creator = creator
  }

  /** `started` is called once its giveaway is open. Answers the prize as forms hold it. */
  offer(wanted: string, started: () => void): string {
    const prize = wanted.trim().slice(0, LONGEST_PRIZE)
    this.#earned = { creatorId: this.#creator(), prize, started }
    return prize
  }

  /** Viewers can enter for this prize. Answers it as forms hold it. */
  opened(prize: string): string {
    const earned = this.#earned
    if (!earned || earned.creatorId !== this.#creator() || !isSame(earned.prize, prize)) return prize
    this.#earned = undefined
    earned.started()
    return earned.prize
  }
}
