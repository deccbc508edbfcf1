/*
 * Builds one list entry for a goal: its name, progress bar, rules and buttons. The elements are
 * made once, and `draw` then refreshes them with each newer state of the same goal, while the
 * buttons act on the goal drawn last. Changes go out through `press`, and the row alters no count
 * itself; it waits for the next `draw` to show the result.
 */
import { platformNames } from '../../../base/core/platforms.ts'
import { type ConfirmInApp, createButton, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { GoalSetControl } from '../bridge.ts'
import { giveawaysToGive } from '../goal-counting.ts'
import type { TrackedGoal } from '../goal-set.ts'
import { goalLineBehindName, goalResetLabels } from '../goal-words.ts'

export interface GoalRowOptions {
  /** Changes the goals, and says these words once that is done. */
  press(control: GoalSetControl, words?: string): void
  edit(goal: TrackedGoal): void
  give(goal: TrackedGoal): void
  giveLabel(goal: TrackedGoal): string
  confirmInApp: ConfirmInApp
}

export interface GoalRow {
  readonly root: HTMLElement
  /**
   * Must run once before the row is used, since creation fills in only the name; the list calls it
   * for each goal on every draw.
   */
  draw(goal: TrackedGoal): void
}

/** One goal of the list, and what is pressed while it counts. */
export function createGoalRow({ id, label }: TrackedGoal, options: GoalRowOptions): GoalRow {
  const { press, edit, give, giveLabel, confirmInApp } = options
  // The goal as last drawn, so that Edit and the giveaway button pass on current numbers instead
  // of those from creation. The id and label can stay fixed, because the list keys its rows by
  // both and a renamed goal gets a new row.
  let shown: TrackedGoal
  // A name in a script that runs leftwards must not turn the numbers behind it.
  const words = element('span')
  const rules = element('span', { class: 'caption' })
  const fill = element('div', { class: 'goalProgressFill' })

  // The label goes into the accessible name because each row repeats the same button texts.
  const button = (name: string, run: () => unknown) =>
    createButton(name, 'quiet', () => void run(), { 'aria-label': `${name}: ${label}` })
  async function reset(): Promise<void> {
    // A declined question ends here, before anything is sent or said.
    if (!(await confirmInApp(`Set ${label} back to 0?`, 'Reset this count?'))) return
    press({ action: 'reset-goal', id }, `${label} starts again from 0.`)
  }
  async function remove(): Promise<void> {
    if (!(await confirmInApp(`Remove ${label}? Its count is deleted.`, 'Remove this goal?'))) return
    press({ action: 'delete-goal', id }, `${label} removed.`)
  }
  const gives = createButton('', 'primary', () => give(shown))
  const adds = button('+1', () => press({ action: 'add', id, amount: 1 }))
  const others = [button('Edit', () => edit(shown)), button('Reset count', reset), button('Remove', remove)]

  return {
    root: element(
      'li',
      { class: 'row goalSetRow' },
      element(
        'div',
        { class: 'goalSetWords' },
        element('strong', {}, element('bdi', { text: label }), words),
        element('div', { class: 'goalProgress' }, fill),
        rules,
      ),
      element('div', { class: 'rowActions' }, gives, adds, ...others),
    ),
    draw(goal) {
      shown = goal
      const { metric, platforms, reset: again, current, target } = goal
      const from = platforms.map((platform) => platformNames[platform]).join(', ')
      setText(words, goalLineBehindName(goal))
      setText(rules, [`Starts again: ${goalResetLabels[again].toLowerCase()}`, from].filter(Boolean).join(' · '))
      // Scales the bar between empty and full: 25 of 100 gives 0.25, while 130 of 100 is capped at
      // 1 so the fill can't outgrow its track.
      fill.style.transform = `scaleX(${Math.min(1, current / target)})`
      setText(gives, giveLabel(goal))
      gives.setAttribute('aria-label', `${giveLabel(goal)}: ${label}`)
      // Hidden again once no earned giveaway is left to give, though its text is set on each draw
      // regardless.
      show(gives, giveawaysToGive(goal) > 0)
      // Only goals that count by hand or count subs can be raised by one here; for other metrics
      // the button stays hidden.
      show(adds, metric === 'manual' || metric === 'subs')
    },
  }
}
