/*
 * Shows how far the chosen sponsor's goal is and lets the creator add to the total or set it. A
 * press goes through move(), which saves the project, sends the change over the bridge and hands
 * the answering status to changed(); the owner then calls draw() with it. Between draws the code
 * remembers the last goal drawn and the total named in the status line, so that draw() can tell a
 * changed unit from a total that moved elsewhere. Amounts of money are in cents throughout.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  allowUnless,
  createButton,
  createStatusLine,
  createTextField,
  element,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { OverlayStudioCanvasFormat } from '../../../stream/overlay-projects/widget-placement.ts'
import type { SponsorHomeStatus } from '../bridge.ts'
import {
  noGoalAmount,
  normalizeSponsorDetails,
  parseSponsorGoalAmount,
  type SponsorGoal,
  type SponsorGoalUnit,
  sponsorGoalAmount,
} from '../sponsor-details.ts'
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
  /** The one that the creator is editing. */
  format(): OverlayStudioCanvasFormat
  /** Saves what was edited, so that the total belongs to a sponsor that is there. */
  save(): Promise<boolean>
  /** Why viewers see no sponsors now; empty while they do. */
  unseen(): string
  changed(status: SponsorHomeStatus): void
}

/** What one press adds: cents or orders. */
const steps: Readonly<Record<SponsorGoalUnit, readonly number[]>> = { money: [500, 1000, 2500], orders: [1, 5, 10] }

function progressWords(goal: SponsorGoal, now: number | undefined): string {
  if (goal.target === 0) return 'Set a goal amount to show the bar.'
  if (now === undefined) return ''
  // Capped for the words only: 60,000 of 50,000 cents reads 100%, while both amounts are still
  // named in full. A target of 0 has returned above, so nothing is divided by zero.
  const percent = Math.min(100, Math.round((now / goal.target) * 100))
  return `Total so far: ${sponsorGoalAmount(goal, now)} of ${sponsorGoalAmount(goal, goal.target)} (${percent}%)`
}

const needsCreator = 'Connect your creator profile to update the goal total.'
const needsTarget = 'Set a goal amount first.'

/** What a goal that has begun to count something else does with its totals. */
function unitWords(goal: SponsorGoal, before: SponsorGoal, totals: SponsorHomeStatus['goals'][string]): string {
  const counts = goal.unit === 'orders' ? 'orders' : 'money in sales'
  const total = sponsorGoalAmount(goal, totals[goal.unit])
  const former = totals[before.unit]
  // A former total of 0 is left out, since there is nothing to come back to.
  const kept = former
    ? `; your ${sponsorGoalAmount(before, former)} total is kept and comes back if you switch back`
    : ''
  return `Counting ${counts} now. This goal’s ${goal.unit} total is ${total}${kept}. Set a goal amount to show the bar · saving automatically…`
}

/** How far a sponsor's goal is, and the buttons that move it. */
export function createGoalTotal(options: GoalTotalOptions): GoalTotal {
  const { bridge, creator, chosen, format, save, unseen, changed } = options
  const total = element('strong', { class: 'sponsorTotal' })
  const amount = createTextField('Or set the total to', { inputMode: 'decimal', maxLength: 14 })
  const line = createStatusLine()
  const off = element('p', { class: 'help' })
  // The goal as last drawn, with its sponsor's id. A different unit counts as a switch only if the
  // id is the same; otherwise merely choosing another sponsor would announce one.
  let drawn: { id: string | undefined; goal: SponsorGoal } | undefined
  /** The total that the line names. */
  let said: number | undefined
  const goalOf = () => normalizeSponsorDetails(chosen()?.sponsorDetails).goal

  async function move(change: 'add' | 'set', value: number): Promise<void> {
    const sponsor = chosen()
    const goal = goalOf()
    if (!sponsor) return
    // Forgotten before the request, because changed() leads to a draw. With the old total still
    // remembered, that draw would find another one and empty the line in the middle of the update.
    said = undefined
    line.say('Updating the goal total…')
    // The unit is fixed at the press. If the creator switches to orders while the save is under
    // way, 500 cents are still sent as money.
    const input = { action: 'goal', sponsorId: sponsor.id, change, amount: value, unit: goal.unit } as const
    try {
      await save()
      const status = await bridge.sponsorControl(creator(), input)
      changed(status)
      const now = status.goals[sponsor.id]?.[goal.unit] ?? 0
      const seen = unseen() || 'It updates on stream within a second.'
      line.say(`Goal total is now ${sponsorGoalAmount(goal, now)}. ${seen}`, 'good')
      // Set only after changed() has drawn and the line is written. From here on, a draw with the
      // same total keeps the line, and one with another total removes it.
      said = now
    } catch (error) {
      const why = friendlyBridgeError(error, 'Could not update the total.')
      line.say(`${why} The total was not changed. Check it before trying again.`, 'bad')
    }
  }

  async function setTotal(): Promise<void> {
    const value = parseSponsorGoalAmount(goalOf(), amount.read())
    // Only undefined is refused, so a parsed 0 goes through and sets the total back to nothing.
    if (value === undefined) {
      line.say(noGoalAmount(goalOf(), 120), 'bad')
      return
    }
    await move('set', value)
    amount.write('')
  }

  // The buttons are made once and know only their place. The step is looked up at the press, so
  // the same first button adds 500 cents or 1 order, whichever the goal counts by then.
  const additions = [0, 1, 2].map((place) =>
    createButton('', 'secondary', () => void move('add', steps[goalOf().unit][place]!)),
  )
  const set = createButton('Set total', 'secondary', () => void setTotal())
  const root = element(
    'div',
    { class: 'sponsorWide' },
    total,
    off,
    element('div', { class: 'actions' }, ...additions),
    element('div', { class: 'sponsorSetTotal' }, amount.root, set),
    line.root,
  )
  return {
    root,
    draw(status) {
      const goal = goalOf()
      const id = chosen()?.id
      const totals = status?.goals[id ?? ''] ?? { money: 0, orders: 0 }
      // A switch of unit has precedence, as its words also explain why the total looks different.
      // Otherwise a line that names an outdated total is emptied.
      if (drawn && drawn.id === id && drawn.goal.unit !== goal.unit) line.say(unitWords(goal, drawn.goal, totals))
      else if (said !== undefined && said !== totals[goal.unit]) line.say('')
      if (said !== totals[goal.unit]) said = undefined
      drawn = { id, goal }
      show(root, goal.enabled)
      // Without a status the total is unknown and the words stay empty. A status that lacks this
      // sponsor gives 0, which is shown as a real total.
      setText(total, progressWords(goal, status && totals[goal.unit]))
      const canvas = format() === 'portrait' ? 'Portrait' : 'Landscape'
      setText(off, `The goal is off in ${canvas}. Turn it on under “Show the goal in”.`)
      show(off, goal.target > 0 && !goal[`show${canvas}`])
      for (const [place, button] of additions.entries()) {
        const step = steps[goal.unit][place]!
        setText(button, `+${goal.unit === 'orders' ? step : sponsorGoalAmount(goal, step)}`)
      }
      // The first obstacle wins: a missing creator is named before a missing target, and an empty
      // text lets the controls be used.
      const obstacle = (!creator() && needsCreator) || (goal.target === 0 && needsTarget) || ''
      for (const control of [...additions, set, amount.control]) allowUnless(control, obstacle)
    },
    clear() {
      amount.write('')
      line.say('')
    },
  }
}
