import { chatRemovedBy } from '@qiv/events/chat-moderation'
import type { ChatModerationEvent } from '../../../chat/chat-readers/chat-message.ts'
import { ChatRemovals } from '../../../chat/chat-rules/chat-removals.ts'
import { type ChatSource, leaveOut, type SpeechQueueItem, sourcesOf } from '../speech-queue.ts'
import type { SpeechDispatcher } from './dispatcher/speech-dispatcher.ts'

type Unwanted = (item: SpeechQueueItem) => boolean

/** The way of everything that is said: in at one end of the queue, out at the other, or taken back before that. */
export class SpeechFlow {
  /** What platforms removed. It is never said, also when it comes later than its removal. */
  readonly removals = new ChatRemovals()
  readonly #dispatcher: SpeechDispatcher
  readonly #changed: (active: SpeechQueueItem | undefined) => void
  #stops = 0
  #chatCame = false

  /** `changed` is told whenever something else waits or is said. */
  constructor(dispatcher: SpeechDispatcher, changed: (active: SpeechQueueItem | undefined) => void) {
    this.#dispatcher = dispatcher
    this.#changed = changed
  }

  /** Rises whenever all speech is ended, so that late answers can tell. */
  get stops(): number {
    return this.#stops
  }

  add(...items: SpeechQueueItem[]): void {
    this.#dispatcher.waiting.add(...items.filter((item) => this.#stands(item)))
    this.#goOn()
  }

  addFirst(...items: SpeechQueueItem[]): void {
    this.#dispatcher.waiting.addFirst(...items.filter((item) => this.#stands(item)))
    this.#goOn()
  }

  /** Chat arrives in bunches, so the next item is chosen once for each bunch. */
  addChat(item: SpeechQueueItem): void {
    this.#dispatcher.waiting.add(item)
    if (this.#chatCame) return
    this.#chatCame = true
    queueMicrotask(() => {
      this.#chatCame = false
      this.#goOn()
    })
  }

  /** What is being said goes on. */
  dropWaiting(unwanted: Unwanted): void {
    this.#dispatcher.waiting.keep((item) => !unwanted(item))
    this.#changed(this.#dispatcher.active)
  }

  async withdraw(unwanted: Unwanted): Promise<void> {
    this.dropWaiting(unwanted)
    const { active } = this.#dispatcher
    if (active && unwanted(active)) await this.#dispatcher.interrupt()
  }

  moderate(removal: ChatModerationEvent): void {
    this.removals.remember(removal)
    void this.withdrawMessages((source) => chatRemovedBy(removal, source))
  }

  /** What several viewers share goes on for the others, also where it is being said. */
  async withdrawMessages(unwanted: (source: ChatSource) => boolean): Promise<void> {
    const { active, waiting } = this.#dispatcher
    waiting.keep((item) => leaveOut(item, unwanted))
    const ends = active !== undefined && sourcesOf(active).some(unwanted)
    const rest = { ...active! }
    if (ends && leaveOut(rest, unwanted)) waiting.add(rest)
    this.#changed(active)
    if (ends) await this.#dispatcher.interrupt()
  }

  stop(): Promise<void> {
    this.#stops += 1
    return this.#dispatcher.stopQueuedSpeech()
  }

  /** Begins the next item if nothing is being said, and shows what waits now. */
  #goOn(): void {
    this.#dispatcher.speakNext()
    this.#changed(this.#dispatcher.active)
  }

  #stands(item: SpeechQueueItem): boolean {
    return leaveOut(item, (source) => this.removals.has(source))
  }
}
