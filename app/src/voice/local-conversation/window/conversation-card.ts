/*
 * Builds the conversation card: a switch, start and end buttons, a model check, a short log of
 * lines and a form for typed questions. Clicks go out as microphone wishes or as calls on the
 * talk. What shows on the controls is worked out afresh by update from the connection, the
 * microphone and whether the talk is busy. Only the readiness of the model is kept here. The card
 * doesn't listen for outside changes itself, so whoever mounts it must call update when the
 * microphone or the talk changes.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import {
  createButton,
  createCard,
  createField,
  createStatusLine,
  createSwitch,
  element,
  onceAtATime,
  setAttribute,
  setFlag,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import type { Microphone } from '../../listening/window/index.ts'
import type { localConversationBridge } from '../bridge.ts'
import type { LocalTalk } from './local-talk.ts'

const MOST_LINES = 12
const LONGEST_TEXT = 900

export interface ConversationCardOptions {
  status: StatusView
  microphone: Microphone
  bridge: Pick<BridgeOf<typeof localConversationBridge>, 'conversationStatus'>
  talk: Pick<LocalTalk, 'run' | 'end' | 'busy'>
}

export interface ConversationCard {
  readonly root: HTMLElement
  addLine(speaker: string, text: string): void
  clear(): void
  update(): void
  /** The switch is locked until the local model is ready. */
  opened(): void
}

/** Where the creator talks with the assistant, by voice or by typing. */
export function createConversationCard({
  status,
  microphone,
  bridge,
  talk,
}: ConversationCardOptions): ConversationCard {
  // Changes only when a check gets an answer. A check that fails leaves the last known value
  // standing.
  let modelReady = false

  // Turning the switch either way ends the running talk and empties the log, so a new setting
  // starts without lines from before it.
  function allow(conversationEnabled: boolean): void {
    talk.end(true)
    microphone.wish({ conversationEnabled })
  }

  const allowed = createSwitch(
    'Conversation testing',
    allow,
    'Your Tavrin answers to its name and asks for what it needs. Say “stop listening” to end it.',
  )
  allowed.input.id = 'localConversationEnabled'
  const start = createButton('Start voice conversation', 'primary', () => {
    microphone.wish({ conversationRequested: true })
    addLine('Tavrin', 'Microphone listening. What can I help with?')
  })
  // Ends without the argument, so the lines stay readable. The switch passes true and clears them.
  const end = createButton('End conversation', 'secondary', () => talk.end())
  const model = createStatusLine()
  const check = createButton('Check the local model', 'quiet', () => onceAtATime(check, checkModel))
  const lines = element('ol', {
    class: 'rows containedHistory conversationLines',
    'aria-label': 'Conversation',
    role: 'log',
  })
  const words = element('input', { type: 'text', maxLength: LONGEST_TEXT, autocomplete: 'off' })
  // The handler is empty because a submit button fires the form's submit event, so a click and the
  // Enter key take the same path.
  const send = createButton('Send', 'secondary', () => {}, { type: 'submit' })
  const waiting = element('p', { class: 'help', role: 'status', text: 'Your Tavrin is thinking…' })
  const form = element('form', { class: 'conversationForm' }, createField('Ask a question in writing', words), send)
  form.addEventListener('submit', (event) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault()
    const said = words.value.trim()
    // What is typed before the last answer came stays in its field.
    if (!said || talk.busy) return
    words.value = ''
    void talk.run(said)
  })

  async function checkModel(): Promise<void> {
    model.say('Checking this computer…')
    try {
      const { ready, message } = await bridge.conversationStatus()
      model.say(message, ready ? 'good' : 'quiet')
      modelReady = ready
    } catch {
      model.say('Local model check failed. Standard Tavrin features remain available.')
      return
    }
    // A model that is no longer ready can't leave the switch on: the wish is withdrawn and the
    // talk ended before the switch is locked.
    if (!modelReady && microphone.wishes.conversationEnabled) allow(false)
    // Needed even when the wish didn't change, since no listener hears of modelReady.
    update()
  }

  function addLine(speaker: string, text: string): void {
    lines.append(element('li', { dir: 'auto', text: `${speaker}: ${text}` }))
    // A thirteenth line pushes out the first, so the log ends each call with at most 12.
    while (lines.childElementCount > MOST_LINES) lines.firstElementChild!.remove()
    show(lines, true)
    // Comes after show, because a hidden list has no height to scroll to.
    lines.scrollTop = lines.scrollHeight
  }

  function clear(): void {
    lines.replaceChildren()
    show(lines, false)
  }

  function update(): void {
    const { mode, wishes } = microphone
    const usable = status.connected && wishes.conversationEnabled
    allowed.input.checked = wishes.conversationEnabled
    // Before the first good check the switch can be both on and locked, when the wish was already
    // there.
    setFlag(allowed.input, 'disabled', !status.connected || !modelReady)
    // A pending answer doesn't lock these, so the next question can be typed meanwhile. The submit
    // handler holds it back.
    for (const control of [start, words, send]) setFlag(control, 'disabled', !usable)
    setAttribute(start, 'title', wishes.conversationEnabled ? '' : 'Turn on conversation testing above first.')
    show(start, mode !== 'conversation')
    // A typed question can be pending without a voice conversation, and it must be possible to
    // stop that too.
    show(end, mode === 'conversation' || talk.busy)
    show(waiting, talk.busy)
  }

  clear()
  update()
  return {
    root: createCard(
      {
        id: 'conversationCard',
        title: 'Talk with your Tavrin',
        help: 'It opens a giveaway, switches a scene or says what needs you. It asks before it posts, draws a winner or ends anything.',
        aside: check,
        findBy: 'conversation, wake phrase, voice assistant, local model',
      },
      allowed.root,
      model.root,
      element('div', { class: 'actions' }, start, end),
      lines,
      waiting,
      form,
    ),
    addLine,
    clear,
    update,
    // Each opening checks again until one check finds the model ready. After that only the button
    // does.
    opened() {
      if (!modelReady) void checkModel()
    },
  }
}
