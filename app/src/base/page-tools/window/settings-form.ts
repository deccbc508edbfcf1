import { friendlyBridgeError, isUnanswered } from '../../core/bridge-error.ts'
import { element, type StateName, setAttribute, setFlag, setState, show } from './dom.ts'
import { type ButtonKind, createButton, createStatusLine } from './pieces.ts'
import type { SettingsFields } from './settings-fields.ts'

export interface SettingsFormTexts<Settings> {
  /** Without this sentence the settings need no creator: they belong to the computer. */
  unpaired?: string
  /** Without it they can be saved while the service is away. */
  offline?: string
  loading?: string
  saving?: string
  /** An empty sentence leaves the word to `standing`. */
  saved: string | ((settings: Settings, edits: Partial<Settings>) => string)
  /** For a failure that has no sentence of its own. */
  notSaved: string
  /** For an answer that got lost, of which nobody knows whether it was a yes. */
  notConfirmed?: string
  unsaved?: string
  /** What the line says of the saved settings while there is no other news. */
  standing?(settings: Settings): string
}

export interface SettingsFormOptions<Settings extends object> {
  fields: SettingsFields<Settings>
  texts: SettingsFormTexts<Settings>
  /** Without a button each edit is saved by itself, and taken back when it is refused. */
  button?: { label: string; id?: string; kind?: ButtonKind }
  /** Further buttons, which stand beside it. */
  actions?: readonly HTMLButtonElement[]
  statusId?: string
  /**
   * Settles once they are saved; throws when they are refused. `edits` holds what differs from what was saved before.
   * May answer with values that were changed on the way, such as a number that was brought within its bounds.
   */
  save(
    settings: Settings,
    creator: string,
    edits: Partial<Settings>,
  ): Promise<void> | Promise<Partial<Settings> | undefined>
  /** Reads anew what is saved, once an answer got lost. Without it, `update` brings that by itself. */
  look?(): unknown
  /** Shows and hides what depends on the choices; runs with every edit. */
  adapt?(settings: Settings): void
}

export interface SettingsShown<Settings> {
  /** Whose settings they are; empty while nobody is signed in. */
  creator: string
  /** False while the service doesn't know this computer. What is being edited stays. */
  connected?: boolean
  /** Which of the creator's things they belong to, where one form serves several: a project, a goal. */
  subject?: string
  online?: boolean
  /** Absent until they have loaded. */
  settings: Settings | undefined
  /** Fields that can't be changed now. */
  locked?: readonly (keyof Settings)[]
}

export interface SettingsForm<Settings> {
  /** The button, and the line that says how things stand. The fields are placed by whoever made them. */
  readonly foot: HTMLElement
  /** The edited settings, saved or not. */
  readonly draft: Settings | undefined
  /** What keeps the draft from being saved, in the words of the first field that is filled in wrongly. */
  readonly fault: string | undefined
  /** Takes in what is saved now, as often as it comes. What the creator is editing stays, unless the creator changes. */
  update(shown: SettingsShown<Settings>): void
  /** Says how something beside the form went, until the next news. */
  say(sentence: string, state?: StateName): void
}

const NOT_CONFIRMED =
  'The service has not answered, so nobody knows yet whether this was saved. It shows here as soon as the service does.'

