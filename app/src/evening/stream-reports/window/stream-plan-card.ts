/*
 * Lets the creator write a plan for the next stream and keeps it in page storage. The saved plan
 * is read when the card is built, shown in a settings form, and replaced in storage only when the
 * form is saved. Two plans can differ at any time: the active one, which a report takes, and what
 * is typed in the form. A second card hands over to the stream details, with or without the plan's
 * title and category.
 */
import {
  createButton,
  createCard,
  createChoiceField,
  createSettingsForm,
  createTextField,
  createToggleField,
  element,
  type PageStorage,
  pageStorage,
  type SettingsFields,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import {
  defaultStreamPlan,
  longestOfPlan,
  type ModerationLevel,
  type StreamPlan,
  storedStreamPlan,
  streamPlanSentence,
  typedStreamPlan,
} from '../stream-plan.ts'

const KEY = 'qiv-active-stream-plan'

const moderationLabels: readonly { value: ModerationLevel; label: string }[] = [
  { value: 'family', label: 'For everybody' },
  { value: 'teen', label: 'Teens and older' },
  { value: 'mature', label: 'Mature' },
  { value: 'nsfw', label: 'Adults only' },
  { value: 'custom', label: 'My own rules' },
]

/**
 * Reads storage directly, so the plan can be had without building the card. What was stored goes
 * through `storedStreamPlan` before anybody uses it.
 */
export function loadStreamPlan(storage: PageStorage = pageStorage()): StreamPlan {
  return storedStreamPlan(storage.read(KEY))
}

export interface StreamPlanCard {
  readonly root: HTMLElement
  /** What the next report takes: the saved plan, or a fresh one. */
  readonly activePlan: StreamPlan
  /** What the form holds now, saved or not. */
  readStreamPlanForm(): StreamPlan
}

export interface StreamPlanOptions {
  frame: Pick<Shell['frame'], 'confirmInApp'>
  openStreamDetails(usePlan: boolean): void
  storage?: PageStorage
}

/** What the next stream is about. */
export function createStreamPlanCard(options: StreamPlanOptions): StreamPlanCard {
  const { frame, openStreamDetails, storage = pageStorage() } = options
  // Changes in two places only: after a successful save and when a fresh plan is begun. Typing
  // alone leaves it as it is.
  let activePlan = loadStreamPlan(storage)
  /** Rises with each fresh plan, which takes what was typed with it. */
  let fresh = 0

  const fields: SettingsFields<StreamPlan> = {
    name: createTextField('Name of the plan', {
      maxLength: longestOfPlan.name,
      help: 'Your report has this name if no platform tells the stream’s title.',
    }),
    goal: createTextField('What you want to reach', { maxLength: longestOfPlan.goal }),
    title: createTextField('Stream title', { maxLength: longestOfPlan.title }),
    category: createTextField('Game or category', { maxLength: longestOfPlan.category }),
    tags: createTextField('Tags', { help: 'Up to 12, with commas between them.' }),
    moderation: createChoiceField('Who it is for', moderationLabels),
    announce: createToggleField('Tell my communities when I go live', { help: 'A note to yourself. Nothing is sent.' }),
    alerts: createToggleField('Have my alerts ready', { help: 'A note to yourself. No alert is switched.' }),
  }

  // Uses `form`, which is declared further down as a `const`. Calling this before that declaration
  // has run would throw.
  function renderStreamPlan(): void {
    // The counter serves as the subject, so a fresh plan counts as something else to edit and the
    // typed words give way. With the same subject, they would stand in its way.
    form.update({ creator: '', subject: String(fresh), settings: activePlan })
  }

  async function startFresh(): Promise<void> {
    const question =
      'Start a fresh Stream Plan? Your current saved plan will be replaced only after you select Save Stream Plan.'
    // Declining leaves the plan, the counter and the typed words untouched.
    if (!(await frame.confirmInApp(question))) return
    // A copy, so that the shared default object isn't handed out. Storage isn't written here:
    // until the next save, loading the page anew brings the old plan back.
    activePlan = { ...defaultStreamPlan }
    fresh += 1
    renderStreamPlan()
    form.say('Fresh plan ready. Select Save Stream Plan when it looks right.')
  }

  const form = createSettingsForm<StreamPlan>({
    fields,
    button: { label: 'Save Stream Plan', kind: 'primary' },
    actions: [createButton('Start a fresh plan', 'quiet', () => void startFresh())],
    statusId: 'streamPlanStatus',
    texts: {
      saved: ({ name }) => `✓ ${name} is saved privately on this computer and ready to reuse.`,
      notSaved: 'This plan could not be saved on this computer. It is still here.',
      standing: streamPlanSentence,
    },
    async save(typed) {
      const plan = typedStreamPlan(typed)
      // A failed write throws before `activePlan` is set, so the active plan never claims to be
      // saved when it isn't.
      if (!storage.write(KEY, plan)) throw new Error('This plan could not be saved on this computer. It is still here.')
      activePlan = plan
      return plan
    },
  })
  // The first drawing has to wait until `form` exists.
  renderStreamPlan()

  const root = element(
    'div',
    { class: 'streamPlan' },
    createCard(
      { title: 'Your next stream', findBy: 'stream plan, title, category, tags' },
      element('div', { class: 'fieldRow' }, fields.name.root, fields.goal.root),
      element('div', { class: 'fieldRow' }, fields.title.root, fields.category.root),
      element('div', { class: 'fieldRow' }, fields.tags.root, fields.moderation.root),
      element('div', { class: 'fieldRow' }, fields.announce.root, fields.alerts.root),
      form.foot,
    ),
    createCard(
      {
        title: 'What viewers read',
        help: 'Your platforms show a title and a category. Look at them once more before anything changes there.',
      },
      element(
        'div',
        { class: 'actions' },
        createButton('Use this plan’s title and category', 'secondary', () => openStreamDetails(true)),
        createButton('Open stream details', 'quiet', () => openStreamDetails(false)),
      ),
    ),
  )
  return {
    root,
    // A getter, because the variable is replaced on saving and on a fresh start. A plain property
    // would keep the plan from when the card was built.
    get activePlan() {
      return activePlan
    },
    // Without a draft the active plan stands in. Both take the same way through `typedStreamPlan`
    // as a save does.
    readStreamPlanForm: () => typedStreamPlan(form.draft ?? activePlan),
  }
}
