import { counted } from '../../base/core/counted.ts'
import { isRecord, label, record } from '../../base/core/normalize.ts'
import { type PlatformId, supportedSourcePlatforms } from '../../base/core/platforms.ts'
import { POLL_ENDED } from '../../chat/chat-readers/announcement-messages.ts'
import { commandLine } from '../../chat/chat-rules/chat-commands.ts'

export const pollPlatforms: readonly PlatformId[] = supportedSourcePlatforms

export const pollBounds = {
  question: 120,
  option: 60,
  fewestOptions: 2,
  mostOptions: 10,
  /** In seconds. */
  shortest: 15,
  longest: 3600,
} as const

/** The word with which viewers vote, before the number of an answer. */
export const VOTE = '!vote'
/** Every word that begins a vote: many viewers write "!vote2". */
export const voteWords: readonly string[] = [
  VOTE,
  ...Array.from({ length: pollBounds.mostOptions }, (_, place) => `${VOTE}${place + 1}`),
]
const vote = /^!vote\s*(\d{1,2})(?![.,]?[\p{L}\p{N}])/iu
/** How long results stay on stream. */
export const RESULTS_MS = 30_000
/** A platform's clock and ours may differ by less. Whoever votes in the last moment must not be dropped for it. */
const CLOCKS_MS = 5000

export interface PollSettings {
  question: string
  options: readonly string[]
  platforms: readonly PlatformId[]
  /** In seconds. */
  duration: number
  /** Whoever has voted may move their vote to another answer. */
  allowChanges: boolean
}

export interface PollResult {
  /** "unknown": votes are missing, so nobody knows who won. */
  kind: 'winner' | 'tie' | 'no-votes' | 'unknown'
  /** The places of the leading answers. */
  choices: number[]
  message: string
}

/** A poll as the window and the stream have it. It never says who voted. */
export interface PollView {
  question: string
  options: { label: string; votes: number }[]
  total: number
  status: 'open' | 'closed'
  visible: boolean
  /** Both in epoch milliseconds. */
  endsAt: number
  hidesAt?: number
  /** Some votes went to another computer of the creator's. */
  incomplete?: boolean
  result?: PollResult
  /** How the last announcement in the live chats went. */
  chatStatus?: string
}

/** Nobody can vote any more, and the result waits for votes that were written in time. */
export const isCounting = ({ status, endsAt }: Pick<PollView, 'status' | 'endsAt'>, now = Date.now()): boolean =>
  status === 'open' && endsAt <= now

export interface Ballot {
  platform: PlatformId
  authorId?: string | undefined
  authorName: string
  message: string
  /** When it was written, by the clock of the poll; missing when nobody knows. */
  writtenAt?: number | undefined
}

/** Throws a sentence for the creator when no poll can be made of it. */
export function pollSettings(value: unknown): PollSettings {
  const { question, options, platforms, duration, allowChanges } = record(value)
  const { fewestOptions, mostOptions, shortest, longest } = pollBounds
  const asked = label(question, pollBounds.question)
  const answers = (Array.isArray(options) ? options : [])
    .map((option) => label(option, pollBounds.option))
    .filter(Boolean)
  if (!asked) throw new Error('Write a question first.')
  if (answers.length < fewestOptions || answers.length > mostOptions) {
    throw new Error(`Write ${fewestOptions} to ${mostOptions} answers, one on each line.`)
  }
  if (new Set(answers.map((answer) => answer.toLowerCase())).size < answers.length) {
    throw new Error('Two answers are the same. Change one of them.')
  }
  if (typeof duration !== 'number' || !(duration >= shortest && duration <= longest)) {
    throw new Error(`Let viewers vote for ${shortest} to ${longest} seconds.`)
  }
  const from = pollPlatforms.filter((platform) => Array.isArray(platforms) && platforms.includes(platform))
  if (from.length === 0) throw new Error('Choose at least one platform whose viewers may vote.')
  return { question: asked, options: answers, platforms: from, duration, allowChanges: allowChanges === true }
}

