/*
 * Builds the card on which the creator switches voice clipping on and tries the microphone. The
 * switch only sends a wish; what the card shows is read back from the microphone in `update`,
 * which has to be called after each change of mode, sign-in or broadcast. A test runs on its own
 * and uses the visibility of its Stop button as the sign that it is under way.
 */
import {
  createButton,
  createCard,
  createStateWord,
  createStatusLine,
  createSwitch,
  element,
  setFlag,
  setState,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { MicrophoneMode } from '../microphone-mode.ts'
import type { Microphone } from './microphone.ts'

const TEST_FAILED =
  'The microphone test did not complete. Check your input device and Windows microphone permission, then try again when ready. You can keep using Tavrin without it.'

/**
 * Also used by the header notice. The record type demands a line for each mode, so a new mode
 * doesn't compile without one.
 */
export const modeLines: Readonly<Record<MicrophoneMode, string>> = {
  off: 'Microphone off · chat TTS remains available.',
  clip: 'Microphone on · clipping only',
  conversation: 'Microphone on · conversation testing',
}

export const DEAF = 'Your Tavrin can’t hear you. It keeps trying.'

/** Viewers may hear their creator all the same. */
const OFF_ON_AIR = 'Not listening · Broadcast Studio sends your sound on its own.'

const CLIPS =
  'Say “clip that”, with a title if you like: “clip that huge comeback”. Nothing else that is heard does anything. While something is read aloud, your Tavrin can’t hear you: press “Save a clip” then.'
const CLIPS_IN_CONVERSATION = 'While you talk with your Tavrin, say its name first, and then “clip that”.'

export interface MicrophoneCardOptions {
  microphone: Microphone
  signedIn(): boolean
  /** The app itself sends a stream. */
  broadcasting(): boolean
}

export interface MicrophoneCard {
  readonly root: HTMLElement
  update(): void
}

/** Whether the assistant listens, and whether the microphone works at all. */
export function createMicrophoneCard(options: MicrophoneCardOptions): MicrophoneCard {
  const { microphone, signedIn, broadcasting } = options
  const state = createStateWord('quiet', '', 'microphoneModeStatus')
  const clips = createSwitch('Voice Clipping', (clipEnabled) => microphone.wish({ clipEnabled }), CLIPS)
  clips.input.id = 'voiceClipEnabled'
  const tested = createStatusLine()
  const test = createButton('Test microphone', 'secondary', testMicrophone)
  const stop = createButton('Stop', 'quiet', () => microphone.stopSingleTurn(), { hidden: true })

  async function testMicrophone(): Promise<void> {
    // Shown before `update` runs, because `update` takes a visible Stop button to mean that a test
    // is running and disables the test button. The end of the test keeps the same order.
    show(stop, true)
    update()
    try {
      const heard = await microphone.test(tested.say)
      tested.say(`Microphone works. I heard: “${heard}”`, 'good')
    } catch {
      // A test that was stopped also lands here, since stopping rejects it like a failure.
      tested.say(TEST_FAILED, 'waiting')
    } finally {
      show(stop, false)
      update()
    }
  }

  function update(): void {
    const { mode, wishes } = microphone
    // Being deaf matters only while the microphone is open. When it is off, the line depends on
    // whether the app is broadcasting.
    if (mode === 'off') setState(state, 'quiet', broadcasting() ? OFF_ON_AIR : modeLines.off)
    else setState(state, microphone.deaf ? 'waiting' : 'good', microphone.deaf ? DEAF : modeLines[mode])
    // Set from the wishes and not from the click, so the switch goes back when the microphone is
    // closed elsewhere.
    clips.input.checked = wishes.clipEnabled
    setText(clips.root.querySelector('.help')!, mode === 'conversation' ? CLIPS_IN_CONVERSATION : CLIPS)
    setFlag(clips.input, 'disabled', !signedIn())
    // A microphone that listens works, and would refuse the test.
    setFlag(test, 'disabled', mode !== 'off' || !stop.hidden)
  }

  // The state word starts out empty, and the switch and buttons need their first state before the
  // card is shown.
  update()
  return {
    root: createCard(
      {
        id: 'microphoneCard',
        title: 'Microphone',
        help: 'It is off until you turn it on here, and goes off with every other account and at the end of your session.',
        aside: state,
        findBy: 'voice clipping, clip that, listen, microphone test',
      },
      clips.root,
      element('div', { class: 'actions' }, test, stop),
      tested.root,
    ),
    update,
  }
}
