import {
  createButton,
  createCard,
  createChoiceField,
  createListField,
  createNumberField,
  createStatusLine,
  createTextField,
  element,
  type SettingsField,
  type SettingsFields,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { LARGEST_TARGET, LONGEST_LABEL, MOST_MILESTONES, type SubscriptionMilestone } from '../milestone-record.ts'
import type { MilestoneSettings } from '../subscription-milestones.ts'
import type { SubscriptionDesk } from './desks.ts'
import { createSubscriptionForm } from './subscription-form.ts'

const notSaved = 'Could not save. Your recorded total and milestones are kept.'
const question = 'Mark this milestone fulfilled and show the next one? Your recorded total is kept. No winner is drawn.'

/** Keeps a milestone's identity with its row. */
function createIdentity(): SettingsField<string> {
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
export function createMilestonesCard({ frame }: Pick<Shell, 'frame'>, desk: SubscriptionDesk): HTMLElement {
  const milestones: SettingsField<readonly SubscriptionMilestone[]> = createListField<SubscriptionMilestone>(
    'Milestones',
    {
      fields: () => ({
        id: createIdentity(),
        label: createTextField('Milestone', { maxLength: LONGEST_LABEL }),
        target: createNumberField('Cumulative target', { least: 1, most: LARGEST_TARGET }),
      }),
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
    texts: { saved: 'Milestones saved.', notSaved },
    read: ({ milestoneMode, milestoneDisplay, milestones: saved }) => ({
      mode: milestoneMode,
      display: milestoneDisplay,
      milestones: saved,
    }),
    save: (settings, expectedRevision) => ({ action: 'milestones', ...settings, expectedRevision }),
    adapt: ({ mode }) => {
      for (const { root } of [fields.display, fields.milestones]) show(root, mode === 'queue')
      const labels = fields.milestones.root.querySelectorAll('li .field:first-of-type label')
      for (const [index, label] of labels.entries()) {
        setText(label, index === 0 ? 'Active milestone' : 'Upcoming milestone')
      }
    },
  })

  const line = createStatusLine()
  const complete = createButton('Mark fulfilled', 'primary', async () => {
    const { milestones: queue, revision } = desk.status!.state
    if (!(await frame.confirmInApp(question, 'Show the next milestone?'))) return
    const asked = { action: 'complete', id: queue[0]?.id ?? '', expectedRevision: revision } as const
    void desk.press(asked, line, 'The next milestone is on its way.', notSaved)
  })
  const reached = element('strong', { dir: 'auto' })
  const ready = element('div', { class: 'goalReady' }, reached, complete)
  const history = element('p', { class: 'caption' })

  desk.draws(() => {
    const { state } = desk.status ?? {}
    const [active] = state?.milestones ?? []
    const isReached = state?.milestoneMode === 'queue' && active !== undefined && state.total >= active.target
    setText(reached, isReached ? `${active.label} is reached.` : '')
    show(ready, isReached)
    setFlag(complete, 'disabled', desk.busy)
    const completed = state?.completedMilestones ?? []
    setText(history, completed.map((one) => `${one.label} · completed at ${one.totalAtCompletion}`).join(' / '))
    show(history, completed.length > 0)
  })

  return createCard(
    { title: 'Milestones', help: 'Every target counts from the first sub, so each is higher than the one before.' },
    ready,
    line.root,
    element('div', { class: 'fieldRow' }, fields.mode.root, fields.display.root),
    fields.milestones.root,
    form.foot,
    history,
  )
}
