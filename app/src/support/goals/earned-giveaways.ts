import type { GoalSetStatus } from './bridge.ts'
import { giveawaysToGive } from './goal-counting.ts'
import type { TrackedGoal } from './goal-set.ts'

/**
 * The goals whose giveaways the creator has yet to give, as they should hear of them: from the first look of an evening
 * on, and again when there are more.
 */
export class EarnedGiveaways {
  #creator = ''
  readonly #known = new Map<string, number>()
  /** In the order in which they were earned; one that the creator has put aside is missing. */
  readonly #open = new Map<string, TrackedGoal>()

  get open(): readonly TrackedGoal[] {
    return [...this.#open.values()]
  }

  take({ creatorId, state: { goals } }: GoalSetStatus): void {
    if (creatorId !== this.#creator) {
      this.#creator = creatorId
      this.#known.clear()
      this.#open.clear()
    }
    const left = new Map(goals.map((goal) => [goal.id, giveawaysToGive(goal)]))
    for (const id of [...this.#known.keys()]) {
      if (left.get(id)) continue
      this.#known.delete(id)
      this.#open.delete(id)
    }
    for (const goal of goals) {
      const toGive = left.get(goal.id)!
      if (toGive === 0) continue
      if (toGive > (this.#known.get(goal.id) ?? 0) || this.#open.has(goal.id)) this.#open.set(goal.id, goal)
      this.#known.set(goal.id, toGive)
    }
  }

  /** The creator deals with it now. */
  putAside(id: string): void {
    this.#open.delete(id)
  }

  /** Another creator, or none, is signed in. */
  clear(): void {
    this.#open.clear()
  }
}
