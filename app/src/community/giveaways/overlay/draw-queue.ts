import { isSoleSurvivor } from '../giveaway-reveal.ts'
import type { LocalWheelEvent } from '../wheel-event.ts'
import { type GiveawayOutputView, outputTimes } from './giveaway-output-lifecycle.ts'

/** A free entry's winner has nothing to claim and can wait, but not until nobody remembers the entry. */
const FREE_ENTRY_PATIENCE = 300_000

const hasToClaim = ({ publicFreeEntry }: LocalWheelEvent) => !publicFreeEntry

/** The draws that wait for the page's one stage. */
export class DrawQueue {
  #draws: readonly LocalWheelEvent[] = []

  add(draws: readonly LocalWheelEvent[]): void {
    this.#draws = [...this.#draws, ...draws]
  }

  /** Draws up to this one don't show any more. */
  hide(through: number): void {
    this.#draws = this.#draws.filter(({ id }) => id > through)
  }

  clear(): void {
    this.#draws = []
  }

  /** Whether the draw on screen has to make room now. Nobody waits for the end of an elimination while their claim runs. */
  isWaitingFor(shown: LocalWheelEvent, phase: GiveawayOutputView['phase']): boolean {
    if (this.#draws.some(hasToClaim)) return phase !== 'revealing' || isSoleSurvivor(shown.revealStyle)
    return this.#draws.length > 0 && phase === 'ended'
  }

  /** Takes the next draw. Of several whose winner is known already, only the last is shown. */
  next(now = Date.now()): LocalWheelEvent | undefined {
    const isKnown = (draw: LocalWheelEvent) => outputTimes(draw).revealAt <= now
    const claiming = this.#draws.filter(hasToClaim)
    const draw = claiming.find((each) => !isKnown(each)) ?? claiming.at(-1)
    if (draw) {
      this.#draws = this.#draws.filter((each) => !hasToClaim(each) || each.id > draw.id)
      return draw
    }
    const [free, ...later] = this.#draws.filter(({ createdAt }) => now - createdAt < FREE_ENTRY_PATIENCE)
    this.#draws = later
    return free && isKnown(free) ? { ...free, createdAt: now } : free
  }
}
