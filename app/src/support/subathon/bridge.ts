import { push, request } from '../../base/core/bridge-table.ts'
import type { GoalRepair } from '../support-feed/goal-repair.ts'
import type { SubValues } from '../support-feed/support-value.ts'
import type { SubathonState, TimerAction } from './subathon-timer.ts'
import type { TimerDisplay } from './timer-display.ts'
import type { TimerOutput, TimerSettings } from './timer-settings.ts'

export interface SubathonControl {
  creatorId: string
  action: TimerAction
  /** For "adjust"; below 0 to take time away. */
  minutes?: number
  /** For "quick-add". */
  subs?: number
  platform?: string
  settings?: Partial<Omit<TimerSettings, 'values'>> & { values?: SubValues }
  output?: TimerOutput
}

export interface GoalNews {
  /** Why the subscription goal didn't follow. */
  goalWarning?: string
  goalRepair?: GoalRepair
}

export interface SubathonSnapshot extends GoalNews {
  creatorId: string
  state: SubathonState
  /** For a clock that counts on by itself. */
  display: TimerDisplay
  /** What support would have added since the app paused the timer; Resume leaves it out, and answers it once more. */
  missedMs?: number
  tiktokSource: 'direct'
  moduleEnabled: boolean
  /** The timer's own browser source. */
  widgetUrl: string
  /** The project's "Alerts & Giveaways" page. */
  sharedUrl: string
  /** How counting goes, in a sentence or two. */
  health: string
}

export const subathonBridge = {
  subathonStatus: request<[creatorId: string], SubathonSnapshot>('subathon:status'),
  subathonControl: request<[control: SubathonControl], SubathonSnapshot>('subathon:control'),
  onSubathon: push<SubathonSnapshot>('subathon:changed'),
}
