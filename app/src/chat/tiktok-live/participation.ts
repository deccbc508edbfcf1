import { forgetOldest } from '../../base/core/forget-oldest.ts'
import { isRecord } from '../../base/core/normalize.ts'
import { type DirectEvent, GAME_STATUSES, type GameStatus } from '../../base/core/service-contract.ts'
import { isTikTokHandle } from '../chat-readers/chat-platforms.ts'
import type { DirectTikTokChatRow } from '../tiktok/observations.ts'
import { isParticipationKey, participationId } from './chat-gate.ts'

const MOST_SEEN = 2000
/** Milliseconds for which the creator sees the outcome of the latest command rather than that of ordinary lines. */
const COMMAND_WINDOW = 30_000
const OLDEST_ROW = 15_000
const CLOCK_LEAD = 2000

export type ParticipationState =
  GameStatus | 'waiting' | 'submitted' | 'identity-unavailable' | 'delivery-unconfirmed' | 'no-game-command'

/** What a row of chat means for games and giveaways; nothing for one without a public handle. */
export function directParticipationEvent(row: DirectTikTokChatRow, now = Date.now()): DirectEvent | undefined {
  const { participationKey, identity, authorHandle, id, message, receivedAt, writtenAt, eventKind } = row
  const age = now - Date.parse(receivedAt)
  const named = isParticipationKey(participationKey) && identity === 'public-handle' && isTikTokHandle(authorHandle)
  const said = message.trim() !== '' && message.length <= 500 && !message.startsWith('[QIV_VIEWER_JOIN]')
  if (!named || !said || eventKind === 'arrival' || id.length < 1 || id.length > 200) return undefined
  if (!(age <= OLDEST_ROW && age >= -CLOCK_LEAD)) return undefined
  const author = authorHandle.toLowerCase()
  return {
    id: participationId(participationKey),
    platform: 'tiktok',
    source: 'direct-tiktok',
    authorName: author,
    authorUsername: author,
    message,
    occurredAt: new Date(writtenAt ?? receivedAt).toISOString(),
  }
}

export interface ParticipationOptions {
  /** Whose viewers take part; empty while nobody's can. */
  context(): string
  /** Submits one event and answers what the service said. */
  send(event: DirectEvent): Promise<unknown>
  status(state: ParticipationState): void
}

function outcomeOf(answer: unknown, { id }: DirectEvent, command: boolean): ParticipationState {
  if (!isRecord(answer) || !Array.isArray(answer.gameResults)) return 'submitted'
  const results: unknown[] = answer.gameResults
  const own = results.find(
    (result) => isRecord(result) && result.id === id && GAME_STATUSES.includes(result.status as never),
  )
  if (own) return (own as { status: GameStatus }).status
  return command && results.length === 0 ? 'no-game-command' : 'submitted'
}

/** Submits each row of chat once. One whose outcome is unknown is never submitted again. */
export class DirectTikTokParticipation {
  readonly #options: ParticipationOptions
  readonly #seen = new Set<string>()
  #owner = ''
  #submitted = 0
  #latestCommand = 0
  #commandUntil = Number.NEGATIVE_INFINITY

  constructor(options: ParticipationOptions) {
    this.#options = options
  }

  /** Answers whether the row was submitted and the service answered. */
  async accept(row: DirectTikTokChatRow): Promise<boolean> {
    const owner = this.#options.context()
    if (!owner) return false
    if (owner !== this.#owner) this.#begin(owner)
    const event = directParticipationEvent(row)
    if (event && this.#seen.has(event.id)) return false

    const command = row.message.trim().startsWith('!')
    const report = this.#reporter(owner, command)
    if (!event) {
      report('identity-unavailable')
      return false
    }
    // Before it is sent, so that the same row isn't submitted twice meanwhile.
    this.#seen.add(event.id)
    forgetOldest(this.#seen, MOST_SEEN)
    try {
      report(outcomeOf(await this.#options.send(event), event, command))
      return true
    } catch {
      report('delivery-unconfirmed')
      return false
    }
  }

  #begin(owner: string): void {
    this.#owner = owner
    this.#seen.clear()
    this.#latestCommand = 0
    this.#commandUntil = Number.NEGATIVE_INFINITY
  }

  /** Lets a row tell its outcome, unless a newer command or another creator has taken its place. */
  #reporter(owner: string, command: boolean): (state: ParticipationState) => void {
    this.#submitted += 1
    const own = this.#submitted
    if (command) {
      this.#latestCommand = own
      this.#commandUntil = performance.now() + COMMAND_WINDOW
    }
    return (state) => {
      const current = command ? this.#latestCommand === own : performance.now() >= this.#commandUntil
      if (current && this.#options.context() === owner) this.#options.status(state)
    }
  }
}
