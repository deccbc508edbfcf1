import type { OnStream } from '../../../stream/overlay-widgets/window/index.ts'
import type { CounterStanding } from '../../support-feed/counter-standing.ts'
import type { CounterTrouble } from '../../support-feed/window/index.ts'
import type { GoalSetDesk, SubscriptionDesk } from './desks.ts'
import { countsSubscriptions } from './subscription-panel.ts'

export interface GoalCountingOptions {
  goals: GoalSetDesk
  subscriptions: SubscriptionDesk
  onStream: Pick<OnStream, 'look'>
}

const stopped =
  'Your goals stopped counting, because QIV Tavrin was away for more than a day or Community goal was switched off. New support doesn’t reach them.'
const notCounting = 'Viewers see your goals, but they aren’t counting: new support doesn’t reach them.'

type Desk = GoalSetDesk | SubscriptionDesk

const startAll = (desks: readonly Desk[]) => Promise.all(desks.map((desk) => desk.change({ action: 'start' })))

/** The subscription goal and the further ones count apart, and go on together once the app has stopped them. */
export class GoalCounting {
  readonly #options: GoalCountingOptions

  constructor(options: GoalCountingOptions) {
    this.#options = options
  }

  /** Starts what the app itself had stopped. What the creator paused goes on resting. */
  async goOn(): Promise<void> {
    await startAll(this.#thatAre('stopped'))
  }

  /** What is wrong while a stream runs. */
  trouble(): CounterTrouble | undefined {
    const byItself = this.#thatAre('stopped')
    const resting = byItself.length > 0 ? byItself : this.#thatAre('paused').filter((desk) => this.#isSeen(desk))
    if (resting.length === 0) return undefined
    return {
      sentence: byItself.length > 0 ? stopped : notCounting,
      action: 'Start counting',
      mend: () => startAll(resting),
    }
  }

  #thatAre(standing: CounterStanding): Desk[] {
    const { goals, subscriptions } = this.#options
    return [subscriptions, goals].filter(({ status }) => status?.standing === standing)
  }

  /** Whether viewers see a goal that this desk counts. */
  #isSeen(desk: Desk): boolean {
    const { onStream, goals } = this.#options
    if (desk !== goals) return onStream.look('goal', countsSubscriptions.has) === 'seen'
    const counts = goals.status?.state.goals.some(({ visible, metric }) => visible && metric !== 'manual') === true
    return counts && onStream.look('goal') === 'seen'
  }
}
