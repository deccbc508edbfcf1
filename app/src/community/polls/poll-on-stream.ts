import { isCount, label, list, record } from '../../base/core/normalize.ts'
import { type PollView, pollBounds } from './shared-poll.ts'

/** The live part that holds the poll while the stream shows it. */
export const STREAM_POLL = 'poll'

export interface PollOnStream extends Pick<PollView, 'question' | 'options' | 'total' | 'status' | 'endsAt'> {
  /** The places of the leading answers, once voting has ended. */
  leading: readonly number[]
  /** Votes are missing, so nobody has won. */
  incomplete: boolean
  /** Some chat is being read, so viewers can vote. */
  heard: boolean
}

export function normalizePollOnStream(value: unknown): PollOnStream | undefined {
  const { question, options, total, status, endsAt, incomplete, result, heard } = record(value)
  const asked = label(question, pollBounds.question)
  if (!asked) return undefined
  return {
    question: asked,
    options: list(options, pollBounds.mostOptions, (option) => {
      const { label: answer, votes } = record(option)
      return { label: label(answer, pollBounds.option), votes: isCount(votes) ? votes : 0 }
    }),
    total: isCount(total) ? total : 0,
    status: status === 'open' ? 'open' : 'closed',
    endsAt: Number(endsAt) || 0,
    leading: list(record(result).choices, pollBounds.mostOptions, (choice) => (isCount(choice) ? choice : undefined)),
    incomplete: incomplete === true,
    heard: heard === true,
  }
}

export function percentOf(votes: number, total: number): number {
  return total > 0 ? Math.round((100 * votes) / total) : 0
}

export const pollSample: PollOnStream = {
  question: 'Which map next?',
  options: [
    { label: 'Harbor', votes: 61 },
    { label: 'Desert', votes: 24 },
    { label: 'Old town', votes: 15 },
  ],
  total: 100,
  status: 'open',
  endsAt: 0,
  leading: [],
  incomplete: false,
  heard: true,
}
