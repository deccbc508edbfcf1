/*
 * Builds the card on which a creator writes a poll, watches its votes and ends it. Buttons send
 * orders to the desk, and `draw` brings buttons, results and status line in line with the state
 * that the desk holds. The form is apart from that state: it is read when Start is pressed and
 * emptied only when the creator changes. `follow` keeps loading the poll while the card is
 * visible, so drawing has to cope with being repeated without disturbing what is on screen.
 */
import { platformChoices } from '../../../base/core/platforms.ts'
import {
  allowUnless,
  type CreatorDesk,
  createButton,
  createCard,
  createChecksField,
  createLinesField,
  createNumberField,
  createStatusLine,
  createTextField,
  createToggleField,
  element,
  setFlag,
  setText,
  show,
  whileVisible,
} from '../../../base/page-tools/window/index.ts'
import { type PollButton, pollHindrance, pollStanding, showLabel, votesNote } from '../poll-words.ts'
import { type PollSettings, type PollView, pollBounds, pollPlatforms } from '../shared-poll.ts'

/**
 * Only a start carries settings. They lie flat beside `action`, because the whole order is spread
 * into one bridge request next to `creatorId`.
 */
export type PollOrder = { action: 'close' | 'hide' | 'show' } | ({ action: 'start' } & PollSettings)
export type PollDesk = CreatorDesk<PollView | null, PollOrder>

/**
 * In milliseconds: a visible card asks for the poll about once a second.
 */
const REFRESH_MS = 1000

const texts = {
  unpaired: 'Connect an eligible creator account to use polls. Private samples remain available.',
  connect: 'Connect this computer to run a poll.',
  loading: 'Loading poll…',
  none: 'No poll running.',
  off: 'Polls are disabled. Enable them above before starting a vote.',
  help: 'Viewers vote with !vote and the number of an answer, from every chat that is being read.',
}

export interface PollCardOptions {
  desk: PollDesk
  /** Whether polls are switched on. */
  isOn(): boolean
  /** The switch for them. */
  availability: HTMLElement
  /** Who can't vote from a chat now, and why; empty while all can. */
  unheard(isOpen: boolean): string
  /** Whether viewers can see polls now. */
  isSeen(): boolean
  /** Whether viewers can see it on the open project, and the way there. */
  place: HTMLElement
}

export interface PollCard {
  readonly root: HTMLElement
  /** Keeps votes and times fresh for as long as the card is seen. */
  follow(): void
}

/**
 * The fields of a new poll, with ways to reset and read them all at once. They get their starting
 * values from `clear`, not from their creation, so the card has to call it for a creator before
 * the form is of use.
 */
function createPollForm() {
  const question = createTextField('Question', {
    id: 'pollQuestion',
    maxLength: pollBounds.question,
    placeholder: 'Which map next?',
    dir: 'auto',
  })
  const options = createLinesField('Answers, one on each line', {
    id: 'pollOptions',
    placeholder: 'Harbor\nDesert',
    dir: 'auto',
  })
  const { shortest: least, longest: most } = pollBounds
  const duration = createNumberField('Seconds to vote', { id: 'pollDuration', least, most, lenient: true })
  const platforms = createChecksField('Who may vote')
  platforms.offer(platformChoices(pollPlatforms))
  const changes = createToggleField('Viewers may change their vote', { id: 'pollChanges' })
  return {
    root: element(
      'div',
      { id: 'pollSetup', class: 'pollSetup' },
      question.root,
      options.root,
      element('div', { class: 'fieldRow' }, duration.root, changes.root),
      platforms.root,
    ),
    clear() {
      question.write('')
      options.write([])
      // Two minutes, well within the 15 to 3600 seconds that `pollSettings` accepts.
      duration.write(120)
      // Everyone may vote at first. The field gets a copy, as the shared list is read-only.
      platforms.write([...pollPlatforms])
      changes.write(true)
    },
    // Checks nothing: blank or equal answers and a duration out of range are refused by
    // `pollSettings`, with a sentence for the creator. Filtering the shared list keeps the
    // platforms in its order, whichever was ticked first.
    read: (): PollSettings => ({
      question: question.read(),
      options: options.read(),
      duration: duration.read(),
      platforms: pollPlatforms.filter((platform) => platforms.read().includes(platform)),
      allowChanges: changes.read(),
    }),
  }
}

