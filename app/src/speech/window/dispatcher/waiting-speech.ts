import { boundSpeechBacklog, boundSpeechKinds } from '../../speech-backlog.ts'
import { isScheduledChat, nextSpeechIndex, type SpeechQueueItem, speechBurstAfter } from '../../speech-queue.ts'

/** Everything that waits to be said, and whose turn it is. */
export class WaitingSpeech {
  #items: SpeechQueueItem[] = []
  /** Chat messages spoken in a row, since the last welcome. */
  #consecutiveChatSpeech = 0
  readonly #maySpeak: (item: SpeechQueueItem) => boolean

  constructor(maySpeak: (item: SpeechQueueItem) => boolean) {
    this.#maySpeak = maySpeak
  }

  get items(): readonly SpeechQueueItem[] {
    return this.#items
  }

  add(...items: SpeechQueueItem[]): void {
    this.#items.push(...items)
    if (items.some(({ mostWaiting }) => mostWaiting)) this.#items = boundSpeechKinds(this.#items)
  }

  addFirst(...items: SpeechQueueItem[]): void {
    this.#items.unshift(...items)
  }

  keep(wanted: (item: SpeechQueueItem) => boolean): void {
    this.#items = this.#items.filter(wanted)
  }

  /** Lets go of what is too old or too much, but not of the prepared one. Answers how many. */
  bound(prepared?: SpeechQueueItem): number {
    const { items, dropped } = boundSpeechBacklog(this.#items, performance.now(), prepared)
    this.#items = items
    return dropped
  }

  /** Whose turn it is. What may not be spoken now never will be. */
  next(): SpeechQueueItem | undefined {
    this.keep(this.#maySpeak)
    return this.#items[nextSpeechIndex(this.#items, this.#consecutiveChatSpeech)]
  }

  /** Who speaks while chat keeps its distance. */
  nextBesideChat(): SpeechQueueItem | undefined {
    const others = this.#items.filter((item) => !isScheduledChat(item))
    return others[nextSpeechIndex(others, 0)]
  }

  take(item: SpeechQueueItem): void {
    this.keep((waiting) => waiting !== item)
    this.#consecutiveChatSpeech = speechBurstAfter(item, this.#consecutiveChatSpeech)
  }

  /** After a stop, chat begins its turns anew. */
  restartTurns(): void {
    this.#consecutiveChatSpeech = 0
  }
}
