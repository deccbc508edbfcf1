/*
 * Builds the dialog in which a creator gives a TikTok username, signs in and starts or stops
 * TikTok, and keeps its state line in step with the bridge status. A status change runs `draw`,
 * which works out `view`; that feeds the state line, the button beside it and what `mend` offers
 * to other pages. Presses that reach TikTok go through `attempt`, which reports an outcome only if
 * nothing newer has begun. The owner, the edit flag and the seen sign-in are shared by these
 * functions and start afresh with each creator.
 */
import './setup.css'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import {
  createButton,
  createField,
  createStateWord,
  createStatusLine,
  element,
  onceAtATime,
  type StateName,
  setFlag,
  setState,
  setText,
  setValue,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell, TroubleMend } from '../../../base/window-shell/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import type { TikTokWindowAction, tiktokLiveBridge } from '../bridge.ts'
import {
  type DirectTikTokSetupView,
  directTikTokHandle,
  directTikTokSetupView,
  directTikTokSignInSeen,
  participationText,
  setupInput,
} from '../setup-steps.ts'

const HELP = 'Three steps to get your TikTok LIVE chat into Tavrin. Closing this keeps TikTok running.'
const SIGN_IN =
  'Sign in the way you normally do. When you’re done, Tavrin goes back to your LIVE page by itself and remembers your sign-in on this computer.'
const GO_LIVE =
  'Start it in TikTok LIVE Studio or the TikTok app, as you normally do. Tavrin doesn’t start your LIVE; once it’s on, your chat shows on your Live screen by itself.'
const NO_HANDLE = 'Type your TikTok username in step 1.'
const BAD_HANDLE = 'That does not look like a TikTok username. Type just the name, for example @yourname.'
const FORGET =
  'Forget your saved TikTok sign-in on this computer and stop TikTok? Your alerts, media and history are kept.'

/**
 * Keys of a view that are not listed here are drawn as `quiet`.
 */
const tones: Record<string, StateName> = { reading: 'good', ready: 'good', trouble: 'bad', 'sign-in': 'waiting' }

export interface SetupDialogOptions {
  shell: Pick<Shell, 'status' | 'frame'>
  bridge: BridgeOf<typeof tiktokLiveBridge>
  stream: Pick<MountedStreamSession, 'read'>
  /** Gives the keyboard back once the creator has closed it. What opened it may be gone by then. */
  returnFocus(): void
}

export interface SetupDialog {
  /** Starts, stops and saves nothing by itself. */
  open(): void
  /** The one button that helps now, for other pages. */
  mend(): TroubleMend | undefined
  /** TikTok's source has changed, and its sign-in may be another one. */
  reset(): void
}

