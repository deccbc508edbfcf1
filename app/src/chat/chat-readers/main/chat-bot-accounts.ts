import { normalizeBotAccount } from '@qiv/events/chat-bots'
import { type Core, confirmed } from '../../../base/core/main/index.ts'
import { isKnownChatBot, parseBotAccounts } from '../../chat-rules/chat-bots.ts'

const HOUR = 3_600_000
const REFRESH_AFTER = 12 * HOUR
const ASK_AGAIN_AFTER = HOUR
const ANSWER_LIMIT = 8000
const MOST_ACCOUNTS = 2000
const LONGEST_ACCOUNT = 100

function isAccountList(value: unknown): value is string[] {
  if (!Array.isArray(value) || value.length > MOST_ACCOUNTS) return false
  return value.every((account) => typeof account === 'string' && account.length <= LONGEST_ACCOUNT)
}

/** The names that count as bots: the built-in list, the service's and the creator's own. */
export class ChatBotAccounts {
  #service: ReadonlySet<string> = new Set()
  #refreshAt = 0
  /** The main window sends them anew for each creator. */
  #own = { creatorId: '', names: new Set<string>() }
  readonly #core: Core

  constructor(core: Core) {
    this.#core = core
  }

  isBot(name: string): boolean {
    const account = normalizeBotAccount(name)
    if (isKnownChatBot(account) || this.#service.has(account)) return true
    return this.#own.creatorId === this.#core.account.creatorId && this.#own.names.has(account)
  }

  /** Takes the names that the main window sends. A list that breaks the rules is ignored. */
  setCreatorChatBots(creatorId: unknown, names: unknown): void {
    if (typeof creatorId !== 'string' || !creatorId || !Array.isArray(names)) return
    try {
      const written = names.filter((name) => typeof name === 'string')
      this.#own = { creatorId, names: new Set(parseBotAccounts(written.join('\n'))) }
    } catch {
      // The window has told the creator already.
    }
  }

  /** Asks the service for its list when that is due, and doesn't wait for the answer. */
  refreshServiceChatBots(): void {
    const now = performance.now()
    if (now < this.#refreshAt || !this.#core.settings.token()) return
    this.#refreshAt = now + REFRESH_AFTER
    this.#core
      .apiRead('chat-bots', {}, { limit: ANSWER_LIMIT })
      .then(confirmed)
      .then(
        ({ accounts }) => {
          if (isAccountList(accounts)) this.#service = new Set(accounts.map(normalizeBotAccount))
        },
        () => {
          this.#refreshAt = now + ASK_AGAIN_AFTER
        },
      )
  }
}
