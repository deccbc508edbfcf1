/*
 * Puts the reader's state into words for the creator and turns a raw viewer count into a reading
 * that can expire. A state goes through a partial table to a health and a line, with a fallback
 * where the table has no entry. The predicates sort the same states by what they mean for the
 * viewer count, for the LIVE and for the reader itself. Nothing is remembered between calls.
 */
import type { ChatFailureCategory, ChatReaderState } from '../../base/core/status.ts'
import type { DirectTikTokReaderState, TikTokViewerReading } from '../tiktok/observations.ts'

/** Milliseconds for which a count of viewers is current. */
export const FRESH_VIEWERS = 90_000

interface Told {
  health: ChatReaderState
  /** What the creator reads. */
  line: string
  /**
   * Set for 'waiting-for-live' alone; the other entries leave it out.
   */
  reason?: ChatFailureCategory
}

/**
 * Shared by three states whose health differs: a stalled capture still counts as connecting, the
 * other two as unavailable.
 */
const NOT_STARTED = 'TikTok chat did not start. In Direct TikTok setup, use Reopen my LIVE page.'

const off: Told = { health: 'off', line: 'TikTok chat is off.' }

/**
 * Partial, so a state may lack an entry without a type error; it then reads as off.
 */
const told: Partial<Record<DirectTikTokReaderState, Told>> = {
  observing: {
    health: 'waiting',
    line: 'Direct TikTok is observing the page. Delivery completeness remains unverified.',
  },
  opening: { health: 'connecting', line: 'Your TikTok LIVE page is opening.' },
  navigating: { health: 'connecting', line: 'Your TikTok LIVE page is loading.' },
  recovering: { health: 'connecting', line: 'Your TikTok LIVE page is being opened again.' },
  'capture-stalled': { health: 'connecting', line: NOT_STARTED },
  'sign-in': { health: 'unavailable', line: 'Sign in in the Direct TikTok window, then return to your LIVE.' },
  'waiting-for-live': {
    health: 'waiting',
    line: 'Waiting for your TikTok LIVE. Tavrin connects automatically when you go live.',
    reason: 'stream_unavailable',
  },
  'live-wait-ended': {
    health: 'unavailable',
    line: 'Tavrin stopped waiting for your TikTok LIVE. When you are live, use Reopen my LIVE page.',
  },
  'other-page': {
    health: 'unavailable',
    line: 'Direct TikTok is on another page. Use Reopen my LIVE page to resume reading; collected statistics are kept.',
  },
  'page-unavailable': {
    health: 'unavailable',
    line: 'Your TikTok LIVE page could not be loaded. The app tries again by itself.',
  },
  'capture-unavailable': { health: 'unavailable', line: NOT_STARTED },
  'observer-failed': { health: 'unavailable', line: NOT_STARTED },
}

export function toldOf(state: DirectTikTokReaderState): Told {
  return told[state] ?? off
}

/** A short interruption, over which the last count of viewers is kept. */
export function directViewerHeld(state: DirectTikTokReaderState): boolean {
  // 'capture-unavailable' isn't among them although it shows the same line as 'capture-stalled'.
  return state === 'capture-stalled' || state === 'recovering' || state === 'navigating'
}

/** The page is there, and says that its creator isn't live. */
export function showsNoLive(state: DirectTikTokReaderState): boolean {
  return state === 'waiting-for-live' || state === 'live-wait-ended'
}

/** Reading has ended until somebody starts it again. */
export function readingEnded(state: DirectTikTokReaderState): boolean {
  // None of these three has an entry in the table above, so toldOf reports chat as off for them.
  return state === 'stopped' || state === 'closed' || state === 'unavailable'
}

export function directViewerReading(text: string, at: string, now = Date.now()): TikTokViewerReading {
  // An empty time parses to NaN, which makes the comparison false. A count taken 60 seconds ago is
  // fresh (60,000 < 90,000); at exactly 90 seconds it no longer is.
  const fresh = text !== '' && now - Date.parse(at) < FRESH_VIEWERS
  // Spreading '' or false adds nothing, so absent values leave no field behind. A stale reading
  // keeps its checkedAt but loses its text.
  return {
    platform: 'tiktok',
    source: 'direct-tiktok',
    status: fresh ? 'live' : 'unavailable',
    ...(at && { checkedAt: at }),
    ...(fresh && { displayText: text }),
  }
}
