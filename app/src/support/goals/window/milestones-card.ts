/*
 * Builds the card on which the milestones and the way they are displayed are edited, with a
 * caption of those already completed. The list field keeps a row for each milestone, and its value
 * goes with the two choices through the shared subscription form. That form reads the goal's
 * `milestoneMode`, `milestoneDisplay` and `milestones` and saves them together as one `milestones`
 * action with a revision. The caption is drawn from the desk directly, outside the form.
 */
import {
  createCard,
  createChoiceField,
  createListField,
  createNumberField,
  createTextField,
  element,
  type SettingsField,
  type SettingsFields,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { LARGEST_TARGET, LONGEST_LABEL, MOST_MILESTONES, type SubscriptionMilestone } from '../milestone-record.ts'
import type { MilestoneSettings } from '../subscription-milestones.ts'
import type { SubscriptionDesk } from './desks.ts'
import { milestonesNotSaved } from './reached-milestone.ts'
import { createSubscriptionForm } from './subscription-form.ts'

/** Keeps a milestone's identity with its row. */
function createIdentity(): SettingsField<string> {
  // The id is a field like the others so that the list reads and writes it along with label and
  // target; its element is hidden, as there is nothing to type.
  const root = element('span', { hidden: true })
  let id = ''
  return {
    root,
    control: root,
    read: () => id,
    write(next) {
      id = next
    },
    enable() {},
  }
}

/** What the subscription goal leads to, one after the other. */
export function createMilestonesCard(desk: SubscriptionDesk): HTMLElement {
  const milestones: SettingsField<readonly SubscriptionMilestone[]> = createListField<SubscriptionMilestone>(
    'Milestones',
    {
      fields: () => ({
        id: createIdentity(),
        label: createTextField('Milestone', { maxLength: LONGEST_LABEL }),
        target: createNumberField('Cumulative target', { least: 1, most: LARGEST_TARGET }),
      }),
      // Suggests a target 50 above the highest one in the list: rows of 100 and 250 give 300, an
      // empty list gives 50. A target that isn't a number counts as 0, since a single NaN would
      // turn the whole maximum into NaN.
      fresh: () => ({
        id: crypto.randomUUID(),
        label: '',
        target: Math.max(0, ...milestones.read().map(({ target }) => target || 0)) + 50,
      }),
      most: MOST_MILESTONES,
      add: 'Add a milestone',
      remove: 'Remove this milestone',
      // The one that viewers are collecting for stays.
      keeps: ({ id }) => id === desk.status?.state.milestones[0]?.id,
    },
  )
  const fields: SettingsFields<MilestoneSettings> = {
    mode: createChoiceField('The goal has', [
      { value: 'single', label: 'One target' },
      { value: 'queue', label: 'Milestones, one after the other' },
    ]),
    display: createChoiceField('What comes next', [
      { value: 'static', label: 'Stands still' },
      { value: 'scroll', label: 'Scrolls when it is long' },
    ]),
    milestones: milestones as SettingsField<SubscriptionMilestone[]>,
  }
  const form = createSubscriptionForm<MilestoneSettings>(desk, {
    fields,
    button: 'Save milestones',
    texts: { saved: 'Milestones saved.', notSaved: milestonesNotSaved },
    read: ({ milestoneMode, milestoneDisplay, milestones: saved }) => ({
      mode: milestoneMode,
      display: milestoneDisplay,
      milestones: saved,
    }),
    save: (settings, expectedRevision) => ({ action: 'milestones', ...settings, expectedRevision }),
    // The display choice and the list matter only to a queue, so both are hidden while the goal
    // has one target.
    adapt: ({ mode }) => {
      for (const { root } of [fields.display, fields.milestones]) show(root, mode === 'queue')
      // Rows are built with the plain label “Milestone”; here it is reworded by position, the
      // first row being the active one.
      const labels = fields.milestones.root.querySelectorAll('li .field:first-of-type label')
      for (const [index, label] of labels.entries()) {
        setText(label, index === 0 ? 'Active milestone' : 'Upcoming milestone')
      }
    },
  })

  const history = element('p', { class: 'caption' })

  desk.draws(() => {
    // Without a status the list counts as empty, which also hides the caption. An entry reads like
    // “New microphone · completed at 103”.
    const completed = desk.status?.state.completedMilestones ?? []
    setText(history, completed.map((one) => `${one.label} · completed at ${one.totalAtCompletion}`).join(' / '))
    show(history, completed.length > 0)
  })

  return createCard(
    { title: 'Milestones', help: 'Every target counts from the first sub, so each is higher than the one before.' },
    element('div', { class: 'fieldRow' }, fields.mode.root, fields.display.root),
    fields.milestones.root,
    form.foot,
    history,
  )
}
