/*
 * Builds the form that sends one message to several chats and keeps its controls in step with the
 * connection status. Typing, ticking an option, changing creator and finishing a send lead to
 * syncChatComposer, which recomputes the destinations, the blocking reason and the disabled flags
 * from current state. Submitting hands the text to MessageSending, whose outcomes or error become
 * the result line. Draft, ticks and TikTok account belong to one creator and are dropped when
 * another is selected. Changes in the status or view objects are not observed here, so the caller
 * has to run syncChatComposer after them.
 */
import './composer.css'
import { friendlyBridgeError } from '../../../../base/core/bridge-error.ts'
import { platformNames } from '../../../../base/core/platforms.ts'
import {
  createButton,
  element,
  setClass,
  setFlag,
  setState,
  setText,
  show,
} from '../../../../base/page-tools/window/index.ts'
import type { ChatView, StatusView } from '../../../../base/window-shell/window/index.ts'
import type { ChatResponseRequest } from '../../../chat-readers/bridge.ts'
import { optionalDestinationsShown, platformsSetUp } from '../../../chat-readers/chat-platforms.ts'
import {
  type ChatBroadcast,
  type ChatOutcome,
  type Delivery,
  type OptionalChatSending,
  writableChats,
} from '../../chat-broadcast.ts'
import { composerHelp, destinationsText, obstacles, refusalAdvice, resendAdvice } from './composer-texts.ts'
import { MessageSending } from './message-sending.ts'
import { type CheckTikTokAccount, createTikTokAccount } from './tiktok-account.ts'

export interface ComposerOptions {
  status: StatusView
  view: ChatView
  sendChatResponse(request: ChatResponseRequest): Promise<Delivery>
  /** Absent until Direct TikTok has started. */
  checkTikTokAccount(): CheckTikTokAccount | undefined
}

export interface ChatComposer {
  readonly root: HTMLElement
  /** Knows the creator's own lines when they come back through the readers. */
  readonly broadcast: Pick<ChatBroadcast, 'isOwnEcho' | 'follow'>
  resetChatComposerScope(creator: string): void
  syncChatComposer(): void
}

function createOption(label: string): { root: HTMLLabelElement; box: HTMLInputElement } {
  const box = element('input', { type: 'checkbox' })
  return { root: element('label', { class: 'composerOption' }, box, label), box }
}

/**
 * An unconfirmed delivery shows as 'waiting' whatever `sent` says; otherwise `sent` decides
 * between 'good' and 'bad'.
 */
function createOutcome({ platform, sent, detail, unconfirmed }: ChatOutcome): HTMLElement {
  const outcome = element('span', { class: 'state' })
  const state = sent ? 'good' : 'bad'
  setState(outcome, unconfirmed ? 'waiting' : state, `${platformNames[platform]}: ${detail}`)
  return outcome
}

