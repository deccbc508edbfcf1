/*
 * Describes the goal and ticker widgets for the studio and builds the goal's inspector. The
 * inspector joins two sources: the layout being edited, which holds the metric, label and numbers,
 * and the subscription desk, which knows how the counter stands. Choosing subscriptions swaps the
 * fields for manual entry for a button to the subscription page, and a hint with its own button
 * appears while support doesn't move the goal. The ticker has no fields here, just a link to its
 * page.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createChoiceField,
  createMoneyField,
  createStatusLine,
  createTextField,
  element,
  onceAtATime,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { createLayoutForm } from '../../../stream/overlay-projects/window/index.ts'
import { linkInspector, type StudioWidget, type WidgetInspector } from '../../../stream/overlay-widgets/window/index.ts'
import { countSupport, goalStandstill } from './count-support.ts'
import { notSaved, type SubscriptionDesk } from './desks.ts'
import { showSubscriptions } from './subscription-panel.ts'

const MOST = 1_000_000_000

interface GoalFields {
  goalMetric: 'manual' | 'subscriptions'
  goalLabel: string
  goalCurrent: number
  goalTarget: number
}

type Open = (route: string) => void

/** Says that support doesn't move the goal, as long as it doesn't, and lets it. */
function createCounting(editing: Editing, desk: SubscriptionDesk) {
  const words = element('p', { class: 'help' })
  const outcome = createStatusLine('goalCountingStatus')
  // Made without a label, because `update` sets it from the standstill's action. `onceAtATime` is
  // given the button along with `start`, which covers the whole wait for `countSupport`.
  const count = createButton('', 'secondary', () => void onceAtATime(count, start))
  const root = element('div', { class: 'inspectorFields' }, words, element('div', { class: 'actions' }, count))

  async function start(): Promise<void> {
    // Clears the last outcome first, so that an old failure isn't read as the result of this
    // attempt.
    outcome.say('')
    try {
      await countSupport(editing, desk)
      outcome.say('Counting new subscriptions.', 'good')
    } catch (error) {
      outcome.say(friendlyBridgeError(error, notSaved), 'bad')
    }
  }

  function update(): void {
    // What a running broadcast keeps is said above the whole editor.
    const standstill = goalStandstill({ layout: editing.layout, held: () => '' }, desk.status)
    // With no standstill there is neither a sentence nor an action to show, so the hint is hidden
    // and the rest is skipped.
    show(root, standstill !== undefined)
    if (!standstill) return
    setText(words, standstill.sentence)
    setText(count, standstill.action ?? '')
    // Starting involves both the layout and the counter, so the button waits until the editor and
    // the desk are ready.
    setFlag(count, 'disabled', !editing.ready || !desk.ready)
  }
  // The hint depends on the desk and on the layout. The desk's draws cover the first; for the
  // second the inspector calls the returned `update`.
  desk.draws(update)
  // The outcome stands beside the hint, not inside it, so “Counting new subscriptions.” can still
  // be read after the hint has gone.
  return { root: element('div', {}, root, outcome.root), update }
}

function createGoalInspector(editing: Editing, desk: SubscriptionDesk, open: Open): WidgetInspector {
  const fields = {
    goalMetric: createChoiceField('What it counts', [
      { value: 'manual', label: 'What I enter here' },
      { value: 'subscriptions', label: 'Subscriptions, by itself' },
    ]),
    goalLabel: createTextField('What it is for', { maxLength: 120 }),
    goalCurrent: createMoneyField('Reached', { least: 0, most: MOST }),
    goalTarget: createMoneyField('Goal', { least: 1, most: MOST }),
  }
  const drawFields = createLayoutForm<GoalFields>(editing, {
    fields,
    // A layout that names no metric is shown as one with numbers entered by hand.
    read: ({ goalMetric = 'manual', goalLabel, goalCurrent, goalTarget }) => ({
      goalMetric,
      goalLabel,
      goalCurrent,
      goalTarget,
    }),
    // Turning to subscriptions writes what `showSubscriptions` returns, the metric and the widened
    // goal widget together, in place of the plain edits. Where the metric is `subscriptions`
    // already, edits pass as they are, so a width chosen later isn't replaced.
    write: (edits, { goalMetric }) =>
      edits.goalMetric === 'subscriptions' && goalMetric !== 'subscriptions'
        ? showSubscriptions(editing.layout)
        : edits,
    // Only an edit that touches the metric gets this message; for others the result is undefined.
    changed: ({ goalMetric }) => (goalMetric ? 'Goal type updated · saving…' : undefined),
  })
  const numbers = element('div', { class: 'fieldRow narrow' }, fields.goalCurrent.root, fields.goalTarget.root)
  const byHand = element('div', { class: 'inspectorFields' }, fields.goalLabel.root, numbers)
  const subscriptions = createButton('Set up the subscription goal', 'secondary', () => open('goals-subscriptions'))
  const counting = createCounting(editing, desk)
  const more = createButton('More goals', 'secondary', () => open('goals'))
  return {
    root: element(
      'div',
      {},
      fields.goalMetric.root,
      counting.root,
      byHand,
      element('div', { class: 'actions' }, subscriptions, more),
    ),
    update() {
      drawFields()
      counting.update()
      // Exactly one of the two is visible: the title and numbers for manual entry, or the way to
      // the subscription goal.
      const counted = editing.layout.goalMetric === 'subscriptions'
      show(byHand, !counted)
      show(subscriptions, counted)
    },
  }
}

/** The goal's and the ticker's places on the stream. What they show is set up on the goals' own pages. */
export function goalStudioWidgets(desk: SubscriptionDesk, open: Open): { goal: StudioWidget; ticker: StudioWidget } {
  return {
    goal: {
      label: 'Community goal',
      help: 'What you collect together.',
      modules: ['goal'],
      inspector: (editing) => createGoalInspector(editing, desk, open),
    },
    ticker: {
      label: 'Bottom ticker',
      help: 'Your goals and news, running along the picture.',
      modules: ['goal'],
      inspector: linkInspector('Choose what it shows', () => open('goals-ticker')),
    },
  }
}
