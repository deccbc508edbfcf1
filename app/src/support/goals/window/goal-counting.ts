import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { showsWidget } from '../../../stream/overlay-projects/present-widgets.ts'
import type { CounterStanding } from '../../support-feed/counter-standing.ts'
import type { CounterTrouble } from '../../support-feed/window/index.ts'
import type { GoalSetDesk, SubscriptionDesk } from './desks.ts'

export interface GoalCountingOptions {
  goals: GoalSetDesk
  subscriptions: SubscriptionDesk
  editing: Pick<Editing, 'layout'>
}

const stopped =
  'Your goals stopped counting, because QIV Tavrin was away for more than a day or Community goal was switched off. New support doesn’t reach them.'
const notCounting = 'Viewers see your goals, but they aren’t counting: new support doesn’t reach them.'

/** The subscription goal and the further ones count apart, and start together. */
export class GoalCounting {
  readonly #options: GoalCountingOptions

  constructor(options: GoalCountingOptions) {
    this.#options = options
  }

  /** Viewers see the subscription goal on the creator's open project. */
  get showsSubscriptions(): boolean {
    const { layout } = this.#options.editing
    return showsWidget(layout, 'goal') && layout.goalMetric === 'subscriptions'
  }

  /** Viewers see further goals there that count by themselves. */
  get showsGoals(): boolean {
    const { editing, goals } = this.#options
    const counted = goals.status?.state.goals.some(({ visible, metric }) => visible && metric !== 'manual')
    return counted === true && showsWidget(editing.layout, 'goal')
  }

  /** Starts every goal that nobody wants to rest. */
  async start(): Promise<void> {
    await Promise.all(this.#resting().map((desk) => desk.change({ action: 'start' })))
  }

  /** What is wrong while a stream runs. */
  trouble(): CounterTrouble | undefined {
    const resting = this.#resting()
    if (resting.length === 0) return undefined
    const byItself = resting.some(({ status }) => status?.standing === 'stopped')
    return {
      sentence: byItself ? stopped : notCounting,
      action: 'Start counting',
      mend: () => this.start(),
    }
  }

  #resting(): (GoalSetDesk | SubscriptionDesk)[] {
    const { goals, subscriptions } = this.#options
    const rests = (standing: CounterStanding | undefined, isShown: boolean) =>
      standing === 'stopped' || (standing === 'paused' && isShown)
    return [
      ...(rests(subscriptions.status?.standing, this.showsSubscriptions) ? [subscriptions] : []),
      ...(rests(goals.status?.standing, this.showsGoals) ? [goals] : []),
    ]
  }
}
