import { counted } from '../../../base/core/counted.ts'
import { record, text } from '../../../base/core/normalize.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import { pollEntryMessage } from '../../../chat/chat-readers/announcement-messages.ts'
import { LONGEST_SHORT_LINE } from '../../../chat/chat-readers/main/index.ts'
import { type Ballot, type PollView, pollBounds, pollResult, publicPoll, SharedPoll } from '../shared-poll.ts'

export interface PollAnnouncement {
  id: string
  /** Only the computer that asked can tell the result. */
  evenOnStandby: boolean
  message: string
  shortMessage: string
  /** Whether the line is still true. */
  allowed(): boolean
}

export interface SharedPollHost {
  /** The creator in force; empty without one. */
  creatorId(): string
  /** Whether the creator has polls switched on. */
  enabled?(): boolean
  /** Whether some chat can take a line now. */
  canAnnounce(): boolean
  announce(announcement: PollAnnouncement): void
  /** How the last announcement went. */
  chatStatus?(): string
  /** Whether these chats were read up to a moment of the poll's clock. */
  hasRead?(platforms: readonly PlatformId[], moment: number): boolean
  /** Whether another computer has got some of the votes since then. */
  hasLost?(since: number): boolean
  /** The poll has changed by more than a vote. */
  changed?(): void
  now?(): number
}

const another = 'Your creator profile changed. Reopen the poll controls.'
/** How long the result waits for votes that were written in time but can't be read yet. */
const LATEST_RESULT = 60_000
const LOOK_AGAIN = 500
/** Of a chat that is read, so much may be missing when the creator ends the vote. */
const USUAL_DELAY = 5000
const switchedOff = 'Polls are disabled. Enable them before starting a vote.'

/** The line about a poll with its answers cut as far as the shorter chats need. */
function shortened(view: PollView, words: (view: PollView) => string): string {
  for (let longest: number = pollBounds.option; ; longest -= 1) {
    const options = view.options.map((option) => ({ ...option, label: text(option.label, longest).trim() }))
    const line = words({ ...view, options })
    if (line.length <= LONGEST_SHORT_LINE || longest === 1) return line
  }
}

/** The creator's poll. It lives as long as the app runs; a new start begins without one. */
export class SharedPollModule {
  readonly #host: SharedPollHost
  readonly #poll = new SharedPoll()
  #timer: NodeJS.Timeout | undefined
  #number = 0
  /** Voting is over, and the result waits until the chats were read up to here. */
  #counting: { readTo: number } | undefined

  constructor(host: SharedPollHost) {
    this.#host = host
  }

  get(creatorId: unknown): PollView | null {
    return creatorId && creatorId === this.#host.creatorId() ? this.#seen() : null
  }

  action(input: unknown): PollView | null {
    const { creatorId, action, ...settings } = record(input)
    if (!creatorId || creatorId !== this.#host.creatorId()) throw new Error(another)
    if ((action === 'start' || action === 'show') && !this.#enabled) throw new Error(switchedOff)
    if (action === 'start') this.#start(settings)
    else if (action === 'close') this.#endVoting(this.#now - USUAL_DELAY)
    else if (action === 'hide' || action === 'show') this.#poll.control(action, this.#now)
    else throw new Error('Unknown poll action.')
    this.#follow()
    return this.#seen()
  }

  get startedAt(): number {
    return this.#poll.startedAt
  }

  /** Whose viewers may vote. */
  get platforms(): readonly PlatformId[] {
    return this.#poll.platforms
  }

  /** What the stream shows; nothing while polls are switched off. */
  view(): PollView | null {
    return this.#enabled ? publicPoll(this.#poll.view) : null
  }

  /** Answers whether the line counted as a vote. */
  chat(ballot: Ballot): boolean {
    return this.#enabled && this.#poll.vote(ballot)
  }

  /** Polls were switched off: the vote ends, and nobody is told. */
  disable(): void {
    if (!this.#poll.view) return
    this.#decide()
    this.#poll.control('hide', this.#now)
    this.#follow()
  }

  /** The stream is over: nobody could vote any more, and the result leaves the picture by itself. */
  streamEnded(): void {
    if (this.#poll.view?.status !== 'open') return
    this.#close()
    this.#follow()
  }

  /** Another evening begins: the last one's result is no news any more. */
  forgetResult(): void {
    if (this.#poll.view?.status === 'closed') this.forget()
  }

  /** Another creator is in force. */
  forget(): void {
    this.#counting = undefined
    this.#poll.clear()
    this.#follow()
  }

  dispose(): void {
    clearTimeout(this.#timer)
    this.#poll.clear()
  }

  get #enabled(): boolean {
    return this.#host.enabled?.() ?? true
  }

  get #now(): number {
    return this.#host.now?.() ?? steadyNow()
  }

  #seen(): PollView | null {
    const view = publicPoll(this.#poll.view)
    const chatStatus = this.#counting ? this.#whenTold() : this.#host.chatStatus?.()
    return view && { ...view, ...(chatStatus && { chatStatus }) }
  }

  #start(settings: unknown): void {
    this.#poll.start(settings, this.#now)
    this.#number += 1
    this.#announce('open', ({ question, options }) => pollEntryMessage(question, options), 'open')
  }

  /** Votes that were written while the service was away count too: the result waits until they could be read. */
  #endVoting(readTo: number): void {
    const { view, platforms } = this.#poll
    if (view?.status === 'open') {
      this.#poll.endVoting(this.#now)
      const isRead = this.#host.hasRead?.(platforms, readTo) ?? true
      if (!isRead && this.#now < view.endsAt + LATEST_RESULT) {
        this.#counting = { readTo }
        return
      }
    }
    this.#close()
  }

  #whenTold(): string {
    const left = Math.ceil((this.#poll.view!.endsAt + LATEST_RESULT - this.#now) / 1000)
    return `Some votes can’t be read yet. The result is told in ${counted(left, 'second')} at the latest.`
  }

  #decide(): void {
    this.#counting = undefined
    const { view, startedAt } = this.#poll
    if (view?.status === 'open' && this.#host.hasLost?.(startedAt)) view.incomplete = true
    this.#poll.control('close', this.#now)
  }

  #close(): void {
    const wasOpen = this.#poll.view?.status === 'open'
    this.#decide()
    if (wasOpen) this.#announce('result', (view) => pollResult(view).message, 'closed')
  }

  #announce(what: string, words: (view: PollView) => string, status: PollView['status']): void {
    if (!this.#host.canAnnounce()) return
    const number = this.#number
    const view = this.#poll.view!
    this.#host.announce({
      id: `poll-${what}:${number}`,
      evenOnStandby: status === 'closed',
      message: words(view),
      shortMessage: shortened(view, words),
      allowed: () => this.#enabled && number === this.#number && this.#poll.view?.status === status,
    })
  }

  /** Sets the one clock of the poll: on the end of the vote, or on the results' leaving the stream. */
  #follow(): void {
    clearTimeout(this.#timer)
    const { view } = this.#poll
    const next = this.#counting ? this.#now + LOOK_AGAIN : view?.status === 'open' ? view.endsAt : view?.hidesAt
    if (next !== undefined) this.#timer = setTimeout(() => this.#timeIsUp(), Math.max(0, next - this.#now))
    this.#host.changed?.()
  }

  #timeIsUp(): void {
    const { view } = this.#poll
    if (view?.status === 'open') this.#endVoting(this.#counting?.readTo ?? view.endsAt)
    else this.#poll.control('hide', this.#now)
    this.#follow()
  }
}
