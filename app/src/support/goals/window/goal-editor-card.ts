/*
 * Draws the one form that both adds a goal and edits a chosen one. `choose` decides which of the
 * two it is, and `draw` then fills the form from the desk's present status, as it does whenever
 * the desk changes. Saving may ask for confirmation, sends the goal through the desk, tells the
 * list and goes back to an empty form. At the most goals allowed, a note takes the form's place
 * unless a goal is being edited.
 */
import { counted } from '../../../base/core/counted.ts'
import { type PlatformId, platformChoices, supportedSourcePlatforms } from '../../../base/core/platforms.ts'
import {
  type ConfirmInApp,
  createButton,
  createCard,
  createChecksField,
  createChoiceField,
  createMoneyField,
  createSettingsForm,
  createTextField,
  createToggleField,
  element,
  type SettingsFields,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { type GoalInput, reachedByEdit } from '../goal-form.ts'
import {
  goalMetrics,
  goalResets,
  LARGEST_TARGET,
  LONGEST_NAME,
  LONGEST_PRIZE,
  MOST_GOALS,
  type TrackedGoal,
} from '../goal-set.ts'
import { goalMetricLabels, goalResetLabels } from '../goal-words.ts'
import { missesTikTokSubs, NO_TIKTOK_SUBS } from '../tiktok-subs.ts'
import { type GoalSetDesk, notSaved } from './desks.ts'

/**
 * `id` and `visible` have no field here: the id is added on saving, and visibility is not part of
 * what this form sends.
 */
type GoalForm = Required<Omit<GoalInput, 'id' | 'visible'>>

const newGoal: GoalForm = {
  label: '',
  prize: '',
  metric: 'subs',
  reset: 'stream',
  platforms: [],
  target: 100,
  repeat: false,
  giveaway: false,
}

function formOf({ label, prize, metric, reset, platforms, target, repeat, giveaway = false }: TrackedGoal): GoalForm {
  // Money is kept in cents and typed in dollars: a target of 2550 is shown as 25.5. Other metrics
  // are shown as they are. On saving, the typed number goes out without being turned back here.
  const written = metric === 'support' ? target / 100 : target
  return { label, prize, metric, reset, platforms, target: written, repeat, giveaway }
}

function choicesOf<Value extends string>(values: readonly Value[], labels: Readonly<Record<Value, string>>) {
  return values.map((value) => ({ value: value as string, label: labels[value] }))
}

/** A target that was typed wrong must not earn eight giveaways. */
function reachedQuestion({ repeat, giveaway }: GoalForm, times: number): string {
  // The giveaway matters only together with `repeat`, since its switch is hidden without it but
  // may still be on. With both on and eight times reached, the question names eight giveaways.
  const earned = repeat && giveaway ? ` That earns ${counted(times, 'giveaway')} at once.` : ''
  return `Your count has reached this target${repeat ? ` ${counted(times, 'time')}` : ''} already.${earned}`
}

export interface GoalEditorCard {
  readonly root: HTMLElement
  edit(goal: TrackedGoal): void
}

export interface GoalEditorOptions {
  confirmInApp: ConfirmInApp
  /** Tells how it went, beside the list. */
  say(words: string): void
  used(): readonly PlatformId[]
}

/** Makes a goal, or changes the one that was chosen in the list. */
export function createGoalEditorCard(
  desk: GoalSetDesk,
  { confirmInApp, say, used }: GoalEditorOptions,
): GoalEditorCard {
  // Just the id is kept; the goal is looked up in the status each time, so a count that has moved
  // on meanwhile is taken into account.
  let editing: string | undefined
  /** Every new goal begins with an empty form. */
  let begun = 0

  const platforms = createChecksField('Only from these platforms (none ticked: all of them)')
  platforms.offer(platformChoices(supportedSourcePlatforms))
  const fields: SettingsFields<GoalForm> = {
    label: createTextField('What you collect for', { id: 'goalSetLabel', maxLength: LONGEST_NAME }),
    prize: createTextField('What happens then (optional)', { maxLength: LONGEST_PRIZE }),
    metric: createChoiceField('What counts', choicesOf(goalMetrics, goalMetricLabels)),
    target: createMoneyField('Target', {
      least: 0.01,
      most: LARGEST_TARGET,
      fault: 'Enter a target of at least 1, or $0.01 for money.',
    }),
    reset: createChoiceField('Starts again', choicesOf(goalResets, goalResetLabels)),
    platforms,
    repeat: createToggleField('Again and again', {
      help: 'Begins anew at its target, and counts how often you got there.',
    }),
    giveaway: createToggleField('Each time earns a giveaway', { help: 'You are told when there is one to give.' }),
  }

  const noSubs = element('p', { class: 'help', text: `${NO_TIKTOK_SUBS} Add them with +1.` })
  const cancel = createButton('Cancel', 'quiet', () => choose(undefined))
  const form = createSettingsForm<GoalForm>({
    fields,
    button: { label: 'Save goal', id: 'goalSetSave', kind: 'primary' },
    actions: [cancel],
    texts: {
      unpaired: 'Connect this computer to a creator to set goals.',
      loading: 'Loading your goals…',
      saved: '',
      notSaved,
      unsaved: '',
    },
    async save(settings) {
      const edited = desk.status?.state.goals.find(({ id }) => id === editing)
      // A new goal has counted nothing yet, so only an edit can find its target already reached.
      const times = edited ? reachedByEdit(settings, edited) : 0
      if (times > 0 && !(await confirmInApp(reachedQuestion(settings, times), 'Save this goal?'))) {
        // Declining has to throw: returning would pass for a finished save. Neither the change nor
        // the return to an empty form is reached.
        throw new Error(notSaved)
      }
      // With an id the control changes that goal, without one it makes a new goal.
      await desk.change({ action: 'save-goal', goal: editing ? { ...settings, id: editing } : settings })
      say(`${settings.label.trim()} saved.`)
      // Comes after the change has gone through, so a failed save leaves the creator at the goal
      // being edited.
      choose(undefined)
    },
    // Follows the values in the form: the hint shows when TikTok subs would be missed, the
    // giveaway switch needs `repeat`, and the target's label tells dollars from plain counts.
    adapt({ metric, repeat, platforms: from }) {
      show(noSubs, missesTikTokSubs({ metric, platforms: from }, used()))
      show(fields.giveaway.root, repeat)
      setText(fields.target.root.querySelector('label')!, metric === 'support' ? 'Target in US dollars' : 'Target')
    },
  })

  const full = element('p', {
    class: 'help',
    text: `You have ${MOST_GOALS} goals. Remove one to add another, or edit one.`,
  })
  const body = element(
    'div',
    { class: 'goalSetEditor' },
    element('div', { class: 'fieldRow' }, fields.label.root, fields.prize.root),
    element('div', { class: 'fieldRow' }, fields.metric.root, fields.target.root, fields.reset.root),
    platforms.root,
    noSubs,
    element('div', { class: 'goalSwitches' }, fields.repeat.root, fields.giveaway.root),
    form.foot,
  )
  const root = createCard({ title: 'Add a goal', findBy: 'new goal' }, full, body)
  const heading = root.querySelector('h3')!

  function choose(goal: TrackedGoal | undefined): void {
    editing = goal?.id
    // Without this, a second new goal would have the same subject as the first. So `undefined 3`
    // becomes `undefined 4`, and the form takes it for another one.
    begun += 1
    draw()
  }

  function draw(): void {
    const { status, creator } = desk
    const goals = status?.state.goals ?? []
    const goal = goals.find(({ id }) => id === editing)
    // Ends the edit of a goal that has been removed. While nothing is loaded the id is kept,
    // because a missing status doesn't show that the goal is gone.
    if (status && !goal) editing = undefined
    setText(heading, goal ? `Edit ${goal.label}` : 'Add a goal')
    // The limit stops new goals alone; one of the existing goals can still be edited.
    const isFull = !goal && goals.length >= MOST_GOALS
    show(full, isFull)
    show(body, !isFull)
    show(cancel, goal !== undefined)
    // Without a status the settings are `undefined` too, so an empty new goal isn't offered before
    // the goals have loaded.
    form.update({ creator, subject: `${editing} ${begun}`, settings: status && (goal ? formOf(goal) : newGoal) })
  }
  desk.draws(draw)

  return {
    root,
    edit(goal) {
      // Must come first: at the limit the form is hidden until a goal is chosen, and a hidden
      // field can't take the focus.
      choose(goal)
      root.scrollIntoView({ block: 'nearest' })
      fields.label.control.focus()
    },
  }
}
