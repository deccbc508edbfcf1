import type { PlatformId } from '../../../../base/core/platforms.ts'
import type { ChatResponseRequest } from '../../../chat-readers/bridge.ts'
import { ChatBroadcast, type ChatOutcome, type Delivery, type OptionalChatSending } from '../../chat-broadcast.ts'

/** Milliseconds for which the same text isn't sent again, since the first one may still arrive. */
const HOLD = 120_000

/** For whom a message is sent. */
export type Sender = Pick<ChatResponseRequest, 'expectedCreatorId' | 'expectedTikTokAccount'>

export interface MessageSendingOptions {
  sendChatResponse(request: ChatResponseRequest): Promise<Delivery>
  /** The last text may be sent again. */
  released(): void
}

/** The creator's message on its way to every chat, one at a time. */
export class MessageSending {
  readonly broadcast: ChatBroadcast
  readonly #released: () => void
  /** It stays the same until the message has arrived. */
  #sender: Sender = { expectedCreatorId: '' }
  #underWay = false
  #held = { text: '', until: 0 }
  #holdEnds: ReturnType<typeof setTimeout> | undefined

  constructor({ sendChatResponse, released }: MessageSendingOptions) {
    this.broadcast = new ChatBroadcast((platform, message) => sendChatResponse({ platform, message, ...this.#sender }))
    this.#released = released
  }

  get underWay(): boolean {
    return this.#underWay
  }

  holds(text: string): boolean {
    return text.trim() === this.#held.text && performance.now() < this.#held.until
  }

  /** `begun` is told once the message is under way. */
  async send(
    text: string,
    {
      sender,
      platforms,
      optional,
      begun,
    }: {
      sender: Sender
      platforms: readonly PlatformId[]
      optional: OptionalChatSending
      begun(): void
    },
  ): Promise<ChatOutcome[]> {
    this.#held = { text: text.trim(), until: performance.now() + HOLD }
    clearTimeout(this.#holdEnds)
    this.#holdEnds = setTimeout(this.#released, HOLD + 1)
    this.#sender = sender
    this.#underWay = true
    begun()
    try {
      return await this.broadcast.send(platforms, text, optional)
    } finally {
      this.#underWay = false
    }
  }

  /** Another creator writes now. */
  forget(): void {
    this.#held = { text: '', until: 0 }
    clearTimeout(this.#holdEnds)
  }
}
