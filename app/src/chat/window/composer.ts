/*
 * Lets the creator write one line to their connected chats and shows for each chat how it went.
 * Nearly every event ends in syncChatComposer, which derives the destinations, the obstacle and
 * the disabled states from the current status, the ticked boxes and the local state. Submitting
 * holds the text and fixes the sender before the broadcast starts, then shows the outcomes if the
 * creator is still the same. Ticking TikTok first runs an account check, and TikTok counts as a
 * destination once that has named an account. Draft, ticks and hold belong to one creator and are
 * reset when another is selected.
 */
import type { ChatResponseRequest } from '../../chat-readers/bridge.ts'
import { optionalDestinationsShown } from '../../chat-readers/chat-platforms.ts'
import { platformNames } from '../../core/platforms.ts'
import { friendlyBridgeError } from '../../window-shell/bridge-error.ts'
import {
  createButton,
  element,
  type StatusView,
  setClass,
  setFlag,
  setText,
  show,
} from '../../window-shell/window/index.ts'
import {
  type ChatBroadcast,
  type ChatOutcome,
  LONGEST_CHAT_LINE,
  type OptionalChatSending,
  writableChats,
} from '../chat-broadcast.ts'
import type { ChatView } from './chat-view.ts'

/** For so long the same text isn't sent again, since nobody may know yet whether it arrived. */
const HOLD = 120_000

const help =
  'YouTube and TikTok stay off until you tick them for this session (YouTube needs a live stream). Each chat reports whether your message was sent.'
const resend =
  ' Check those chats before resending. The same text can be sent again after two minutes; nothing is retried automatically.'
const sentences = {
  unpaired: 'Connect this computer before sending chat.',
  changing: 'Updating the selected creator. Please wait before sending.',
  offline: 'QIV service is unavailable. Your draft stays here; sending will be available when the connection returns.',
  checking: 'Checking the signed-in TikTok account…',
  nowhere: 'Choose an available sending destination.',
  held: 'Check the destination chats before sending this text again. It is held for two minutes after an attempt to avoid duplicates.',
  noneChosen:
    'No sending destinations selected. Connect Twitch or Kick, or enable an available YouTube or TikTok destination below.',
  noneYet: 'No sending destinations yet. Connect a platform in Connection Center to send chat.',
}

/** Finds out which TikTok account is signed in, and whether it may write; throws the reason why not. */
export type CheckTikTokAccount = (creator: string) => Promise<string>

export interface ComposerParts {
  status: StatusView
  view: ChatView
  broadcast: ChatBroadcast
  /** Absent until Direct TikTok has started. */
  checkTikTokAccount(): CheckTikTokAccount | undefined
}

export interface ChatComposer {
  readonly root: HTMLElement
  /** As whom the line under way is sent: nobody else may become its sender before it arrives. */
  readonly sender: Pick<ChatResponseRequest, 'expectedCreatorId' | 'expectedTikTokAccount'>
  resetChatComposerScope(creator: string): void
  syncChatComposer(): void
}

/**
 * The trimmed text of the last attempt, and the time in milliseconds since the epoch at which it
 * may go again.
 */
interface Held {
  text: string
  until: number
}

function createOption(label: string): { root: HTMLLabelElement; box: HTMLInputElement } {
  const box = element('input', { type: 'checkbox' })
  return { root: element('label', { class: 'composerOption' }, box, label), box }
}

