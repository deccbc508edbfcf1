import { friendlyBridgeError } from '../../base/core/bridge-error.ts'
import type { PlatformId } from '../../base/core/platforms.ts'
import type { ChatResponseResult } from '../chat-readers/bridge.ts'
import { type WritablePlatform, writablePlatforms } from '../chat-readers/chat-platforms.ts'

/** The two chats that a message goes to only when the creator wants it and they can take it. */
export interface OptionalChatSending {
  youtube?: boolean
  youtubeReady?: boolean
  tiktok?: boolean
  tiktokReady?: boolean
}

export type Delivery = Pick<ChatResponseResult, 'sent' | 'handedOff' | 'messageId'>

export interface ChatOutcome {
  platform: WritablePlatform
  sent: boolean
  detail: string
  /** Nobody knows whether it arrived, so only a look at that chat tells. */
  unconfirmed: boolean
}

export const LONGEST_CHAT_LINE = 200
const ECHO_TIME = 120_000
const unconfirmed = 'Delivery was not confirmed.'

export function writableChats(platforms: readonly PlatformId[], options: OptionalChatSending = {}): WritablePlatform[] {
  const { youtube, youtubeReady, tiktok, tiktokReady } = options
  return writablePlatforms.filter((chat) => {
    if (chat === 'tiktok') return Boolean(tiktok && tiktokReady)
    return platforms.includes(chat) && (chat !== 'youtube' || Boolean(youtube && youtubeReady))
  })
}

function echoKey(platform: string, messageId: string): string {
  const prefix = `${platform}:`
  return messageId.startsWith(prefix) ? messageId : prefix + messageId
}

/** For a line whose number nobody told, as when the answer got lost. */
function wordsKey(platform: string, message: string): string {
  return `${platform} wrote ${message.trim()}`
}

/** Sends one text to several chats at once, and knows its own lines when they come back through the readers. */
export class ChatBroadcast {
  readonly #post: (platform: WritablePlatform, message: string) => Promise<Delivery>
  readonly #pending = new Set<{ platform: string; message: string; settled: Promise<unknown> }>()
  /** When each of our lines is forgotten. */
  readonly #echoes = new Map<string, number>()
  #busy = false

  constructor(post: (platform: WritablePlatform, message: string) => Promise<Delivery>) {
    this.#post = post
  }

  /** Throws before anything is posted when the text can't be sent. Each chat answers for itself; nothing is repeated. */
  async send(
    platforms: readonly PlatformId[],
    text: string,
    options: OptionalChatSending = {},
  ): Promise<ChatOutcome[]> {
    const message = text.trim()
    const targets = writableChats(platforms, options)
    if (this.#busy) throw new Error('A message is already sending.')
    if (!message || message.length > LONGEST_CHAT_LINE) throw new Error('Enter a message of 1–200 characters.')
    if (targets.length === 0) throw new Error('Connect a chat and enable a ready destination to send messages.')
    this.#busy = true
    try {
      return await Promise.all(targets.map((platform) => this.#sendTo(platform, message)))
    } finally {
      this.#busy = false
    }
  }

  /** Waits for a post of this text that is still on its way, since its line can come back before its answer. */
  async isOwnEcho(platform: string, messageId: string, text?: string): Promise<boolean> {
    const pending = [...this.#pending].filter(
      (post) => post.platform === platform && (text === undefined || text.trim() === post.message),
    )
    await Promise.all(pending.map(({ settled }) => settled))
    this.#dropOldEchoes()
    if (this.#echoes.has(echoKey(platform, messageId))) return true
    return text !== undefined && this.#echoes.delete(wordsKey(platform, text))
  }

  /** Follows one post that somebody else makes, so that its line is known when it comes back. */
  async follow<Answer extends Pick<Delivery, 'messageId'>>(
    platform: string,
    message: string,
    post: () => Promise<Answer>,
  ): Promise<Answer> {
    const delivery = post().then(
      (answer) => {
        this.#remember(answer.messageId ? echoKey(platform, answer.messageId) : wordsKey(platform, message))
        return answer
      },
      (error) => {
        // The platform may have taken the line all the same.
        this.#remember(wordsKey(platform, message))
        throw error
      },
    )
    const pending = { platform, message, settled: delivery.catch(() => {}) }
    this.#pending.add(pending)
    return delivery.finally(() => this.#pending.delete(pending))
  }

  async #sendTo(platform: WritablePlatform, message: string): Promise<ChatOutcome> {
    try {
      const { sent, handedOff = false } = await this.follow(platform, message, () => this.#post(platform, message))
      if (!sent && !handedOff) throw new Error(unconfirmed)
      const detail = handedOff ? 'Legacy handoff; check original chat for delivery' : 'Sent'
      return { platform, sent: true, detail, unconfirmed: handedOff }
    } catch (error) {
      const detail = friendlyBridgeError(error, unconfirmed)
      return { platform, sent: false, detail, unconfirmed: detail === unconfirmed }
    }
  }

  #remember(echo: string): void {
    this.#dropOldEchoes()
    this.#echoes.set(echo, performance.now() + ECHO_TIME)
  }

  #dropOldEchoes(): void {
    for (const [key, until] of this.#echoes) if (until <= performance.now()) this.#echoes.delete(key)
  }
}
