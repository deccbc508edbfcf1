/*
 * Builds the voice step from three blocks that don't depend on each other: the recommended setup,
 * a sample of the voice and a microphone test. What lasts, `defaultsApplied` and `voiceHeard`, is
 * read from the record in `update()`. The status lines and the unlocked tick live only in the
 * elements, which is why `forget()` has to reset them for the next creator. The work itself is
 * done by the functions in the options.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createStatusLine,
  element,
  onceAtATime,
  setButtonKind,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { SetupRecord } from '../setup-record.ts'
import { createBlock, createConfirmation } from './setup-pieces.ts'
import type { SetupStep } from './setup-step.ts'

export interface VoiceStepOptions {
  record: SetupRecord
  /** Sets up mode, voice and project. Throws a sentence for the creator. */
  applyRecommended(): Promise<void>
  /** Says a sentence in the creator's voice, to them alone. */
  speak(sentence: string): void
  /** One turn of listening; tells when to speak, and answers what was heard. Nothing as long as the app can't listen. */
  listen(): ((tell: (sentence: string) => void) => Promise<string>) | undefined
}

const SAMPLE = 'Hello! Your QIV Tavrin is ready to help with your stream.'
const PREPARING = 'Preparing your stream…'
const NOT_APPLIED = 'The recommended setup could not be applied.'
const HEAR =
  'Listen for the sample, then choose I heard the preview. If it is silent, check the selected voice and your speaker output.'
const NOT_HEARD =
  'The microphone test did not complete. You can continue without it or choose Finish later. Set it up later in Voice & Responses → Microphone & Commands; typed messages and Tavrin speech do not need a microphone.'

/** A ready-made start, and what the assistant sounds like. */
export function createVoiceStep(options: VoiceStepOptions): SetupStep {
  const { record } = options
  const applied = createStatusLine('setupApplyStatus')
  // `apply` is named inside its own initialiser. That works because the callback runs on a click,
  // long after the constant is set.
  const apply = createButton('Apply the recommended setup', 'primary', () => void onceAtATime(apply, applyAll), {
    id: 'setupApply',
  })
  const heardStatus = createStatusLine('setupVoiceStatus')
  const play = createButton('Play a sample', 'secondary', playSample, { id: 'setupVoiceTest' })
  const heard = createConfirmation('I heard the preview', (done) => record.setDone('voiceHeard', done))
  const microphoneStatus = createStatusLine('setupMicrophoneStatus')
  const microphone = createButton(
    'Test the microphone',
    'secondary',
    () => void onceAtATime(microphone, testMicrophone),
  )
  const microphoneBlock = createBlock(
    'Your microphone, if you want to talk to your Tavrin',
    'Optional. Typed messages and everything your Tavrin says work without it.',
    element('div', { class: 'actions' }, microphone),
    microphoneStatus.root,
  )

  async function applyAll(): Promise<void> {
    // The work may outlast the creator who asked for it. The scope is noted before the wait and
    // compared afterwards, on success as on failure; otherwise the outcome would fill a line that
    // `forget()` had emptied for somebody else.
    const { scope } = record
    applied.say(PREPARING)
    try {
      await options.applyRecommended()
      if (scope === record.scope)
        applied.say('Your stream has its start: chat, supporters and alerts are in place.', 'good')
    } catch (error) {
      if (scope === record.scope) applied.say(friendlyBridgeError(error, NOT_APPLIED), 'bad')
    }
  }

  function playSample(): void {
    options.speak(SAMPLE)
    // The tick opens as soon as the sample is asked for. `speak` returns nothing, neither an end
    // nor a failure, so only the creator can say whether there was sound.
    heard.allow()
    heardStatus.say(HEAR)
  }

  async function testMicrophone(): Promise<void> {
    try {
      // Listening is looked up again at the click. Should it have gone since the block was shown,
      // the call on `undefined` throws inside the `try` and ends in the same sentence as a failed
      // test.
      const words = await options.listen()!(microphoneStatus.say)
      microphoneStatus.say(`✓ I heard: “${words}”`, 'good')
    } catch {
      microphoneStatus.say(NOT_HEARD)
    }
  }

  return {
    root: element(
      'div',
      { class: 'setupStep' },
      createBlock(
        'Start with what works for most streams',
        'A natural voice, chat and recent supporters on your open project, and a quiet corner layout. Goal and countdown start hidden. You can change all of it later.',
        element('div', { class: 'actions' }, apply),
        applied.root,
      ),
      createBlock(
        'How it sounds',
        'Only you hear this.',
        element('div', { class: 'actions' }, play, heard.root),
        heardStatus.root,
      ),
      microphoneBlock,
    ),
    update() {
      const done = record.done('defaultsApplied')
      setButtonKind(apply, done ? 'secondary' : 'primary')
      setText(apply, done ? 'Apply it again' : 'Apply the recommended setup')
      heard.show(record.done('voiceHeard'))
      // Asked at each update, so the block comes and goes with the ability to listen, without the
      // step being built anew.
      show(microphoneBlock, options.listen() !== undefined)
    },
    // Until the defaults are applied, the apply button is the primary one and the wizard draws
    // “Continue” as secondary; then the two change places. The step names no `obstacle`, so the
    // creator can go on either way.
    hasOwnNext: () => !record.done('defaultsApplied'),
    // Locks the tick but doesn't clear it: whether it is set comes from the record at the next
    // `update()`.
    forget() {
      for (const line of [applied, heardStatus, microphoneStatus]) line.say('')
      heard.allow(false)
    },
  }
}