export function pollResult({ options, incomplete }: Pick<PollView, 'options' | 'incomplete'>): PollResult {
  if (incomplete) {
    return { kind: 'unknown', choices: [], message: `${POLL_ENDED} without a result: some votes are missing.` }
  }
  const most = Math.max(...options.map(({ votes }) => votes))
  if (!(most > 0)) return { kind: 'no-votes', choices: [], message: `${POLL_ENDED}. No votes were cast.` }
  const choices = options.flatMap(({ votes }, index) => (votes === most ? [index] : []))
  const names = choices.map((index) => options[index]!.label).join(' and ')
  const votes = counted(most, 'vote')
  return choices.length === 1
    ? { kind: 'winner', choices, message: `${POLL_ENDED}. ${names} wins with ${votes}.` }
    : { kind: 'tie', choices, message: `${POLL_ENDED} in a tie between ${names}, with ${votes} each.` }
}

/** A copy that nobody can change the poll with. */
export function publicPoll(view: PollView | null): PollView | null {
  return isRecord(view) ? structuredClone(view) : null
}

/** TikTok's page proves no account, so a viewer there is the name that it shows. */
function voterOf({ platform, authorId, authorName }: Ballot): string {
  const name = authorName.normalize('NFC').trim()
  if (authorId) return `${platform}:${authorId}`
  return platform === 'tiktok' && name ? `tiktok name:${name}` : ''
}

/** One question to the viewers of all platforms. Times are epoch milliseconds of whoever calls. */
export class SharedPoll {
  #view: PollView | null = null
  #settings: PollSettings | undefined
  #startedAt = 0
  /** By voter, the place of their answer. */
  #votes = new Map<string, number>()

  get view(): PollView | null {
    return this.#view
  }

  get startedAt(): number {
    return this.#startedAt
  }

  /** Whose viewers may vote. */
  get platforms(): readonly PlatformId[] {
    return this.#settings?.platforms ?? []
  }

  start(input: unknown, now: number): void {
    if (this.#view?.status === 'open') throw new Error('A poll is already open. Close voting first.')
    const settings = pollSettings(input)
    this.#settings = settings
    this.#startedAt = now
    this.#votes = new Map()
    this.#view = {
      question: settings.question,
      options: settings.options.map((option) => ({ label: option, votes: 0 })),
      total: 0,
      status: 'open',
      visible: true,
      endsAt: now + settings.duration * 1000,
    }
  }

  /** Answers whether the line counts. */
  vote(ballot: Ballot): boolean {
    const view = this.#view
    const chosen = Number(vote.exec(commandLine(ballot.message))?.[1]) - 1
    const voter = voterOf(ballot)
    if (view?.status !== 'open' || !view.options[chosen] || !voter) return false
    if (!this.#settings?.platforms.includes(ballot.platform)) return false
    // It was meant for the poll before this one.
    if (ballot.writtenAt !== undefined && ballot.writtenAt < this.#startedAt) return false
    if (ballot.writtenAt !== undefined && ballot.writtenAt > view.endsAt + CLOCKS_MS) return false
    const before = this.#votes.get(voter)
    if (before !== undefined && !this.#settings.allowChanges) return false
    if (before === undefined) view.total += 1
    else view.options[before]!.votes -= 1
    view.options[chosen].votes += 1
    this.#votes.set(voter, chosen)
    return true
  }

  /** Whatever is written from now on doesn't count. */
  endVoting(now: number): void {
    if (this.#view) this.#view.endsAt = Math.min(this.#view.endsAt, now)
  }

  /** Results that are on stream leave it by themselves. */
  control(kind: 'close' | 'hide' | 'show', now: number): void {
    const view = this.#view
    if (!view) throw new Error('Start a poll first.')
    if (kind === 'close' && view.status === 'open') {
      view.status = 'closed'
      view.result = pollResult(view)
      this.#votes.clear()
    } else if (kind !== 'close') view.visible = kind === 'show'
    if (view.visible && view.status === 'closed') view.hidesAt = now + RESULTS_MS
    else delete view.hidesAt
  }

  clear(): void {
    this.#view = null
    this.#settings = undefined
    this.#votes.clear()
  }
}