/** The creator's line to every chat at once. Each chat says for itself how it went. */
export function createComposer({ status, view, broadcast, checkTikTokAccount }: ComposerParts): ChatComposer {
  const text = element('textarea', {
    id: 'broadcastText',
    rows: 1,
    placeholder: 'Write to your chats',
    'aria-label': 'Message to your chats',
  })
  // The click handler is empty because a submit button already raises the form's submit event,
  // where the sending starts.
  const send = createButton('Send to all', 'primary', () => {}, { type: 'submit' })
  const youtube = createOption('Include YouTube')
  const tiktok = createOption('Include TikTok')
  const options = element('div', { class: 'composerOptions' }, youtube.root, tiktok.root)
  const destinations = element('p', { class: 'composerDestinations' })
  const availability = element('p', { class: 'composerAvailability', role: 'status' })
  const result = element('p', { id: 'broadcastResult', class: 'composerResult', role: 'status' })
  const root = element(
    'form',
    { id: 'chatComposer' },
    element('div', { class: 'composerLine' }, text, send),
    element('div', { class: 'composerNotes' }, destinations, options),
    availability,
    result,
    element('p', { class: 'help composerHelp', text: help }),
  )

  // The creator to whom draft, ticks and hold belong; empty until the first one is known.
  let owner = ''
  let sending = false
  /** The result says already why the text is held. */
  let missed = false
  let sender: ChatComposer['sender'] = { expectedCreatorId: '' }
  let held: Held = { text: '', until: 0 }
  let holdEnds: ReturnType<typeof setTimeout> | undefined
  // The TikTok account that the last check named. It is emptied when the box changes, when TikTok
  // stops being ready or when the creator changes.
  let account = ''
  /** The account check that counts; a new one, or none, makes an older one's answer void. */
  let check: symbol | undefined

  // Compares trimmed text, so a space at the end doesn't get round the hold, while any other
  // change to the words frees the line at once.
  const isHeld = () => text.value.trim() === held.text && Date.now() < held.until

  function forgetAccount(): void {
    account = ''
    check = undefined
  }

  // Ready tells whether a platform could be written to now, the other flag whether the creator
  // wants it. For TikTok a tick isn't enough: until the check has named an account it counts as
  // not wanted.
  function optionalChatSending(): OptionalChatSending {
    const { paired, connectedPlatforms, livePlatforms, tiktokSource, directTikTok } = status.current ?? {}
    return {
      youtube: youtube.box.checked,
      youtubeReady: Boolean(connectedPlatforms?.includes('youtube') && livePlatforms?.includes('youtube')),
      tiktok: tiktok.box.checked && account !== '',
      tiktokReady: Boolean(paired && tiktokSource === 'direct' && directTikTok?.connected && checkTikTokAccount()),
    }
  }

  function syncOptions(): void {
    const { youtubeReady, tiktokReady } = optionalChatSending()
    const shown = optionalDestinationsShown(status.current)
    // A platform that stops being ready loses its tick, so it doesn't silently become a
    // destination again when it returns.
    if (!youtubeReady || !shown.youtube) youtube.box.checked = false
    if (!tiktokReady || !shown.tiktok) {
      tiktok.box.checked = false
      // This also voids a check still under way, whose answer would otherwise set an account for
      // an unticked box.
      forgetAccount()
    }
    show(youtube.root, shown.youtube)
    show(tiktok.root, shown.tiktok)
    show(options, shown.youtube || shown.tiktok)
    setFlag(youtube.box, 'disabled', sending || !youtubeReady)
    setFlag(tiktok.box, 'disabled', sending || check !== undefined || !tiktokReady)
  }

  // Reads whether the options are hidden to choose between the two empty sentences, so syncOptions
  // has to run first.
  function destinationsText(chats: readonly string[]): string {
    if (chats.length === 0) return options.hidden ? sentences.noneYet : sentences.noneChosen
    const names = writableNow().map((platform) => platformNames[platform])
    const as = account && chats.includes('tiktok') ? ` · TikTok account: @${account}` : ''
    return `To: ${names.join(', ')}${as} · ${LONGEST_CHAT_LINE} characters max.`
  }

  const writableNow = () => writableChats(status.current?.connectedPlatforms ?? [], optionalChatSending())

  /** Why nothing can be sent, the most telling reason first. */
  function obstacle(nowhere: boolean): string {
    const { paired, serverOnline } = status.current ?? {}
    if (!paired) return sentences.unpaired
    if (view.chatViewCreator !== status.creator) return sentences.changing
    if (!serverOnline) return sentences.offline
    if (check) return sentences.checking
    if (nowhere) return sentences.nowhere
    return isHeld() ? sentences.held : ''
  }

  // Brings the whole form in line with the present state and can be called at any time. The scope
  // is reset first, then the options, since the destinations and the obstacle are computed from
  // what those two leave behind.
  function syncChatComposer(): void {
    resetChatComposerScope(status.creator)
    syncOptions()
    const chats = writableNow()
    const trouble = obstacle(chats.length === 0)
    setText(destinations, destinationsText(chats))
    setText(availability, trouble)
    // After a failed attempt the result line already explains the hold, so the same reason isn't
    // shown twice. The send button stays disabled all the same.
    show(availability, trouble !== '' && !(trouble === sentences.held && missed))
    // An offline service or a missing destination doesn't lock the text, so the creator can go on
    // writing the draft.
    setFlag(text, 'disabled', sending || !status.creator || view.chatViewCreator !== status.creator)
    setFlag(send, 'disabled', sending || trouble !== '' || text.value.trim() === '')
    setText(send, sending ? 'Sending…' : 'Send to all')
  }

  // Does nothing for the same creator, which lets every sync call it. When the first creator
  // arrives a draft is kept; from then on a change empties draft and result, so one creator's
  // words can't go out under another's name.
  function resetChatComposerScope(creator: string): void {
    if (creator === owner) return
    if (owner) {
      text.value = ''
      setText(result, '')
    }
    owner = creator
    youtube.box.checked = false
    tiktok.box.checked = false
    forgetAccount()
    // The hold goes too: the same text from another creator is no duplicate.
    held = { text: '', until: 0 }
    clearTimeout(holdEnds)
  }

  // One chat that didn't get the line is enough to keep the draft and add the advice on resending.
  // With Twitch sent and Kick refused, for example, the text stays and is held; with both sent it
  // is emptied.
  function showOutcomes(outcomes: readonly ChatOutcome[]): void {
    missed = outcomes.some(({ sent }) => !sent)
    const parts = outcomes.flatMap(({ platform, sent, detail, unconfirmed }, index) => {
      const outcome = element('span', { class: 'state', text: `${platformNames[platform]}: ${detail}` })
      // Unconfirmed is looked at first, so such an outcome is shown as waiting whatever its sent
      // flag says.
      setClass(outcome, unconfirmed ? 'waiting' : sent ? 'good' : 'bad', true)
      return index > 0 ? [' · ', outcome] : [outcome]
    })
    result.replaceChildren(...parts, missed ? resend : '')
    if (!missed) text.value = ''
  }

  // For a broadcast that threw as a whole, with no outcome for any single chat. The draft stays,
  // and the result gives the reason for the hold.
  function showRefusal(error: unknown): void {
    missed = true
    const sentence = friendlyBridgeError(error, 'Delivery could not be confirmed.')
    setText(
      result,
      `${sentence} Check your chats before resending; the same text is held for two minutes to avoid duplicates.`,
    )
  }

  // Hold, sender and the sending flag are set before the first wait, so a second submit finds the
  // button disabled and the broadcast finds the sender ready.
  async function submit(): Promise<void> {
    const { creator } = status
    const isCurrent = () => status.creator === creator
    // The hold starts with the attempt and not with its answer, so it also covers a line whose
    // fate stays unknown.
    held = { text: text.value.trim(), until: Date.now() + HOLD }
    sender = { expectedCreatorId: creator, ...(account && { expectedTikTokAccount: account }) }
    clearTimeout(holdEnds)
    // Nothing else need happen when the hold runs out, so a timer redraws the form. It fires one
    // millisecond late, at 120,001, because the text counts as held while the time is below the
    // limit.
    holdEnds = setTimeout(syncChatComposer, HOLD + 1)
    sending = true
    syncChatComposer()
    missed = false
    setText(result, 'Sending to your connected chats…')
    try {
      const platforms = status.current?.connectedPlatforms ?? []
      const outcomes = await broadcast.send(platforms, text.value, optionalChatSending())
      // An answer that comes after a change of creator isn't shown, since result and draft now
      // belong to somebody else.
      if (isCurrent()) showOutcomes(outcomes)
    } catch (error) {
      if (isCurrent()) showRefusal(error)
    }
    sending = false
    // The text field is disabled while sending and can't take the focus then, so it is enabled
    // again first.
    syncChatComposer()
    if (isCurrent()) text.focus()
  }

  // Runs on each change of the TikTok box. Unticking simply forgets the account; ticking asks for
  // it and blocks sending until the answer is there.
  async function checkAccount(): Promise<void> {
    forgetAccount()
    const ask = tiktok.box.checked ? checkTikTokAccount() : undefined
    if (!ask) return syncChatComposer()
    // Each check gets its own symbol. If the box, the readiness or the creator changes meanwhile,
    // the symbol no longer matches and the late answer is ignored.
    const asked = Symbol('account check')
    check = asked
    syncChatComposer()
    try {
      const actor = await ask(status.creator)
      if (check === asked) account = actor
    } catch (error) {
      // A failed check that no longer counts must not untick the box or write over the result.
      if (check !== asked) return
      tiktok.box.checked = false
      setText(result, friendlyBridgeError(error, 'The TikTok account could not be checked. Try again.'))
    }
    if (check !== asked) return
    check = undefined
    syncChatComposer()
  }

  root.addEventListener('submit', (event) => {
    event.preventDefault()
    // Enter reaches this through requestSubmit, which raises the event even when the button is
    // disabled, so the obstacles have to be checked here.
    if (!send.disabled) void submit()
  })
  text.addEventListener('input', syncChatComposer)
  // Enter sends and Shift+Enter starts a new line. The default is prevented, or the line break
  // would also land in the draft.
  text.addEventListener('keydown', (event) => {
    // While a word is still being composed, Enter only accepts it.
    if (event.key !== 'Enter' || event.shiftKey || event.isComposing) return
    event.preventDefault()
    root.requestSubmit()
  })
  youtube.box.addEventListener('change', syncChatComposer)
  tiktok.box.addEventListener('change', () => void checkAccount())

  return {
    root,
    // A getter, because each submit puts a new object in place and a copied property would keep
    // the first, empty sender.
    get sender() {
      return sender
    },
    resetChatComposerScope,
    syncChatComposer,
  }
}
