/*
 * Builds the setup step that brings two browser sources into the streaming software and ends with
 * the creator confirming an alert. `update` redraws from the open project, the setup record and
 * the pages now on stream, and a source found there is recorded as added. A test on the stream and
 * a preview in this window are two ways to the same confirmation: either unlocks it, but only the
 * creator ticks it. What must last is kept in the record; whether a source is connected and
 * whether a sample is waiting live only in closures here.
 */
import {
  createButton,
  createStateWord,
  createStatusLine,
  element,
  onceAtATime,
  type StatusLine,
  setButtonKind,
  setState,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { type OverlayOutputKind, projectOutput } from '../../../stream/overlay-widgets/project-outputs.ts'
import {
  browserSourceHowTo,
  requiredStreamSources,
  streamSourceRequirement,
} from '../../../stream/overlay-widgets/stream-sources.ts'
import {
  createFormatChoice,
  createProjectPreview,
  createSourceAddress,
  type OnStream,
  type ProjectPreview,
} from '../../../stream/overlay-widgets/window/index.ts'
import type { SetupRecord } from '../setup-record.ts'
import { createBlock, createConfirmation } from './setup-pieces.ts'
import type { SetupStep } from './setup-step.ts'

export interface BroadcastStepOptions {
  record: SetupRecord
  shell: Shell
  editing: Editing
  onStream: Pick<OnStream, 'pages'>
  copy(text: string): Promise<unknown>
  /** Sends an invented follower to the stream's browser sources. Answers whether it shows there. */
  sendTest(say: StatusLine['say']): Promise<boolean>
}

/**
 * Maps the key of a source to its output kind. The same kind builds the address and is looked for
 * among the pages on stream, so a source is recognised by what its address serves.
 */
const kinds = { foreground: 'foreground', alerts: 'alerts-giveaways' } as const satisfies Record<
  string,
  OverlayOutputKind
>
/**
 * The record entry that each source ticks. A further required source needs an entry here and in
 * `kinds`.
 */
const deeds = { foreground: 'overlaySourceAdded', alerts: 'alertSourceAdded' } as const

const LOADING = 'Loading private preview…'
const REQUESTED =
  'Private sample requested. Confirm only if you see it; use Preview alert here to try again. Live sources are unaffected.'
const NOT_LOADED = 'The local preview could not load. Keep Tavrin open and try again. You can skip this step.'
const OWN_BROADCAST =
  'Will you go live from Broadcast Studio, without other software? Then continue: it shows all of this by itself.'
const SENT = 'Test sent. Look at your streaming software: the alert plays in Alerts & Giveaways.'
const NOBODY_THERE = 'Nothing shows Alerts & Giveaways yet. Add it as a browser source, then send the test again.'

/** The two browser sources, and the first alert in them. */
export function createBroadcastStep(options: BroadcastStepOptions): SetupStep {
  const { record, editing, shell } = options
  const format = createFormatChoice((chosen) => void editing.streamIn(chosen))
  // The items are made once and stay empty until `update` fills them. That needs the same number
  // of instructions for each format: a longer list would reach past the items, a shorter one would
  // leave old text at the end.
  const steps = browserSourceHowTo().map(() => element('li'))
  const sources = requiredStreamSources.map((source) => createSource(source, options))
  // Taken by position: the second required source is the one whose connection decides about the
  // test. Reordering that list would tie the test to the other source.
  const [, alerts] = sources
  const testStatus = createStatusLine('setupTestStatus')
  const test = createButton('Send a test alert', 'secondary', () => void onceAtATime(test, sendTest), {
    id: 'setupTest',
  })
  const previewStatus = createStatusLine('setupPreviewStatus')
  const preview = createButton('Preview alert', 'secondary', previewAlert, { id: 'setupPreview' })
  const seen = createConfirmation(
    'I saw the alert',
    (done) => record.setDone('privateTestPassed', done),
    'Send a test alert or preview one first.',
  )
  const frame = element('div', { class: 'setupPreview', hidden: true })
  let picture: ProjectPreview | undefined
  /** A sample was asked for, and plays as soon as the pages are there. */
  let due = false

  // The sources look first, because the kind of the test button depends on the `connected` that
  // they set. The button stands out only once a test has somewhere to play.
  function look(): void {
    for (const source of sources) source.look()
    setButtonKind(test, alerts?.connected ? 'primary' : 'secondary')
  }

  // Goes by what the last `look` found; the pages aren't asked again at the press. With no alerts
  // source, nothing is sent and the confirmation stays as it was.
  async function sendTest(): Promise<void> {
    if (!alerts?.connected) {
      testStatus.say(NOBODY_THERE, 'waiting')
      return
    }
    // On false, neither the success words nor the confirmation follow. The callee was handed
    // `say`, so it can tell the reason on the same line.
    if (!(await options.sendTest(testStatus.say))) return
    testStatus.say(SENT, 'good')
    seen.allow()
  }

  // Runs on the press and again whenever the preview becomes ready, whichever finds the pages
  // there. When `test` doesn't take the sample, `due` stays set for the next call; once it does,
  // `due` is cleared, so a later ready event doesn't play it again.
  function playWhenReady(): void {
    if (!due || !picture?.test({ kind: 'alert' })) return
    due = false
    seen.allow()
    previewStatus.say(REQUESTED)
  }

  function previewAlert(): void {
    // Set before the preview exists, so that a ready or error event from it already finds a sample
    // waiting.
    due = true
    previewStatus.say(LOADING)
    show(frame, true)
    // The preview is made at the first press and kept for later ones, so a setup in which nobody
    // presses doesn't load it.
    if (!picture) {
      const heard = ({ state }: { state: string }) => {
        // The preview itself learns of it right after this.
        if (state === 'ready') queueMicrotask(playWhenReady)
        // An error matters only while a sample waits; after one was requested, its words stay.
        // `due` isn't cleared here, so the sample still plays if the pages become ready later.
        if (state === 'error' && due) previewStatus.say(NOT_LOADED, 'bad')
      }
      picture = createProjectPreview({
        shell,
        editing,
        heard,
      })
      frame.append(picture.root)
    }
    // A press after a failure loads the pages again. The call below plays at once if the preview
    // is ready already; otherwise the ready event does it.
    if (picture.failed) picture.retry()
    playWhenReady()
  }

  return {
    root: element(
      'div',
      { class: 'setupStep' },
      element('p', { text: streamSourceRequirement }),
      element('p', { class: 'help', text: OWN_BROADCAST }),
      element('div', { class: 'actions' }, element('span', { text: 'Your stream’s picture' }), format.root),
      element('ol', { class: 'steps' }, ...steps),
      ...sources.map(({ root }) => root),
      element(
        'div',
        { class: 'setupTests' },
        createBlock(
          'On your stream',
          'Once both sources are there, let an invented follower come by.',
          element('div', { class: 'actions' }, test),
          testStatus.root,
        ),
        createBlock(
          'Only here',
          'Shows the same alert in this window. Nothing reaches your stream.',
          element('div', { class: 'actions' }, preview),
          previewStatus.root,
          frame,
        ),
      ),
      seen.root,
    ),
    update() {
      const { canvasFormat } = editing.project
      format.choose(canvasFormat)
      // Rewritten at each update, since the sizes in the instructions depend on the format: 1920 ×
      // 1080 becomes 1080 × 1920 when the project turns upright.
      for (const [place, text] of browserSourceHowTo(canvasFormat).entries()) setText(steps[place]!, text)
      for (const source of sources) source.update()
      look()
      seen.show(record.done('privateTestPassed'))
    },
    // True while the alerts source is connected and no alert is confirmed: the test button is then
    // the primary one. It turns false with the confirmation.
    hasOwnNext: () => alerts?.connected === true && !record.done('privateTestPassed'),
    // Clears what belongs to this visit. Without resetting `due`, a preview that becomes ready
    // later would still play and unlock the confirmation. The preview itself is kept, and the
    // record isn't touched.
    forget() {
      due = false
      show(frame, false)
      previewStatus.say('')
      testStatus.say('')
      seen.allow(false)
    },
  }
}

function createSource(
  { key, name, role }: (typeof requiredStreamSources)[number],
  { record, editing, shell, onStream, copy }: BroadcastStepOptions,
) {
  const copied = createStatusLine()
  const address = createSourceAddress({
    copy,
    // A failed copy is shown as waiting, not as an error, because the creator can still finish it
    // by hand.
    outcome: (done) =>
      copied.say(
        done
          ? `${name} copied. Paste it as the URL of a browser source.`
          : 'Could not copy. The address is selected: copy it by hand.',
        done ? 'good' : 'waiting',
      ),
  })
  address.copyButton.setAttribute('aria-label', `Copy the address of ${name}`)
  const state = createStateWord('waiting', 'Not there yet')
  const added = createConfirmation(`I added ${name}`, (done) => record.setDone(deeds[key], done))
  // Open from the start, unlike the confirmation of the alert: the creator may have added the
  // source before its page is seen on stream.
  added.allow()
  // Changed only by `look`. It is handed out through a getter, as a plain property would keep the
  // false of this moment.
  let connected = false
  return {
    root: element(
      'section',
      { class: 'setupBlock' },
      element('header', { class: 'cardHead' }, element('h3', { text: name }), state),
      element('p', { class: 'help', text: `Shows ${role}.` }),
      address.root,
      copied.root,
      added.root,
    ),
    get connected() {
      return connected
    },
    update() {
      // Until the project is ready there is no address to show, and `undefined` stands for that.
      address.show(editing.ready ? projectOutput(kinds[key], shell.settings.overlayOrigin, editing) : undefined)
      added.show(record.done(deeds[key]))
    },
    /** A source that is there has been added, whether or not the creator says so. */
    look() {
      // Works in one direction only. A page that goes away turns the word back to “Not there yet”,
      // but the recorded deed stays, so closing the streaming software doesn't undo the step.
      connected = onStream.pages().includes(kinds[key])
      if (connected) record.setDone(deeds[key], true)
      setState(state, connected ? 'good' : 'waiting', connected ? 'Connected' : 'Not there yet')
    },
  }
}
