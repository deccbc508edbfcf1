/*
 * Puts a poll's state into the short texts and button hints of its controls. The functions keep no
 * state and work from the view they are given, with the clock deciding whether an open poll is
 * already being counted.
 */
import { counted } from '../../base/core/counted.ts'
import { percentOf } from './poll-on-stream.ts'
import { isCounting, type PollView } from './shared-poll.ts'

/**
 * Rounded up and never below 0: 44.2 seconds are told as 45, and a moment that has passed as 0.
 */
const seconds = (until: number, now: number) => Math.max(0, Math.ceil((until - now) / 1000))

/** "Voting open · 45s left · 12 votes · Showing on stream". It says nothing of the stream where nobody can see it. */
export function pollStanding(poll: PollView, isSeen: boolean, now = Date.now()): string {
  const { status, endsAt, total, visible, hidesAt } = poll
  const open = isCounting(poll, now) ? 'Counting the votes…' : `Voting open · ${seconds(endsAt, now)}s left`
  const shown = hidesAt === undefined ? 'Showing on stream' : `Results hide in ${seconds(hidesAt, now)}s`
  // Where the stream can't be seen, the last part is `false` and the filter drops it; a hidden
  // poll is still called hidden.
  return [
    status === 'open' ? open : 'Voting closed',
    counted(total, 'vote'),
    visible ? isSeen && shown : 'Hidden from stream',
  ]
    .filter(Boolean)
    .join(' · ')
}

/** The same in a few words: "12 votes · leading: Harbor" */
export function pollNote({ status, total, options }: Pick<PollView, 'status' | 'total' | 'options'>): string {
  const votes = counted(total, 'vote')
  if (status === 'closed') return `Closed · ${votes}`
  // `toSorted` leaves the poll's own order alone and is stable, so of two equal answers the
  // earlier one is named.
  const [leader] = options.toSorted((one, other) => other.votes - one.votes)
  return total > 0 && leader ? `${votes} · leading: ${leader.label}` : votes
}

/** "2 votes · 67%" */
export const votesNote = (votes: number, total: number) => `${counted(votes, 'vote')} · ${percentOf(votes, total)}%`

export const showLabel = (poll: PollView | null | undefined) =>
  poll?.status === 'closed' ? 'Show results for 30s' : 'Show on stream'

export type PollButton = 'start' | 'close' | 'hide' | 'show'

/** Why a button can't be pressed; empty when it can. */
export function pollHindrance(button: PollButton, poll: PollView | null | undefined, on: boolean): string {
  if (!on && (button === 'start' || button === 'show')) return 'Enable Polls above first.'
  // A poll being counted still has the status "open", so this must come before the checks of the
  // status. Hiding and showing stay possible meanwhile.
  if (poll && isCounting(poll) && (button === 'start' || button === 'close')) return 'The votes are being counted.'
  // Starting is settled before the check for a missing poll, as it is the one button that needs
  // none.
  if (button === 'start') return poll?.status === 'open' ? 'A poll is already open. Close voting first.' : ''
  if (!poll) return 'Start a poll first.'
  if (button === 'close') return poll.status === 'closed' ? 'Voting is already closed.' : ''
  if (button === 'hide') return poll.visible ? '' : 'The poll is already hidden.'
  return poll.visible ? 'The poll is already showing.' : ''
}
