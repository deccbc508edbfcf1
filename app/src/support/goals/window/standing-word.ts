import { type StateName, setState } from '../../../base/page-tools/window/index.ts'
import type { CounterStanding } from '../../support-feed/counter-standing.ts'
import type { GoalDesk } from './goal-desk.ts'

const words: Readonly<Record<CounterStanding, [state: StateName, word: string]>> = {
  counting: ['good', 'Counting'],
  delayed: ['waiting', 'Delayed'],
  paused: ['waiting', 'Paused'],
  stopped: ['waiting', 'Stopped'],
  off: ['waiting', 'Switched off'],
}

/** Says in a word how the goals of a page fare. `byHand`: their platforms tell nothing that would move them. */
export function showStanding<Status extends { creatorId: string; standing: CounterStanding }>(
  word: HTMLElement,
  { status, trouble, creator }: Pick<GoalDesk<Status, unknown>, 'status' | 'trouble' | 'creator'>,
  byHand: boolean,
): void {
  if (status?.standing === 'counting' && byHand) setState(word, 'waiting', 'Only by hand')
  else if (status) setState(word, ...words[status.standing])
  else setState(word, 'quiet', creator ? (trouble ? 'Not loaded' : 'Loading…') : 'Not connected')
}
