/*
 * Builds the card from which a creator runs the queue: action buttons, a status line, and the
 * lists of called and waiting players. Buttons and rows alike send their action through act, which
 * asks for confirmation where players would be lost, passes it to the desk and keeps a sentence
 * about the result. The desk's state is the single source for draw, which sets every button, list
 * and message anew. The settings and source cards take the same desk type.
 */
import {
  allowUnless,
  type CreatorDesk,
  createButton,
  createCard,
  createEmptyState,
  createStatusLine,
  element,
  setButtonKind,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { QueueView } from '../bridge.ts'
import { type GameQueueState, newGameQueue } from '../game-queue.ts'
import type { QueueAction } from '../queue-actions.ts'
import { type QueueButton, queueDone, queueHindrance, queueStanding } from '../queue-words.ts'
import { createPlayerRows } from './player-rows.ts'

export type QueueDesk = CreatorDesk<QueueView, QueueAction>

const texts = {
  unpaired: 'Connect this computer to a creator to let viewers queue.',
  loading: 'Loading queue…',
  saving: 'Saving queue…',
  clear: 'Clear the waiting and called players and start a new queue?',
  help: 'Viewers line up from every chat. You call the next ones when you are ready to play.',
}

/**
 * The order of these keys is the order of the buttons on the card. 'call' is left out because it
 * needs a player's key and so sits on the player's row.
 */
const labels: Readonly<Record<Exclude<QueueButton, 'call'>, string>> = {
  next: 'Call next party',
  complete: 'Party is done',
  open: 'Open queue',
  pause: 'Pause',
  close: 'Close entries',
  end: 'End queue',
  new: 'New queue',
}

/** Only what makes sense now takes room. */
function isOffered(action: QueueButton, { enabled, mode, called }: GameQueueState): boolean {
  if (action === 'open') return !enabled || mode !== 'open'
  if (action === 'complete') return called.length > 0
  if (action === 'next') return called.length === 0
  if (action === 'pause') return enabled && mode === 'open'
  if (action === 'close') return enabled && mode !== 'closed'
  // 'new' is offered in every state, 'end' only while enabled. An enabled queue with mode 'closed'
  // and nobody called offers next, open, end and new.
  return action !== 'end' || enabled
}

export interface QueueCardOptions {
  shell: Pick<Shell, 'frame'>
  desk: QueueDesk
  isOn(): boolean
  /** Who can't join from a chat now, and why; empty while all can. */
  unheard(isOpen: boolean): string
  availability: HTMLElement
  place: HTMLElement
}

/** The lineup, and everything that is pressed while a game goes on. */
export function createQueueCard({ shell, desk, isOn, unheard, availability, place }: QueueCardOptions): HTMLElement {
  const { announce, confirmInApp } = shell.frame
  const preview = newGameQueue('preview', new Date().toISOString())
  const status = createStatusLine()
  /** What came of the last press, until the lineup changes. */
  let said = { sentence: '', of: desk.state }

  async function act(action: QueueAction): Promise<void> {
    const { waiting, called } = desk.state?.state ?? preview
    // Asks only when somebody would be dropped from the lists. Declining returns before the desk
    // is touched.
    if (action.action === 'new' && waiting.length + called.length > 0 && !(await confirmInApp(texts.clear))) return
    const state = (await desk.act(action))?.state
    // Between two games nobody looks for the button that asks how the queue stands.
    if (!state) return desk.load()
    // The sentence is tied to the very state object it describes, so desk.state must be read after
    // the action. Once the desk holds another object, draw drops the sentence.
    said = { sentence: queueDone(action, state), of: desk.state }
    if (action.action === 'call' || action.action === 'next') {
      announce(`Called ${state.called.map(({ name }) => name).join(', ')}.`)
    }
    // The desk knows nothing of said, so the card has to draw itself again for the new sentence to
    // appear.
    draw()
  }

  async function reload(): Promise<void> {
    await desk.load()
    // After a failed load the trouble should stay on the status line, not give way to 'Queue
    // loaded.'.
    if (!desk.state || desk.trouble) return
    said = { sentence: 'Queue loaded.', of: desk.state }
    draw()
  }

  const buttons = (Object.keys(labels) as (keyof typeof labels)[]).map((action) => ({
    action,
    button: createButton(labels[action], 'secondary', () => void act({ action }), { 'data-q': action }),
  }))
  const refresh = createButton('Refresh queue', 'quiet', () => void reload(), { 'data-q': 'refresh' })
  const rows = createPlayerRows({ ready: () => desk.ready, isOn, act: (action) => void act(action) })
  const playing = element('div', {}, element('h4', { text: 'Playing now' }), rows.called)
  const empty = createEmptyState('Nobody is waiting', 'While the queue is open, viewers join with its command.')

  function draw(): void {
    const state = desk.state?.state ?? preview
    for (const { action, button } of buttons) {
      // Without a creator, the reason to connect one replaces whatever the queue itself would
      // object.
      const hindrance = desk.creator ? queueHindrance(action, state, isOn()) : texts.unpaired
      show(button, isOffered(action, state))
      allowUnless(button, hindrance, !desk.ready)
      // One action stands out at a time: 'open' while the queue is off, 'complete' while a party
      // is called, otherwise 'next'.
      const [main] = state.enabled ? [state.called.length > 0 ? 'complete' : 'next'] : ['open']
      setButtonKind(button, action === main ? 'primary' : 'secondary')
    }
    setFlag(refresh, 'disabled', desk.busy || !desk.creator)
    rows.draw(state)
    // Always found, because the buttons are made from labels, which has this key.
    const open = buttons.find(({ action }) => action === 'open')!.button
    setText(open, state.enabled ? 'Resume' : labels.open)
    show(playing, state.called.length > 0)
    show(empty, state.waiting.length === 0)
    // Trouble is tested first, so a refusal stays readable instead of being covered by how the
    // queue stands.
    const trouble = desk.trouble || desk.state?.error || ''
    if (trouble) status.say(trouble, 'bad')
    else if (!desk.creator) status.say(texts.unpaired)
    else if (desk.busy) status.say(texts.saving)
    else if (!desk.state) status.say(texts.loading)
    else {
      const why = isOn() ? unheard(state.enabled && state.mode === 'open') : ''
      // The reason adds its full stop only when there is one: 'A' and 'B' become 'A. B', while an
      // empty reason leaves 'A'.
      const standing = queueStanding(state, isOn()) + (why && `. ${why}`)
      // Before the first press the sentence is empty and counts as false, so the standing is said
      // alone.
      const done = said.of === desk.state && said.sentence
      status.say(done ? `${done} ${standing}` : standing, why ? 'waiting' : undefined)
    }
  }
  const lineup = element('div', { class: 'queueLineup hurriedScroll' }, rows.waiting)
  const card = createCard(
    { id: 'gameQueueCard', title: 'Who plays next', help: texts.help, findBy: 'game queue, line up, party, !join' },
    availability,
    place,
    element('div', { class: 'actions' }, ...buttons.map(({ button }) => button), refresh),
    status.root,
    playing,
    element('h4', { text: 'Waiting' }),
    empty,
    lineup,
  )
  // Registered last, when all the elements that draw changes exist.
  desk.draws(draw)
  return card
}
