import type { SpeechQueueItem } from './speech-queue.ts'

/** What a piece of speech is made from: the same key gives the same sound. */
export interface PrefetchKey {
  voice: string
  rate: number
  text: string
}

function sameKey(one: PrefetchKey, other: PrefetchKey): boolean {
  return one.voice === other.voice && one.rate === other.rate && one.text === other.text
}

interface Prepared<Audio> {
  item: SpeechQueueItem
  key: PrefetchKey
  playback: AbortSignal
  audio: Promise<Audio>
}

/**
 * Holds the first piece of the message that is spoken next. It is used only while item, words, voice and rate are still
 * the same, and never after a stop.
 */
export class NextSpeechPrefetch<Audio> {
  #held: Prepared<Audio> | undefined

  get heldItem(): SpeechQueueItem | undefined {
    return this.#held?.item
  }

  /** Prepares the item, unless one that is still wanted is held. Answers whether it began to. */
  offer(
    item: SpeechQueueItem,
    key: PrefetchKey,
    playback: AbortSignal,
    prepare: () => Promise<Audio>,
    stillWanted: (held: SpeechQueueItem) => boolean,
  ): boolean {
    if (this.#held?.playback === playback && stillWanted(this.#held.item)) return false
    const audio = prepare()
    // A failure is reported to whoever takes the sound; if nobody does, it doesn't matter.
    audio.catch(() => {})
    this.#held = { item, key, playback, audio }
    return true
  }

  take(item: SpeechQueueItem, key: PrefetchKey, playback: AbortSignal): Promise<Audio> | undefined {
    const held = this.#held
    this.clear()
    const fits = held?.item === item && held.playback === playback && sameKey(held.key, key)
    return fits ? held.audio : undefined
  }

  clear(): void {
    this.#held = undefined
  }
}
