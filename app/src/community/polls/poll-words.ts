import { counted } from '../../base/core/counted.ts'
import { percentOf } from './poll-on-stream.ts'
import type { PollView } from './shared-poll.ts'

const seconds = (until: number, now: number) => Math.max(0, Math.ceil((until - now) / 1000))

/** "Voting open · 45s left · 12 votes · Showing on stream" */
export function pollStanding({ status, endsAt, total, visible, hidesAt }: PollView, now = Date.now()): string {
  const shown = hidesAt === undefined ? 'Showing on stream' : `Results hide in ${seconds(hidesAt, now)}s`
  return [
    status === 'open' ? `Voting open · ${seconds(endsAt, now)}s left` : 'Voting closed',
    counted(total, 'vote'),
    visible ? shown : 'Hidden from stream',
  ].join(' · ')
}

/** The same in a few words: "45s left · 12 votes · Harbor leads" */
export function pollNote({ status, endsAt, total, visible, options }: PollView, now = Date.now()): string {
  const [first, second] = options.toSorted((one, other) => other.votes - one.votes)
  const open = status === 'open'
  return [
    open ? `${seconds(endsAt, now)}s left` : 'Voting closed',
    counted(total, 'vote'),
    !visible && 'Hidden',
    open && total > 0 && (first?.votes === second?.votes ? 'It’s a tie' : `${first?.label} leads`),
  ]
    .filter(Boolean)
    .join(' · ')
}

/** "2 votes · 67%" */
export const votesNote = (votes: number, total: number) => `${counted(votes, 'vote')} · ${percentOf(votes, total)}%`

export const showLabel = (poll: PollView | null | undefined) =>
  poll?.status === 'closed' ? 'Show results for 30s' : 'Show on stream'

export type PollButton = 'start' | 'close' | 'hide' | 'show'

/** Why a button can't be pressed; empty when it can. */
export function pollHindrance(button: PollButton, poll: PollView | null | undefined, on: boolean): string {
  if (!on && (button === 'start' || button === 'show')) return 'Enable Polls above first.'
  if (button === 'start') return poll?.status === 'open' ? 'A poll is already open. Close voting first.' : ''
  if (!poll) return 'Start a poll first.'
  if (button === 'close') return poll.status === 'closed' ? 'Voting is already closed.' : ''
  if (button === 'hide') return poll.visible ? '' : 'The poll is already hidden.'
  return poll.visible ? 'The poll is already showing.' : ''
}