/** Where a poll is written, watched and ended. */
export function createPollCard({ desk, isOn, availability, isSeen, unheard, place }: PollCardOptions): PollCard {
  const form = createPollForm()
  const status = createStatusLine('pollStatus')
  const results = element('div', { id: 'pollResults', class: 'pollResults' })
  const delivery = element('p', { id: 'pollChatDelivery', class: 'caption' })
  const press = (action: 'close' | 'hide' | 'show') => () => void desk.act({ action })
  // Keyed by `PollButton`, so that `draw` can ask `pollHindrance` about each button by its name,
  // and a new kind of button won't compile until it is added here.
  const buttons: Record<PollButton, HTMLButtonElement> = {
    start: createButton('Start poll', 'primary', () => void desk.act({ action: 'start', ...form.read() }), {
      id: 'startSharedPoll',
    }),
    close: createButton('Close voting', 'secondary', press('close'), { id: 'endSharedPoll' }),
    hide: createButton('Hide from stream', 'secondary', press('hide'), { id: 'hideSharedPoll' }),
    show: createButton('Show on stream', 'secondary', press('show'), { id: 'showSharedPoll' }),
  }
  const refresh = createButton('Refresh poll', 'quiet', () => void desk.load(), { id: 'refreshSharedPoll' })
  // What the results show now, as JSON; empty while they show nothing.
  let drawn = ''
  let owner: string | undefined

  // Replaces the results only when something in them has changed. Otherwise each load would throw
  // away the elements, and with them any text that is selected. The total needs no place in the
  // key: `SharedPoll` keeps it equal to the sum of the votes, so it can't change alone. When a
  // viewer moves a vote, 3 and 1 may become 2 and 2; the total stays 4, but the key differs.
  function drawResults(poll: PollView | null | undefined): void {
    const next = poll ? JSON.stringify([poll.question, poll.options, poll.result]) : ''
    if (next === drawn) return
    drawn = next
    results.replaceChildren()
    if (!poll) return
    results.append(
      element('h4', { dir: 'auto', text: poll.question }),
      ...(poll.result ? [element('p', { role: 'status', dir: 'auto', text: poll.result.message })] : []),
      element(
        'ol',
        {},
        ...poll.options.map(({ label, votes }, place) =>
          element('li', {}, `${place + 1}. `, element('bdi', { text: label }), ` · ${votesNote(votes, poll.total)}`),
        ),
      ),
    )
  }

  // The first case that fits wins: no creator, not loaded, switched off, no poll. A poll that is
  // still open is described even while polls are switched off; a closed one gives way to the
  // notice about the switch.
  function sentence(poll: PollView | null | undefined): string {
    if (!desk.creator) return texts.unpaired
    if (poll === undefined) return texts.loading
    if (!isOn() && poll?.status !== 'open') return texts.off
    const why = unheard(poll?.status === 'open')
    if (!poll) return `${texts.none} ${why}`.trim()
    // The full stop comes only with a reason after it, so the standing itself must not end with
    // one.
    return pollStanding(poll, isSeen()) + (why && `. ${why}`)
  }

  function draw(): void {
    // A draft belongs to one creator, so a change of account empties the form before the next one
    // can start it. As `owner` begins undefined, this also sets the starting values at the first
    // draw with a creator. Later draws for the same creator leave alone what is being typed.
    if (owner !== desk.creator) form.clear()
    owner = desk.creator
    const { state: poll, trouble } = desk
    for (const [name, button] of Object.entries(buttons) as [PollButton, HTMLButtonElement][]) {
      const hindrance = desk.creator ? pollHindrance(name, poll, isOn()) : texts.connect
      allowUnless(button, hindrance, !desk.ready)
      // Start stays in view without a poll, as it is the way to get one. The others have nothing
      // to act on then.
      if (name !== 'start') show(button, Boolean(poll))
    }
    setText(buttons.show, showLabel(poll))
    setFlag(refresh, 'disabled', desk.busy)
    setText(delivery, poll?.chatStatus ?? '')
    drawResults(poll)
    // Trouble takes the place of the usual sentence, which returns with the first draw after it is
    // gone.
    status.say(trouble || sentence(poll), trouble ? 'bad' : 'quiet')
  }

  const card = createCard(
    { id: 'sharedPollWorkspace', title: 'Ask your viewers', help: texts.help, findBy: 'vote, question, !vote' },
    availability,
    place,
    results,
    status.root,
    delivery,
    element('div', { class: 'actions', id: 'pollActions' }, buttons.close, buttons.hide, buttons.show, refresh),
    form.root,
    element('div', { class: 'actions' }, buttons.start),
  )
  desk.draws(draw)
  return { root: card, follow: whileVisible(card, REFRESH_MS, () => desk.load()) }
}
