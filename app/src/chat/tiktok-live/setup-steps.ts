/*
 * Decides the one line and the one button that the TikTok setup shows. A bridge status is reduced
 * to a small input, which is tested from the most basic condition to the most specific: pairing,
 * activity, then the reader's state. States with fixed wording come from a table, and the rest
 * read as connecting. Apart from that, the result of a viewer's last command is put into words.
 * Nothing is stored here, so whoever wants the sign-in remembered must keep that flag and pass it
 * back in.
 */
import type { BridgeStatus } from '../../base/core/status.ts'
import { isTikTokHandle } from '../chat-readers/chat-platforms.ts'
import type { ParticipationState } from './participation.ts'

/** Milliseconds after which the last line of chat no longer shows that chat arrives. */
const LIVELY = 15 * 60_000

export interface DirectTikTokSetupInput {
  paired: boolean
  /** The saved channel; empty when there is none. */
  handle: string
  /** TikTok is being read. */
  active: boolean
  /**
   * A plain string, so an unfamiliar state is accepted and ends up as 'connecting'.
   */
  state: string
  /** TikTok asked for a sign-in since the reader started. */
  signedIn?: boolean
  chatArriving?: boolean
}

export interface DirectTikTokSetupView {
  /**
   * Names the situation, not the reader's state: several states share 'trouble'.
   */
  key: string
  text: string
  /** The one button that helps now. */
  action?: { label: string; navigate: 'show' | 'room' }
}

const reopen = { label: 'Reopen my LIVE page', navigate: 'room' } as const
const trouble = { key: 'trouble', text: 'TikTok chat is not coming through right now.', action: reopen }
const waiting = 'Waiting for your TikTok LIVE to start.'

/**
 * Holds only states whose text is fixed. 'observing' and 'waiting-for-live' are missing because
 * their text depends on other input too.
 */
const views: Record<string, DirectTikTokSetupView> = {
  'sign-in': {
    key: 'sign-in',
    text: 'TikTok is asking you to sign in.',
    action: { label: 'Show sign-in window', navigate: 'show' },
  },
  'live-wait-ended': {
    key: 'live-wait-ended',
    text: 'Tavrin stopped waiting for your LIVE. Once your LIVE is on in TikTok, reopen your LIVE page.',
    action: reopen,
  },
  'other-page': { key: 'other-page', text: 'The TikTok window is on another page.', action: reopen },
  'capture-stalled': trouble,
  'capture-unavailable': trouble,
  'observer-failed': trouble,
  'page-unavailable': trouble,
  closed: trouble,
  unavailable: trouble,
}

/** The one line that says how TikTok stands, and what to press. */
export function directTikTokSetupView(input: DirectTikTokSetupInput): DirectTikTokSetupView {
  const { paired, handle, active, state, signedIn, chatArriving } = input
  // The order matters: an unpaired computer is told so whatever the reader's state, and a reader
  // that isn't active never gets as far as the state checks.
  if (!paired) return { key: 'not-paired', text: 'Connect this computer to your QIV account to set up TikTok.' }
  // A handle of blanks counts as none, so it falls through to 'not-set-up'.
  if (!active && handle.trim()) return { key: 'stopped', text: 'Stopped. Press Save and connect to start again.' }
  if (!active) return { key: 'not-set-up', text: 'Not set up yet.' }
  // Observing the page isn't enough to claim that chat is read; a recent line must have arrived as
  // well.
  if (state === 'observing' && chatArriving) return { key: 'reading', text: 'Reading your TikTok LIVE ✓' }
  if (state === 'observing') {
    const text = 'Ready ✓ · Your TikTok chat shows on your Live screen once your LIVE is on and people chat.'
    return { key: 'ready', text }
  }
  if (state === 'waiting-for-live') return { key: state, text: signedIn ? `Signed in ✓ · ${waiting}` : waiting }
  // The own-property check keeps a state such as 'toString' from finding an inherited function.
  // States without an entry, such as 'opening' or 'recovering', get the connecting line.
  return (Object.hasOwn(views, state) && views[state]) || { key: 'connecting', text: 'Connecting to TikTok…' }
}

/** The channel as it is saved; empty for anything that is no TikTok username. */
export function directTikTokHandle(typed: unknown): string {
  const handle = typeof typed === 'string' ? typed.trim().replace(/^@/, '') : ''
  return isTikTokHandle(handle) ? handle : ''
}

/**
 * Meant to be called with its own last answer: once true it stays true while TikTok is read, and a
 * stop clears it.
 */
export function directTikTokSignInSeen(before: boolean, state: string, running: boolean): boolean {
  return running && (before || state === 'sign-in')
}

export function tiktokChatArriving(lastMessageAt: string | undefined, now = Date.now()): boolean {
  const age = now - Date.parse(lastMessageAt ?? '')
  return age >= 0 && age < LIVELY
}

/**
 * Leaves signedIn unset, because it depends on earlier states and one status holds only the
 * present one.
 */
export function setupInput({
  paired,
  directTikTok,
  activePlatforms,
  readerHealth,
}: BridgeStatus): DirectTikTokSetupInput {
  return {
    paired,
    handle: directTikTok.handle,
    active: activePlatforms.includes('tiktok'),
    state: directTikTok.state,
    chatArriving: tiktokChatArriving(readerHealth.tiktok?.lastMessageAt),
  }
}

/** What became of the last command; ordinary lines need no words. */
const participation: Partial<Record<ParticipationState, string>> = {
  'identity-unavailable': 'TikTok showed a viewer without their username, who can’t join games or giveaways.',
  'delivery-unconfirmed': 'QIV didn’t confirm a viewer’s message for games and giveaways.',
  'game-output-queued': 'A viewer’s game command was accepted.',
  'drop-entered': 'A viewer joined the points drop.',
  'drop-already-entered': 'A viewer had already joined the points drop.',
  'game-paused': 'A viewer’s game command came while games are paused.',
  'entry-closed': 'A viewer’s game command came after entries closed.',
  'games-disabled': 'A viewer used a game command, but games are off.',
}

/**
 * A state without a sentence gives '', so the caller gets a string for ordinary lines too.
 */
export function participationText(state: unknown): string {
  return participation[state as ParticipationState] ?? ''
}
