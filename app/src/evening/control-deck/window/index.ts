/*
 * Carries out what the keys of a deck ask for and builds the card that explains how to set one up.
 * A push from the bridge goes to `press`, which runs the matching action and writes its sentence
 * into a status line. The card asks the main side to copy or renew the key and then adapts its
 * buttons to whether there is one. Speaking is provided after mounting; until then its key does
 * nothing.
 */
import './control-deck.css'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import {
  createButton,
  createCard,
  createStatusLine,
  element,
  onceAtATime,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { MountedAlerts } from '../../../support/alerts/window/index.ts'
import type { MountedSpeech } from '../../../voice/speech/window/index.ts'
import type { MountedStreamSession } from '../../stream-session/window/index.ts'
import { CONTROL_DECK, type controlDeckBridge, type DeckAction } from '../bridge.ts'

/**
 * Only the parts that the keys need, so a test can hand in small objects instead of the mounted
 * features.
 */
export interface ControlDeckOptions {
  stream: Pick<MountedStreamSession, 'toggle'>
  speech: Pick<MountedSpeech, 'speechPaused' | 'pauseSpeech'>
  alerts: Pick<MountedAlerts, 'sendStudioTest'>
}

export interface ControlDeck {
  /** Lets a key speak to the assistant. Answers what happens now, in a sentence. */
  provideSpeaking(speak: () => string): void
}

const PANEL = 'localPanel'
const ROUTE = 'studio-controls'

/**
 * The record type demands a sentence for each action, so a new one in `deckActions` doesn't
 * compile without it. The card lists them in this order.
 */
const actionNames: Readonly<Record<DeckAction, string>> = {
  'toggle-stream-assistant': 'Starts Dazivo Dirududov, or ends it',
  'toggle-chat-reading': 'Pauses the chat voice, or resumes it',
  'test-alert': 'Plays a test alert on your stream',
  'speak-to-tavrin': 'Listens for one voice command',
}

/** What the keys of a control deck do, and the card that says how to set one up. */
export function mountControlDeck(
  shell: Shell,
  bridge: BridgeOf<typeof controlDeckBridge>,
  { stream, speech, alerts }: ControlDeckOptions,
): ControlDeck {
  const { frame, status, settings } = shell
  // Both lines are made outside the card because presses write to them, while `createDeckCard`
  // only puts them in place.
  const line = createStatusLine('streamDeckStatus')
  const testLine = createStatusLine()
  // An empty sentence means that there is nothing to report; `press` then leaves its line alone.
  let speak = (): string => ''

  const actions: Readonly<Record<DeckAction, () => string | Promise<string>>> = {
    'toggle-stream-assistant'() {
      // Read before the toggle, which may change it: the sentence depends on what was running when
      // the key was pressed.
      const active = status.assistantRunning
      stream.toggle()
      return active ? 'Ending or updating Dazivo Dirududov…' : 'Starting Dazivo Dirududov…'
    },
    'toggle-chat-reading'() {
      speech.pauseSpeech(!speech.speechPaused)
      // Asked again after the call, so the sentence tells the state that speech is really in, not
      // the one that was wanted.
      return speech.speechPaused ? 'Chat voice paused.' : 'Chat voice resumed.'
    },
    async 'test-alert'() {
      // Stays false unless the alert reports a good state. If it reports more than once, the last
      // report counts: 'good' and then 'bad' ends as false, and the success sentence is left out.
      let arrived = false
      await alerts.sendStudioTest({ platform: 'twitch', eventType: 'follow' }, (sentence, state) => {
        arrived = state === 'good'
        testLine.say(sentence, state)
      })
      return arrived ? 'Test alert sent to the browser source.' : ''
    },
    'speak-to-tavrin': () => speak(),
  }

  /** What went wrong stands where its own button would say it, and this line stays. */
  async function press(action: DeckAction): Promise<void> {
    // The action comes over the bridge as plain text, and a name without an entry here gives
    // `undefined` instead of an error.
    const said = await actions[action]?.()
    if (said) line.say(`✓ ${said}`, 'good')
  }

  function createDeckCard(): HTMLElement {
    const copied = createStatusLine()
    const copy = createButton('Copy the key', 'primary', () => onceAtATime(copy, () => copyKey(false)))
    const renew = createButton('Make a new key', 'quiet', () => onceAtATime(renew, () => copyKey(true)))

    // With `false` the main side copies the key it has, and makes one only if there is none it can
    // read. With `true` it always makes another, and decks that still send the old one are refused
    // from then on.
    async function copyKey(anew: boolean): Promise<void> {
      try {
        await bridge.copyControlDeckKey(anew)
        copied.say('✓ The key is in your clipboard. Paste it into your deck’s software.', 'good')
        await refresh()
      } catch (error) {
        copied.say(friendlyBridgeError(error, 'The key could not be made. Try again.'), 'bad')
      }
    }

    // The copy button serves both cases, so only its label changes. Renewing is offered only when
    // there is a key to replace.
    async function refresh(): Promise<void> {
      const ready = await bridge.controlDeckReady()
      setText(copy, ready ? 'Copy the key' : 'Make a key and copy it')
      show(renew, ready)
    }
    // If this first question fails, the button keeps the label it was made with and still works,
    // since copying makes a key where none exists.
    void refresh().catch(() => {})

    // Each row shows the ending that belongs after the origin named in the steps, such as
    // `/control-deck/test-alert`.
    const rows = Object.entries(actionNames).map(([action, name]) =>
      element(
        'li',
        { class: 'row' },
        element('div', {}, element('p', { text: name }), element('code', { text: `${CONTROL_DECK}${action}` })),
      ),
    )
    return createCard(
      {
        id: 'controlDeckCard',
        title: 'Control deck',
        help: 'Any deck that can send a web request works your Tavrin from its keys.',
        findBy: 'Stream Deck, keys, hotkey, button box, macro',
      },
      element(
        'ol',
        { class: 'steps' },
        element(
          'li',
          {},
          'Give a key of your deck a web request: ',
          element('b', { text: 'POST' }),
          ' to ',
          element('code', { text: settings.overlayOrigin }),
          ' with one of the endings below.',
        ),
        element(
          'li',
          {},
          'Add the header ',
          element('code', { text: 'x-qiv-local-token' }),
          ' with your key as its value.',
        ),
      ),
      element('ul', { class: 'rows deckActions' }, ...rows),
      element('div', { class: 'actions' }, copy, renew),
      copied.root,
      line.root,
      testLine.root,
    )
  }

  frame.place(createDeckCard, { panel: PANEL, routes: [ROUTE], order: 90 })
  bridge.onStreamDeckAction((action) => void press(action))
  return {
    provideSpeaking(next) {
      // The action looks up `speak` at each press, so a function provided after the listener was
      // registered is used from the next press on.
      speak = next
    },
  }
}