/** Sets TikTok up in three steps, and says in one line how it stands. */
export function createSetupDialog({ shell, bridge, stream, returnFocus }: SetupDialogOptions): SetupDialog {
  const { status, frame } = shell
  const username = element('input', {
    id: 'tiktokUsername',
    maxLength: 40,
    placeholder: '@yourname',
    spellcheck: false,
  })
  const connect = createButton('Save and connect', 'primary', () => onceAtATime(connect, saveAndConnect))
  const disconnect = createButton('Stop TikTok', 'secondary', () => onceAtATime(disconnect, stop))
  const line = createStateWord('quiet', '')
  // `view` is read at the press, so the button follows the newest suggestion and not the one it
  // was built with.
  const statusAction = createButton(
    '',
    'secondary',
    () => view?.action && openWindow(statusAction, view.action.navigate),
  )
  const participation = element('p', { class: 'help', hidden: true })
  const feedback = createStatusLine('tiktokSetupFeedback')
  const windowButton = (label: string, action: TikTokWindowAction) => {
    const button = createButton(label, 'secondary', () => openWindow(button, action))
    return button
  }
  const forget = createButton('Forget TikTok sign-in', 'secondary', () => onceAtATime(forget, forgetSignIn))
  const close = createButton('Close setup', 'secondary', () => dismiss(), { autofocus: true })
  const title = element('h2', { id: 'directTikTokSetupTitle', text: 'Direct TikTok setup' })
  const help = element('p', { id: 'directTikTokSetupDescription', class: 'help', text: HELP })
  const dialog = element(
    'dialog',
    { id: 'directTikTokSetupDialog', 'aria-labelledby': title.id, 'aria-describedby': help.id },
    element('header', { class: 'cardHead' }, title, close),
    help,
    element('div', { class: 'tiktokState' }, element('div', { role: 'status' }, line, participation), statusAction),
    element(
      'ol',
      { class: 'tiktokSteps' },
      element('li', {}, createField('Your TikTok username', username)),
      createStep('Sign in to TikTok', SIGN_IN),
      createStep('Start your LIVE in TikTok', GO_LIVE),
    ),
    element('div', { class: 'actions' }, connect, disconnect),
    feedback.root,
    element(
      'section',
      { class: 'tiktokTrouble' },
      element('h3', { text: 'Having trouble?' }),
      element(
        'div',
        { class: 'actions' },
        windowButton('Open TikTok window', 'show'),
        windowButton('Reopen my LIVE page', 'room'),
        forget,
      ),
    ),
  )
  document.body.append(dialog)

  function dismiss(): void {
    dialog.close()
    // The browser may already have put the focus back on a control when the dialog closed. It is
    // handed back here only if it ended on the body or still lies inside the dialog.
    const { activeElement, body } = document
    if (activeElement === body || dialog.contains(activeElement)) returnFocus()
  }
  dialog.addEventListener('cancel', (event) => {
    // Held back so that closing with Escape also goes through `dismiss` and its care for the
    // focus.
    event.preventDefault()
    dismiss()
  })

  // The creator whom the field and the messages belong to. While there is none, `open` does
  // nothing.
  let owner = ''
  let view: DirectTikTokSetupView | undefined
  // While this is set, `draw` leaves the field alone, so a status change can't overwrite what is
  // being typed.
  let edited = false
  let signInSeen = false
  username.addEventListener('input', () => {
    edited = true
  })

  /** Rises with each action and each creator. */
  let attempts = 0

  /** What an action says only reaches the creator who pressed, and not once they have pressed something else. */
  async function attempt(work: () => Promise<string>, fallback: string): Promise<void> {
    attempts += 1
    // The number of this attempt. If connecting takes 4 and a stop then takes 5, the late failure
    // of 4 no longer matches `attempts` and stays unsaid.
    const mine = attempts
    feedback.say('')
    // Success and failure both end as a sentence with its tone, so a failed action doesn't reject
    // any further.
    const [sentence, tone] = await work().then(
      (said) => [said, 'waiting'] as const,
      (error) => [friendlyBridgeError(error, fallback), 'bad'] as const,
    )
    if (mine === attempts) feedback.say(sentence, tone)
  }

  /** Starts TikTok with what stands in the field; answers what is wrong with it. */
  async function start(): Promise<string> {
    const typed = username.value.trim()
    // Anything typed must be a usable name by itself. An empty field passes only when the status
    // already holds a usable handle.
    if (typed ? !directTikTokHandle(typed) : !directTikTokHandle(status.current?.directTikTok.handle)) {
      username.focus()
      return typed ? BAD_HANDLE : NO_HANDLE
    }
    // Saved only after an edit, and before reading is switched on, so that the session doesn't
    // start with the old name.
    if (edited) await bridge.setTikTokSource({ source: 'direct', handle: typed })
    // Not reached when saving fails, so the next press tries to save the name again.
    edited = false
    await stream.read('tiktok', true)
    return ''
  }

  function saveAndConnect(): Promise<void> {
    return attempt(async () => {
      const wrong = await start()
      // A complaint from `start` ends this before any window is asked for. When all goes well, the
      // empty `wrong` is returned and the feedback stays blank.
      if (wrong || (await bridge.directTikTokNavigate('sign-in-if-needed'))) return wrong
      return 'TikTok started, but its sign-in window did not open. Use Open TikTok window below.'
    }, 'TikTok did not connect. Try again.')
  }

  function stop(): Promise<void> {
    return attempt(async () => {
      await stream.read('tiktok', false)
      return ''
    }, 'TikTok could not be stopped. Try again.')
  }

  function showWindow(action: TikTokWindowAction): Promise<void> {
    const work = async () => {
      // With TikTok already active its window is asked for straight away. Otherwise TikTok is
      // started first, under the same checks as Save and connect.
      const wrong = status.current?.activePlatforms.includes('tiktok') ? '' : await start()
      if (wrong || (await bridge.directTikTokNavigate(action))) return wrong
      // The press may have come from another page through `mend`, where this dialog's feedback
      // would not be seen.
      open()
      return 'The TikTok window did not open. Wait a moment and try again.'
    }
    return attempt(work, 'TikTok did not start. Try again.')
  }

  function openWindow(button: HTMLButtonElement, action: TikTokWindowAction): void {
    void onceAtATime(button, () => showWindow(action))
  }

  function open(): void {
    if (owner && !dialog.open) dialog.showModal()
  }

  async function forgetSignIn(): Promise<void> {
    const asker = owner
    // If the creator changed while the question stood open, the answer is dropped, since it would
    // otherwise act for somebody who wasn't asked.
    if (!(await frame.confirmInApp(FORGET)) || asker !== owner) return
    await attempt(async () => {
      // As a stop by the creator, which the running session leaves as it is.
      await stream.read('tiktok', false)
      return (await bridge.directTikTokNavigate('forget-sign-in'))
        ? 'TikTok sign-in forgotten on this computer. Press Save and connect to sign in again.'
        : 'Could not forget sign-in yet. Wait a moment and try again.'
    }, 'Could not forget TikTok sign-in. Please try again.')
  }

  function changeOwner(next: string, handle: string): void {
    owner = next
    // Silences an attempt that is still running for the previous creator, as its number no longer
    // matches.
    attempts += 1
    edited = false
    signInSeen = false
    // Closed directly and not through `dismiss`, because nobody asked for it and the focus must
    // not jump to what opened the dialog.
    dialog.close()
    feedback.say('')
    setValue(username, handle)
  }

  function draw(snapshot: BridgeStatus): void {
    const input = setupInput(snapshot)
    // Has to come first: a new owner clears `edited` and `signInSeen`, which the lines below rely
    // on.
    if (status.creator !== owner) changeOwner(status.creator, input.handle)
    if (!edited) setValue(username, input.handle)
    // The previous value goes back in, so the answer can rest on earlier snapshots as well as on
    // this one.
    signInSeen = directTikTokSignInSeen(signInSeen, input.state, input.active)
    view = directTikTokSetupView({ ...input, signedIn: signInSeen })
    setState(line, tones[view.key] ?? 'quiet', view.text)
    show(statusAction, view.action !== undefined)
    setText(statusAction, view.action?.label ?? '')
    const taking = input.active ? participationText(snapshot.directTikTok.participationState) : ''
    setText(participation, taking)
    show(participation, taking !== '')
    // Stopping stays possible while TikTok is wanted but not yet active, so a start that hasn't
    // got through can be called off.
    setFlag(disconnect, 'disabled', !input.active && !snapshot.wantedPlatforms.includes('tiktok'))
  }
  status.draw(draw)

  return {
    open,
    // Offers the action of the last drawing, and nothing when that view has none. The label and
    // the press belong to the same view, even if the status changes in between.
    mend() {
      const action = view?.action
      return action && { action: action.label, mend: () => showWindow(action.navigate) }
    },
    reset() {
      // Nothing is redrawn here; the cleared flag counts from the next `draw` on.
      signInSeen = false
    },
  }
}

function createStep(title: string, words: string): HTMLElement {
  return element(
    'li',
    {},
    element('div', {}, element('b', { text: title }), element('p', { class: 'help', text: words })),
  )
}