/** The creator's line to every chat at once. Each chat says for itself how it went. */
export function createComposer(parts: ComposerOptions): ChatComposer {
  const { status, view, checkTikTokAccount } = parts
  const text = element('textarea', {
    id: 'broadcastText',
    rows: 1,
    placeholder: 'Write to your chats',
    'aria-label': 'Message to your chats',
  })
  // The click handler is empty because the button is of type submit: a click reaches the form's
  // submit listener, the same path Enter takes.
  const send = createButton('Send to all', 'primary', () => {}, { type: 'submit' })
  const youtube = createOption('Include YouTube')
  const tiktok = createOption('Include TikTok')
  const options = element('div', { class: 'composerOptions' }, youtube.root, tiktok.root)
  const destinations = element('p')
  const availability = element('p', { role: 'status' })
  const result = element('p', { id: 'broadcastResult', role: 'status' })
  const root = element(
    'form',
    { id: 'chatComposer', 'data-needs-pairing': '' },
    element('div', { class: 'composerLine' }, text, send),
    element('div', { class: 'composerNotes' }, destinations, options),
    element(
      'div',
      { class: 'composerWords' },
      element('p', { class: 'help composerHelp', text: composerHelp }),
      element('div', {}, availability, result),
    ),
  )

  const account = createTikTokAccount(syncChatComposer)
  // The creator the draft, ticks and account belong to; empty until a first one is known.
  let owner = ''
  const sending = new MessageSending({ sendChatResponse: parts.sendChatResponse, released: endHold })
  /** The result line already says why the text is held. */
  let explained = false

  // True while the chat view still shows another creator than the status names. Typing and sending
  // stay blocked for that time.
  const isChanging = () => view.chatViewCreator !== status.creator
  const writableNow = () => writableChats(status.current?.connectedPlatforms ?? [], optionalChatSending())

  // Read afresh on each call. A ticked TikTok box does not count until the account check has
  // produced a name, and without a status both ready flags are false.
  function optionalChatSending(): OptionalChatSending {
    const { paired, connectedPlatforms, livePlatforms, tiktokSource, directTikTok } = status.current ?? {}
    return {
      youtube: youtube.box.checked,
      youtubeReady: Boolean(connectedPlatforms?.includes('youtube') && livePlatforms?.includes('youtube')),
      tiktok: tiktok.box.checked && account.name !== '',
      tiktokReady: Boolean(paired && tiktokSource === 'direct' && directTikTok?.connected && checkTikTokAccount()),
    }
  }

  // Unticks a platform as soon as it stops being ready or shown, so its return needs a new tick
  // from the creator. TikTok also loses its checked account then.
  function syncOptions(): void {
    const { youtubeReady, tiktokReady } = optionalChatSending()
    const shown = optionalDestinationsShown(status.current)
    if (!youtubeReady || !shown.youtube) youtube.box.checked = false
    if (!tiktokReady || !shown.tiktok) {
      tiktok.box.checked = false
      account.forget()
    }
    show(youtube.root, shown.youtube)
    show(tiktok.root, shown.tiktok)
    show(options, shown.youtube || shown.tiktok)
    setFlag(youtube.box, 'disabled', sending.underWay || !youtubeReady)
    setFlag(tiktok.box, 'disabled', sending.underWay || account.checking || !tiktokReady)
  }

  // Returns the first reason that applies, or '' when nothing blocks sending. Being unpaired thus
  // hides an offline service, and a missing destination hides a held text.
  function obstacle(nowhere: boolean): string {
    const { paired, serverOnline } = status.current ?? {}
    if (!paired) return obstacles.unpaired
    if (isChanging()) return obstacles.changing
    if (!serverOnline) return obstacles.offline
    if (account.checking) return obstacles.checking
    // The assertion holds because `paired` was truthy above, so a status exists. The joined list
    // equals 'rumble' when that is the sole platform set up; ['rumble', 'kick'] gives
    // 'rumble,kick' and the general text.
    if (nowhere) return platformsSetUp(status.current!).join() === 'rumble' ? obstacles.readOnly : obstacles.nowhere
    // While a message is being sent its text is held too, which needs no warning.
    return sending.holds(text.value) && !sending.underWay ? obstacles.held : ''
  }

  // The order matters: the scope is reset and stale ticks are removed before the destinations are
  // computed, otherwise a platform that has just dropped out could still be listed.
  function syncChatComposer(): void {
    resetChatComposerScope(status.creator)
    syncOptions()
    const chats = writableNow()
    const trouble = obstacle(chats.length === 0)
    setText(destinations, destinationsText(chats, account.name, !options.hidden))
    setText(availability, trouble)
    // Until something waits to be sent, the header says enough.
    setClass(availability, 'toldByHeader', text.value.trim() === '')
    show(availability, trouble !== '' && !(explained && trouble === obstacles.held))
    setFlag(text, 'disabled', sending.underWay || !status.creator || isChanging())
    setFlag(send, 'disabled', sending.underWay || trouble !== '' || text.value.trim() === '')
    setText(send, sending.underWay ? 'Sending…' : 'Send to all')
  }

  /** What the result says of the hold is no longer true, and the chat needs its room. */
  function endHold(): void {
    setText(result, '')
    syncChatComposer()
  }

  // Repeated calls for the same creator do nothing, which lets syncChatComposer call this every
  // time. Going from '' to 'a' leaves the draft and result alone; going from 'a' to 'b' clears
  // them.
  function resetChatComposerScope(creator: string): void {
    if (creator === owner) return
    if (owner) {
      text.value = ''
      setText(result, '')
    }
    owner = creator
    youtube.box.checked = false
    tiktok.box.checked = false
    account.forget()
    sending.forget()
  }

  // One failed chat is enough to keep the text in the field and add the advice: with one of two
  // chats sent, the draft stays; with both sent, it is emptied.
  function showOutcomes(outcomes: readonly ChatOutcome[]): void {
    explained = outcomes.some(({ sent }) => !sent)
    // Each outcome gets a dot before it and the first dot is cut off below: dot, A, dot, B becomes
    // A, dot, B.
    const parts = outcomes.flatMap((outcome) => [
      element('span', { class: 'composerDot', text: ' · ' }),
      createOutcome(outcome),
    ])
    result.replaceChildren(...parts.slice(1), explained ? resendAdvice : '')
    if (!explained) text.value = ''
  }

  function showRefusal(error: unknown): void {
    explained = true
    setText(result, friendlyBridgeError(error, 'Delivery could not be confirmed.') + refusalAdvice)
  }

  // Focus is taken before the sync, since a field that the sync disables can no longer receive it.
  function showBegin(): void {
    explained = false
    // The window returns the focus to the field once it is enabled again, for the next message.
    text.focus()
    syncChatComposer()
    setText(result, 'Sending to your connected chats…')
  }

  // The creator is remembered before waiting, because another may be selected meanwhile. Outcomes
  // and errors of the earlier creator are then not shown, and the new draft is left untouched.
  async function submit(): Promise<void> {
    const { creator } = status
    const isCurrent = () => status.creator === creator
    try {
      const outcomes = await sending.send(text.value, {
        sender: { expectedCreatorId: creator, ...(account.name && { expectedTikTokAccount: account.name }) },
        platforms: status.current?.connectedPlatforms ?? [],
        optional: optionalChatSending(),
        begun: showBegin,
      })
      if (isCurrent()) showOutcomes(outcomes)
    } catch (error) {
      if (isCurrent()) showRefusal(error)
    }
    // Runs after success and failure alike, so the button and field follow the sending state
    // again.
    syncChatComposer()
  }

  // Ticking the box starts an account check; unticking it, or having no checker, forgets the
  // account. A failed check takes the tick back and puts the reason in the result line.
  async function includeTikTok(): Promise<void> {
    const ask = checkTikTokAccount()
    if (!tiktok.box.checked || !ask) account.forget()
    else {
      const failure = await account.check(ask, status.creator)
      if (failure) {
        tiktok.box.checked = false
        setText(result, friendlyBridgeError(failure, 'The TikTok account could not be checked. Try again.'))
      }
    }
    syncChatComposer()
  }

  root.addEventListener('submit', (event) => {
    event.preventDefault()
    // requestSubmit, used for Enter, fires this event even while the button is disabled, so the
    // button's state has to be tested here.
    if (!send.disabled) void submit()
  })
  text.addEventListener('input', syncChatComposer)
  text.addEventListener('keydown', (event) => {
    // While a word is still being composed, Enter only accepts it.
    if (event.key !== 'Enter' || event.shiftKey || event.isComposing) return
    event.preventDefault()
    root.requestSubmit()
  })
  youtube.box.addEventListener('change', syncChatComposer)
  tiktok.box.addEventListener('change', () => void includeTikTok())

  return {
    root,
    broadcast: sending.broadcast,
    resetChatComposerScope,
    syncChatComposer,
  }
}
