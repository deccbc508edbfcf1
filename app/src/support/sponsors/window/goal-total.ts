import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createStatusLine,
  createTextField,
  element,
  setText,
} from '../../../base/page-tools/window/index.ts'
import type { SponsorHomeStatus } from '../bridge.ts'
import { LARGEST_GOAL, normalizeSponsorDetails, parseSponsorGoalAmount, sponsorGoalAmount } from '../sponsor-details.ts'
import type { SponsorsBridge } from './results.ts'
import type { ChosenSponsor } from './sponsor-fields.ts'

export interface GoalTotal {
  readonly root: HTMLElement
  draw(status: SponsorHomeStatus | undefined): void
  /** Forgets what was typed and said, which belongs to one sponsor. */
  clear(): void
}

interface GoalTotalOptions {
  bridge: SponsorsBridge
  creator(): string
  chosen: ChosenSponsor
  /** Saves what was edited, so that the total belongs to a sponsor that is there. */
  save(): Promise<boolean>
  changed(status: SponsorHomeStatus): void
}

/** How far a sponsor's goal is, and the buttons that move it. */
export function createGoalTotal({ bridge, creator, chosen, save, changed }: GoalTotalOptions): GoalTotal {
  const total = element('strong', { class: 'sponsorTotal' })
  const amount = createTextField('Amount', { inputMode: 'decimal', maxLength: 14 })
  const line = createStatusLine()
  const goalOf = () => normalizeSponsorDetails(chosen()?.sponsorDetails).goal

  async function move(change: 'add' | 'set' | 'reset'): Promise<void> {
    const sponsor = chosen()
    const goal = goalOf()
    const value = change === 'reset' ? 0 : parseSponsorGoalAmount(goal, amount.read())
    if (!sponsor) return
    if (value === undefined || value > LARGEST_GOAL) {
      line.say('Enter an amount from 0 up to 1,000,000.', 'bad')
      return
    }
    const input = { action: 'goal', sponsorId: sponsor.id, change, amount: value, unit: goal.unit } as const
    try {
      await save()
      const status = await bridge.sponsorControl(creator(), input)
      changed(status)
      amount.write('')
      const now = status.goals[sponsor.id]?.[goal.unit] ?? 0
      line.say(`Goal total is now ${sponsorGoalAmount(goal, now)}.`, 'good')
    } catch (error) {
      line.say(friendlyBridgeError(error, 'The goal total could not be changed.'), 'bad')
    }
  }
  const buttons = [
    createButton('Add', 'secondary', () => void move('add')),
    createButton('Set total', 'secondary', () => void move('set')),
    createButton('Reset', 'quiet', () => void move('reset')),
  ]
  return {
    root: element(
      'div',
      { class: 'sponsorWide' },
      total,
      amount.root,
      element('div', { class: 'actions' }, ...buttons),
      line.root,
    ),
    draw(status) {
      const goal = goalOf()
      const now = status?.goals[chosen()?.id ?? '']?.[goal.unit] ?? 0
      setText(total, `${sponsorGoalAmount(goal, now)} so far`)
    },
    clear() {
      amount.write('')
      line.say('')
    },
  }
}
