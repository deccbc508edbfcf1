import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { StateName, StatusLine } from '../../../base/page-tools/window/index.ts'
import {
  createGoalRepair,
  type GoalRepair,
  type GoalRepairOffer,
  type GoalRepairView,
  subsWords,
} from '../../support-feed/goal-repair.ts'
import type { SubathonControl, SubathonSnapshot, subathonBridge } from '../bridge.ts'
import { timerText } from '../subathon-timer.ts'
import { TimerClock } from '../timer-display.ts'
import type { TimerSettings } from '../timer-settings.ts'

export type SubathonBridge = BridgeOf<typeof subathonBridge>
/** Adds subs to the subscription goal alone, once for each operation. */
export type AddToGoal = (repair: GoalRepair) => Promise<unknown>
/** What can change the subscription goal as well. */
export type GoalDeed = 'quick-add' | 'settings'
export type TimerDeed = Omit<SubathonControl, 'creatorId'>

const done: Readonly<Record<SubathonControl['action'], string>> = {
  output: 'Broadcast output saved. Timer and triggers are unchanged.',
  start: 'New subathon started. Only new supporter events can add time.',
  reset: 'Timer reset. Other widgets are unchanged.',
  settings: 'Timer settings saved.',
  pause: 'Countdown paused. Supporter time can still add.',
  resume: 'Timer resumed.',
  adjust: 'Time adjustment applied.',
  'quick-add': '',
}

/** Names the support that a timer has missed which the app had paused; empty without any. */
export function missedSentence({ missedMs = 0 }: { missedMs?: number } = {}): string {
  return missedMs > 0 ? `Support since the pause would have added ${timerText(missedMs)}.` : ''
}

function sentenceFor({ action, subs = 0 }: TimerDeed, missed: string): string {
  if (action === 'resume' && missed) return `${done.resume} ${missed} Add it below if it should count.`
  if (action !== 'quick-add') return done[action]
  return `Added ${subsWords(subs)} to the timer and any counting goal.`
}

/** The creator's timer as the window knows it, and the one road on which it is changed. */
export class TimerDesk {
  readonly clock = new TimerClock()
  /** Nothing until it has loaded for the creator in force. */
  snapshot: SubathonSnapshot | undefined
  busy = false
  /** The settings that the creator has changed and not saved: a start takes them along. Throws what is wrong with them. */
  unsaved: () => TimerSettings | undefined = () => undefined
  /** What became of the subscription goal, and whether its subs can be added now. */
  goalNews: GoalRepairView = { message: '', canRepair: false, busy: false }
  /** Which deed that was. */
  goalDeed: GoalDeed | undefined
  readonly #repair: GoalRepairOffer
  readonly #bridge: SubathonBridge
  readonly #creator: () => string
  readonly #listeners: (() => void)[] = []
  readonly #lines: StatusLine[] = []
  /** Rises with every action and every change of the creator: whatever was asked before is dropped. */
  #revision = 0

  constructor(bridge: SubathonBridge, creator: () => string, addToGoal: AddToGoal) {
    this.#bridge = bridge
    this.#creator = creator
    this.#repair = createGoalRepair({
      current: () => ({ creatorId: creator(), paired: this.paired }),
      submit: addToGoal,
      render: (view) => {
        this.goalNews = view
        this.#draw()
      },
    })
    bridge.onSubathon((snapshot) => {
      if (!this.busy && snapshot.creatorId === this.#creator()) this.#hear(snapshot)
    })
  }

  get paired(): boolean {
    return this.#creator() !== ''
  }

  onChange(listener: () => void): void {
    this.#listeners.push(listener)
  }

  /** Every page says how the last action went. */
  addLine(line: StatusLine): StatusLine {
    this.#lines.push(line)
    return line
  }

  say(sentence: string, state: StateName = 'quiet'): void {
    for (const line of this.#lines) line.say(sentence, state)
  }

  creatorChanged(): void {
    this.#revision += 1
    this.busy = false
    this.snapshot = undefined
    this.say('')
    this.#repair.identityChanged()
    void this.refresh()
  }

  addToGoal(): void {
    void this.#repair.click()
  }

  async refresh(): Promise<void> {
    const creator = this.#creator()
    const asked = this.#revision
    if (this.busy || !creator) return
    try {
      const snapshot = await this.#bridge.subathonStatus(creator)
      if (asked === this.#revision) this.#hear(snapshot)
    } catch (error) {
      if (asked !== this.#revision) return
      this.say(friendlyBridgeError(error, 'Could not load the timer. Use Refresh timer to try again.'), 'bad')
    }
  }

  /** Does it, and says how it went. */
  async act(deed: TimerDeed): Promise<void> {
    if (this.busy || !this.paired) return
    try {
      await this.press(deed)
    } catch (error) {
      this.say(friendlyBridgeError(error, 'Could not update the timer. Refresh and try again.'), 'bad')
    }
  }

  /**
   * The same for whoever tells of a failure in a place of their own. A start begins with what the settings show. Answers
   * how the timer stands then; nothing when another creator has taken over meanwhile.
   */
  async press(deed: TimerDeed): Promise<SubathonSnapshot | undefined> {
    const changed = deed.action === 'start' ? this.unsaved() : undefined
    if (changed && !(await this.control({ action: 'settings', settings: changed }))) return undefined
    if (!(await this.control(deed))) return undefined
    // What became of the goal begins with what became of the timer.
    const isSaid = deed.action === 'quick-add' && this.goalNews.message !== ''
    this.say(isSaid ? '' : sentenceFor(deed, missedSentence(this.snapshot)), 'good')
    return this.snapshot
  }

  /** Answers false, and changes nothing that is shown, when another creator has taken over meanwhile. */
  async control(deed: TimerDeed): Promise<boolean> {
    const creatorId = this.#creator()
    this.#revision += 1
    const asked = this.#revision
    this.busy = true
    this.say('Updating timer…')
    if (!this.#repair.pending) this.#repair.offer()
    this.#draw()
    try {
      const snapshot = await this.#bridge.subathonControl({ creatorId, ...deed })
      if (asked !== this.#revision) return false
      this.busy = false
      this.#take(snapshot)
      if (deed.action === 'quick-add' || deed.action === 'settings') {
        this.goalDeed = deed.action
        this.#repair.offer(snapshot.goalWarning, snapshot.goalRepair)
      }
      return true
    } catch (error) {
      if (asked !== this.#revision) return false
      this.busy = false
      this.say('')
      this.#draw()
      throw error
    }
  }

  /** The timer may have changed by itself. Then it says nothing any more how the last action went. */
  #hear(snapshot: SubathonSnapshot): void {
    const standing = ({ state, moduleEnabled }: SubathonSnapshot) =>
      [state.mode, state.recoveryRequired, moduleEnabled].join(' ')
    if (this.snapshot && standing(this.snapshot) !== standing(snapshot)) this.say('')
    this.#take(snapshot)
  }

  #take(snapshot: SubathonSnapshot): void {
    this.snapshot = snapshot
    this.clock.take(snapshot.display)
    this.#draw()
  }

  #draw(): void {
    for (const listener of this.#listeners) listener()
  }
}
