/*
 * Wraps the general settings form for parts of the subscription goal and keeps track of the
 * revision on which edits rest. Each draw of the desk feeds the saved settings into the form; a
 * save sends the draft with the remembered revision, and the caller's `read` picks the settings
 * out of the answer.
 */
import {
  createButton,
  createSettingsForm,
  type SettingsFields,
  type SettingsForm,
  type SettingsFormTexts,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { SubscriptionGoal } from '../subscription-goal.ts'
import type { SubscriptionDesk } from './desks.ts'

export interface SubscriptionFormOptions<Settings extends object> {
  fields: SettingsFields<Settings>
  button: string
  texts: Pick<SettingsFormTexts<Settings>, 'saved' | 'notSaved' | 'standing'>
  read(goal: SubscriptionGoal): Settings
  /** `expectedRevision` is that of the goal on which the edits were made. */
  save(settings: Settings, expectedRevision: number): Parameters<SubscriptionDesk['change']>[0]
  /** Whether nothing of it can be changed now. */
  locked?(goal: SubscriptionGoal): boolean
  adapt?(settings: Settings): void
}

/**
 * Compares JSON texts, so the order of keys counts: `{a, b}` and `{b, a}` differ even with equal
 * values.
 */
const same = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** Edits some of the subscription goal's settings. Edits of what has changed elsewhere are refused, and can be dropped. */
export function createSubscriptionForm<Settings extends object>(
  desk: SubscriptionDesk,
  { fields, button, texts, read, save, locked, adapt }: SubscriptionFormOptions<Settings>,
): SettingsForm<Settings> {
  // `revision` and `basis` belong together: the settings last accepted as the ground for edits,
  // and the goal's revision at that time. They must move in one step.
  let revision = 0
  let basis: Settings | undefined
  let dropped = 0
  const discard = createButton('Discard changes', 'quiet', () => {
    // The count is the form's `subject`. Discarding changes it and draws again, so the form gets
    // the saved settings under a new subject.
    dropped += 1
    draw()
  })
  const keys = Object.keys(fields) as (keyof Settings)[]
  const form = createSettingsForm<Settings>({
    fields,
    button: { label: button },
    actions: [discard],
    texts: {
      unpaired: 'Connect Tavrin to load your saved subscription counter.',
      loading: 'Loading your saved counter…',
      ...texts,
    },
    save: async (settings) => read((await desk.change(save(settings, revision))).state),
    adapt(settings) {
      show(discard, !same(settings, basis))
      adapt?.(settings)
    },
  })
  function draw(): void {
    const { status, creator } = desk
    const settings = status && read(status.state)
    const isLocked = status !== undefined && locked?.(status.state) === true
    form.update({ creator, subject: String(dropped), settings, locked: isLocked ? keys : [] })
    if (!status) return
    // Moves on when the draft equals the saved settings or these haven't changed since the basis.
    // Say a title is edited at revision 4: if only the total grows, revision 5 is taken over and
    // the edit can be saved. If the title itself was changed elsewhere, neither holds, and the
    // save still names revision 4.
    if (same(form.draft, settings) || same(basis, settings)) {
      revision = status.state.revision
      basis = settings
      show(discard, !same(form.draft, settings))
    }
  }
  desk.draws(draw)
  return form
}