const same = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** The one way in which a page edits settings. */
export function createSettingsForm<Settings extends object>(
  options: SettingsFormOptions<Settings>,
): SettingsForm<Settings> {
  const { fields, texts, save, adapt } = options
  const {
    saving = 'Saving…',
    unsaved = 'You have unsaved changes.',
    loading = 'Loading…',
    notConfirmed = NOT_CONFIRMED,
  } = texts
  const keys = Object.keys(fields) as (keyof Settings)[]
  const line = createStatusLine(options.statusId)
  const button =
    options.button &&
    createButton(options.button.label, options.button.kind ?? 'secondary', () => void saveAll(), {
      ...(options.button.id && { id: options.button.id }),
    })

  let shown: SettingsShown<Settings> = { creator: '', settings: undefined }
  /** Made anew for another creator or subject, so that a late answer knows that nobody waits for it. */
  let visit = { creator: '', subject: '', saves: 0 }
  /** What came last, and what holds: the same, until the form saves something. */
  let arrived: Settings | undefined
  let saved: Settings | undefined
  /** What each field held when it was last in line with the saved settings. */
  const untouched: { [Key in keyof Settings]?: unknown } = {}
  /** What the fields held before the first settings came. */
  let blank: Settings | undefined
  /** What could not be saved last. It may turn out to be in force: the answer alone got lost. */
  let refused: Partial<Settings> | undefined
  /** How the last action went. */
  let news: { sentence: string; state: StateName } | undefined

  const isEdited = (key: keyof Settings) => !same(fields[key].read(), untouched[key])
  const agree = (one: Settings | undefined, other: Settings) => keys.every((key) => same(one?.[key], other[key]))
  const holds = (settings: Settings, edits: Partial<Settings>) =>
    (Object.keys(edits) as (keyof Settings)[]).every((key) => same(settings[key], edits[key]))

  function write(key: keyof Settings, settings: Settings): void {
    fields[key].write(settings[key])
    untouched[key] = fields[key].read()
  }

  function editsOf(edited: readonly (keyof Settings)[]): Partial<Settings> {
    return Object.fromEntries(edited.map((key) => [key, fields[key].read()])) as Partial<Settings>
  }

  function draft(): Settings | undefined {
    return saved && { ...saved, ...editsOf(keys.filter(isEdited)) }
  }

  /** Why nothing can be saved now. */
  function obstacle(): string | undefined {
    if (texts.unpaired !== undefined && (!shown.creator || shown.connected === false)) return texts.unpaired
    if (!saved) return loading
    return shown.online === false ? texts.offline : undefined
  }

  function sentenceNow(): [sentence: string, state: StateName] {
    if (visit.saves > 0) return [saving, 'quiet']
    const reason = obstacle()
    // They could not be loaded, say.
    const isTold = reason === loading && news
    if (reason !== undefined && !isTold) return [reason, 'quiet']
    if (news) return [news.sentence, news.state]
    if (button && keys.some(isEdited)) return [unsaved, 'waiting']
    return [(saved && texts.standing?.(saved)) ?? '', 'quiet']
  }

  function draw(): void {
    const reason = obstacle()
    // Whoever saves with a button can go on writing while the service is away.
    const away = shown.creator !== '' && (shown.online === false || shown.connected === false)
    const editable = reason === undefined || (button !== undefined && saved !== undefined && away)
    for (const key of keys) fields[key].enable(editable && !shown.locked?.includes(key))
    if (button) {
      setFlag(button, 'disabled', visit.saves > 0 || reason !== undefined)
      setAttribute(button, 'title', (visit.saves > 0 ? saving : reason) || undefined)
    }
    const [sentence, state] = sentenceNow()
    setState(line.root, state, sentence)
    show(line.root, sentence !== '')
    const settings = draft()
    if (settings) adapt?.(settings)
  }

  function say(sentence: string, state: StateName = 'quiet'): void {
    news = sentence ? { sentence, state } : undefined
    // An answer is brought into view; what stands there anyway isn't.
    if (sentence) line.say(sentence, state)
    draw()
  }

  function sayOfSaved(settings: Settings, edits: Partial<Settings>): void {
    refused = undefined
    say(typeof texts.saved === 'string' ? texts.saved : texts.saved(settings, edits), 'good')
  }

  async function send(edits: Partial<Settings>): Promise<void> {
    if (!saved) return
    const asked = visit
    const before = saved
    refused = undefined
    // Of quick edits that are saved side by side, a refused one has the last word.
    if (asked.saves === 0) news = undefined
    asked.saves += 1
    draw()
    let taken: Partial<Settings> | undefined
    let failure = ''
    let lost = false
    try {
      const answer = await save({ ...saved, ...edits }, shown.creator, edits)
      taken = { ...edits, ...(answer as Partial<Settings> | undefined) }
    } catch (error) {
      lost = isUnanswered(error)
      failure = friendlyBridgeError(error, lost ? notConfirmed : texts.notSaved)
    }
    asked.saves -= 1
    if (asked !== visit) {
      // The form may serve another of the creator's things by now: a refusal is told all the same.
      if (failure && asked.creator === shown.creator) say(failure, 'bad')
      return
    }
    // What came meanwhile tells more than an answer that got lost.
    if (failure && !holds(before, edits) && holds(saved, edits)) {
      taken = edits
      failure = ''
    }
    saved = { ...saved, ...taken }
    if (taken || !button) {
      // Whatever was written meanwhile stays.
      for (const key of Object.keys(edits) as (keyof Settings)[]) {
        if (same(fields[key].read(), edits[key])) write(key, saved)
      }
    }
    if (failure) {
      refused = edits
      say(failure, lost ? 'waiting' : 'bad')
      if (lost) options.look?.()
    } else if (news) draw()
    else sayOfSaved(saved, edits)
  }

  function take(settings: Settings): void {
    const first = saved === undefined
    blank ??= editsOf(keys) as Settings
    // Why nothing was saved is read until the next action.
    if (visit.saves === 0 && !refused && !agree(saved, settings)) news = undefined
    arrived = settings
    saved = settings
    for (const key of keys) {
      if (first || !isEdited(key) || same(fields[key].read(), settings[key])) write(key, settings)
    }
    if (refused && holds(settings, refused)) sayOfSaved(settings, refused)
  }

  const faulty = (edited: readonly (keyof Settings)[]) =>
    edited.find((one) => !fields[one].root.hidden && fields[one].fault?.())

  /** Answers whether the values may be saved; says why not, at the first that may not. */
  function check(edited: readonly (keyof Settings)[]): boolean {
    const key = faulty(edited)
    if (key === undefined) return true
    say(fields[key].fault?.() ?? '', 'bad')
    if (button) fields[key].control.focus()
    return false
  }

  async function saveAll(): Promise<void> {
    if (obstacle() === undefined && visit.saves === 0 && check(keys)) await send(editsOf(keys.filter(isEdited)))
  }

  async function edited(key: keyof Settings): Promise<void> {
    news = undefined
    if (!button && isEdited(key) && check([key])) await send(editsOf([key]))
    else if (!news) draw()
  }

  for (const key of keys) {
    const { root } = fields[key]
    if (texts.unpaired !== undefined) root.dataset.needsPairing = ''
    // Taken on the way down, since not every control's event comes up again.
    root.addEventListener('change', () => void edited(key), { capture: true })
    if (!button) {
      // What can't be saved must not stand there as if it were. The sentence that says why stays.
      root.addEventListener('focusout', ({ relatedTarget }) => {
        if (saved && !root.contains(relatedTarget as Node | null) && fields[key].fault?.()) write(key, saved)
      })
      continue
    }
    root.addEventListener('input', draw, { capture: true })
    root.addEventListener('keydown', ({ key, target, isComposing }) => {
      if (key === 'Enter' && !isComposing && target instanceof HTMLInputElement) void saveAll()
    })
  }

  draw()
  return {
    foot: element(
      'div',
      { class: button ? 'formFoot' : 'formFoot selfSaving' },
      button,
      ...(options.actions ?? []),
      line.root,
    ),
    get draft() {
      return draft()
    },
    get fault() {
      const key = saved && faulty(keys)
      return key && fields[key].fault?.()
    },
    update(next) {
      const subject = JSON.stringify([next.creator, next.subject])
      const moved = subject !== visit.subject
      shown = next
      if (moved) {
        visit = { creator: next.creator, subject, saves: 0 }
        arrived = undefined
        saved = undefined
        refused = undefined
        news = undefined
        // The last creator's settings say nothing of the next one's.
        if (blank && !next.settings) for (const key of keys) write(key, blank)
      }
      const { settings } = next
      if (settings && !agree(arrived, settings)) take(settings)
      draw()
    },
    say,
  }
}
