import type { ChatModerationEvent, TavrinChatMessage } from '../chat-message.ts'

/** A line as the readers judged it. */
export interface JudgedLine {
  readonly message: TavrinChatMessage
  /** An advertisement, from an account that advertised, or removed before it came: kept off the stream. */
  readonly withheld: boolean
  /** The creator's moderation settings find something against it, so its writer may be warned. */
  readonly flagged: boolean
}

/** TikTok's page doesn't prove who wrote a line, so late and blocked lines from it take no part. */
function mayJoinCrowd({ source, catchUp, blockedPhraseMatched }: TavrinChatMessage): boolean {
  return source !== 'direct-tiktok' || (!catchUp && !blockedPhraseMatched)
}

const isTyped = ({ message }: JudgedLine) => !message.action && !message.automatic
/** Nobody gets a warning and a friendly answer for the same command. */
const mayBeAnswered = (line: JudgedLine) =>
  isTyped(line) && !line.withheld && !(line.flagged && line.message.message.trim().startsWith('!'))

/**
 * Who hears of chat and which lines each takes. They hear of a line in this order, whatever the order in which the
 * features start. A "/me" line, or one that nobody typed, is no vote, command or game move. All hear of removals.
 */
const audience = {
  'giveaway entries': () => true,
  'giveaway claims': ({ message }: JudgedLine) => message.giveawayClaim === true,
  'shared poll': isTyped,
  'game queue': mayBeAnswered,
  'viewer crowd': (line: JudgedLine) => mayBeAnswered(line) && mayJoinCrowd(line.message),
  sponsors: mayBeAnswered,
  'stream report': () => true,
} as const

export type ChatListenerName = keyof typeof audience

export interface ChatListener {
  /**
   * Whether a line is a command of this feature. It is asked before the main window gets the line, which then shows it
   * but neither speaks nor answers it. A line that doesn't reach the window comes once more.
   */
  owns?(message: TavrinChatMessage): boolean
  /** Called after the main window got the line. */
  line?(message: TavrinChatMessage): unknown
  removal?(event: ChatModerationEvent): unknown
}

/**
 * The features that take part in chat. The readers never wait for them, and one that fails costs nobody else a line.
 */
export class ChatListeners {
  readonly #listeners = new Map<ChatListenerName, ChatListener>()
  readonly #failing = new Set<ChatListenerName>()

  set(name: ChatListenerName, listener: ChatListener): void {
    this.#listeners.set(name, listener)
  }

  /** Whether some feature takes the line as its command. All are asked, since a line may matter to several. */
  own(line: JudgedLine): boolean {
    const owners = this.#names().filter((name) => audience[name](line) && this.#owns(name, line.message))
    return owners.length > 0
  }

  tellLine(line: JudgedLine): void {
    for (const name of this.#names()) {
      if (audience[name](line)) this.#tell(name, (listener) => listener.line?.(line.message))
    }
  }

  tellRemoval(event: ChatModerationEvent): void {
    for (const name of this.#names()) this.#tell(name, (listener) => listener.removal?.(event))
  }

  #names(): ChatListenerName[] {
    return Object.keys(audience) as ChatListenerName[]
  }

  #owns(name: ChatListenerName, message: TavrinChatMessage): boolean {
    try {
      return this.#listeners.get(name)?.owns?.(message) === true
    } catch (error) {
      this.#complain(name, error)
      return false
    }
  }

  async #tell(name: ChatListenerName, news: (listener: ChatListener) => unknown): Promise<void> {
    const listener = this.#listeners.get(name)
    if (!listener) return
    try {
      await news(listener)
      this.#failing.delete(name)
    } catch (error) {
      this.#complain(name, error)
    }
  }

  /** Once until it works again: a busy chat would fill the console otherwise. */
  #complain(name: ChatListenerName, error: unknown): void {
    if (!this.#failing.has(name)) console.error(`"${name}" failed on a line of chat.`, error)
    this.#failing.add(name)
  }
}
