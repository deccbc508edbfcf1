import { boundSpeechBacklog, boundSpeechKinds } from '../../speech-backlog.ts'
import {
  type ChatSource,
  isScheduledChat,
  isWelcome,
  nextSpeechIndex,
  type SpeechQueueItem,
  speechBurstAfter,
} from '../../speech-queue.ts'

/** In a shorter pause of chat no welcome begins: in a busy chat they would fill them all, and chat is hardly heard. */
const SHORT_PAUSE = 5000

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

  /** Puts the assistant's own words before all others, behind those of its own that wait already. */
  addFirst(...items: SpeechQueueItem[]): void {
    const place = this.#items.findLastIndex(({ blocksListening }) => blocksListening) + 1
    this.#items = this.#items.toSpliced(place, 0, ...items)
  }

  /** Lets a viewer's message go with the assistant's own words, if it still waits: they are about to answer it. */
  bringForward({ id, platform }: ChatSource): void {
    const asked = this.#items.find(({ chatSource }) => chatSource?.id === id && chatSource.platform === platform)
    if (!asked) return
    this.keep((item) => item !== asked)
    const profile = { ...asked.profile, chatCooldownSeconds: 0 }
    this.addFirst(Object.assign(asked, { profile, priority: 100, blocksListening: true }))
  }

  keep(wanted: (item: SpeechQueueItem) => boolean): void {
    this.#items = this.#items.filter(wanted)
  }

  /** Drops what is too old or too much, but not the item whose sound is being made. Answers how many were dropped. */
  bound(prepared?: SpeechQueueItem): number {
    const { items, dropped } = boundSpeechBacklog(this.#items, performance.now(), prepared)
    this.#items = items
    return dropped
  }

  /** Whose turn it is. Items that may not be spoken now are dropped for good. */
  next(): SpeechQueueItem | undefined {
    this.keep(this.#maySpeak)
    return this.#items[nextSpeechIndex(this.#items, this.#consecutiveChatSpeech)]
  }

  /** Whose turn it is while the creator's pause between chat messages lasts, which is still so long. */
  nextBesideChat(pause: number): SpeechQueueItem | undefined {
    const others = this.#items.filter((item) => !isScheduledChat(item) && (pause > SHORT_PAUSE || !isWelcome(item)))
    return others[nextSpeechIndex(others, 0)]
  }

  take(item: SpeechQueueItem): void {
    this.keep((waiting) => waiting !== item)
    this.#consecutiveChatSpeech = speechBurstAfter(item, this.#consecutiveChatSpeech)
  }

  /** Starts counting chat messages from 0, as after a stop. */
  restartTurns(): void {
    this.#consecutiveChatSpeech = 0
  }
}
