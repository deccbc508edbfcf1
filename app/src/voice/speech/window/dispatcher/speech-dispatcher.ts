import { within } from '../../../../base/core/wait.ts'
import { prepareNaturalChatWithRecovery } from '../../../voices/natural-chat-recovery.ts'
import { ChatSenderContinuity } from '../../chat-sender-continuity.ts'
import { NextSpeechPrefetch } from '../../speech-prefetch.ts'
import { chatPause, isScheduledChat, type SpeechQueueItem } from '../../speech-queue.ts'
import { speechChunks } from '../../voice-mode.ts'
import type { Loudspeaker } from './loudspeaker.ts'
import { type Ending, readySound, type Sound, speakPieces } from './speak-pieces.ts'
import { WaitingSpeech } from './waiting-speech.ts'

/** The natural voice in the main process. Both calls may fail or never answer. */
export interface SpeechVoice {
  speakNatural(text: string, voice: string, rate: number): Promise<ArrayLike<number>>
  stopSpeaking(): Promise<unknown>
}

/** What may be said, in which words and in which voice. */
export interface SpeechRules {
  maySpeak(item: SpeechQueueItem): boolean
  /** `continuesSender`: the same viewer goes on, and needn't be named again. */
  words(item: SpeechQueueItem, continuesSender: boolean): string
  voice(item: SpeechQueueItem): { voice: string; rate: number }
}

/** What the creator is told. */
export interface SpeechReports {
  /** Speech fell behind, so this many messages are never said. */
  skipped(count: number): void
  preparingAgain(): void
  /** What is being said or what waits has changed. */
  changed(active: SpeechQueueItem | undefined): void
  ended(item: SpeechQueueItem, ending: Ending): void
}

export interface DispatcherOptions {
  voice: SpeechVoice
  rules: SpeechRules
  reports: SpeechReports
  play: Loudspeaker
  /** Nothing is begun while this says so. */
  blocked(): boolean
}

/** Longer than the engine's own limits, so that its more exact error arrives first. */
const PREPARATION_LIMIT = 90_000
const STOP_LIMIT = 2000
/** From so many waiting chat messages on, only this many milliseconds are left between two of them. */
const BUSY_CHAT = 3
const BUSY_PAUSE = 350

/**
 * The assistant's one voice: everything that is ever said waits in one queue and is spoken here, one message at a time.
 *
 *                 it is somebody's turn
 *        ┌──────┐ ─────────────────────▶ ┌──────────┐
 *   ────▶│ idle │                        │ speaking │
 *        └──────┘ ◀───────────────────── └──────────┘
 *          ▲  │    spoken, skipped or failed   │
 *          │  │                                │
 *          │  │ stop                      stop │
 *          │  ▼                                ▼
 *        ┌──────────────────────────────────────┐
 *        │ stopping: the sound is off already,  │◀─┐
 *        │ the engine has yet to hear of it     │──┘ another stop
 *        └──────────────────────────────────────┘
 *
 * Whenever it becomes idle, it looks for the next item. Each step of speaking and stopping has a time limit, so neither
 * lasts for ever. A stop aborts the running `playback`; results that arrive for it later are ignored.
 */
export class SpeechDispatcher {
  readonly waiting: WaitingSpeech
  readonly #parts: DispatcherOptions
  readonly #chatSenderContinuity = new ChatSenderContinuity()
  readonly #speechPrefetch = new NextSpeechPrefetch<Sound>()
  #state: 'idle' | 'speaking' | 'stopping' = 'idle'
  #active: SpeechQueueItem | undefined
  /** The message's last piece is being heard, so the voice is free for the next message. */
  #finalPiecePlaying = false
  #playback = new AbortController()
  /** When the last chat message began, and when it was over. */
  #lastChatAt = Number.NEGATIVE_INFINITY
  #lastChatEndedAt = Number.NEGATIVE_INFINITY
  #turn: ReturnType<typeof setTimeout> | undefined
  /** One for each call of `hold` that hasn't been ended. */
  readonly #holds = new Set<symbol>()

  constructor(parts: DispatcherOptions) {
    this.#parts = parts
    this.waiting = new WaitingSpeech(parts.rules.maySpeak)
  }

  /** What is being said. */
  get active(): SpeechQueueItem | undefined {
    return this.#active
  }

  /** Begins the next item if nothing is being said. Call it after every change of what waits or what may be said. */
  speakNext(): void {
    clearTimeout(this.#turn)
    const skipped = this.waiting.bound(this.#speechPrefetch.heldItem)
    if (skipped) this.#parts.reports.skipped(skipped)
    if (this.#parts.blocked() || this.held) return
    if (this.#state !== 'idle') {
      if (this.#finalPiecePlaying) this.#prefetchNextSpeech(this.#active!)
      return
    }
    const item = this.waiting.next()
    if (!item) return
    const pause = this.#pauseBefore(item)
    const speaker = pause > 0 ? this.waiting.nextBesideChat(pause) : item
    if (speaker) {
      void this.#speak(speaker)
      return
    }
    this.#turn = setTimeout(() => this.speakNext(), pause)
    this.#prepare(item, this.#chatSenderContinuity.continues(item.authorKey, performance.now() + pause))
  }

  /** Nothing new begins for now. */
  get held(): boolean {
    return this.#holds.size > 0
  }

  /** Lets nothing new begin until the returned function is called. */
  hold(): () => void {
    const hold = Symbol()
    this.#holds.add(hold)
    return () => {
      if (this.#holds.delete(hold)) this.speakNext()
    }
  }

  /** Ends what is being said. The next item begins once the engine has stopped. */
  async interrupt(): Promise<void> {
    this.#playback.abort()
    this.#playback = new AbortController()
    const { signal } = this.#playback
    this.#state = 'stopping'
    this.#finalPiecePlaying = false
    this.#lastChatAt = Number.NEGATIVE_INFINITY
    this.#lastChatEndedAt = Number.NEGATIVE_INFINITY
    this.#chatSenderContinuity.reset()
    this.#speechPrefetch.clear()
    this.waiting.restartTurns()
    this.#setActive(undefined)
    // The sound is off already, so it doesn't matter if the engine fails to answer.
    await within(STOP_LIMIT, this.#parts.voice.stopSpeaking(), '').catch(() => {})
    if (signal.aborted) return
    this.#state = 'idle'
    this.speakNext()
  }

  /** Ends all speech, also what waits. */
  stopQueuedSpeech(): Promise<void> {
    this.waiting.keep(() => false)
    return this.interrupt()
  }

  async #speak(item: SpeechQueueItem): Promise<void> {
    const { signal } = this.#playback
    this.waiting.take(item)
    this.#state = 'speaking'
    if (isScheduledChat(item)) this.#lastChatAt = performance.now()
    const ending = await this.#say(item, signal).catch((error): Ending => ({ how: 'unprepared', error }))
    if (signal.aborted) return
    if (isScheduledChat(item)) {
      this.#chatSenderContinuity.spoken(item.authorKey)
      this.#lastChatEndedAt = performance.now()
    }
    this.#state = 'idle'
    this.#finalPiecePlaying = false
    this.#setActive(undefined)
    this.#parts.reports.ended(item, ending)
    this.speakNext()
  }

  async #say(item: SpeechQueueItem, stop: AbortSignal): Promise<Ending> {
    const { rules, play } = this.#parts
    const { text, pieces, key } = this.#wording(item, this.#chatSenderContinuity.continues(item.authorKey))
    item.text = text
    this.#setActive(item)
    if (isScheduledChat(item)) this.#chatSenderContinuity.spoken(item.authorKey, item.queuedAt)
    const first = this.#speechPrefetch.take(item, key, stop)
    if (pieces.length === 0) return { how: 'dropped' }
    return speakPieces({
      pieces,
      first,
      prepare: (text) => this.#prepareNaturalSpeechPiece({ ...key, text }, stop),
      play,
      // Words that were changed meanwhile aren't those of this sound.
      wanted: () => rules.maySpeak(item) && item.text === text,
      lastPlaying: () => {
        this.#finalPiecePlaying = true
        this.#prefetchNextSpeech(item)
      },
      stop,
    })
  }

  #wording(item: SpeechQueueItem, continuesSender: boolean) {
    const text = this.#parts.rules.words(item, continuesSender)
    const pieces = speechChunks(text)
    return { text, pieces, key: { ...this.#parts.rules.voice(item), text: pieces[0] ?? '' } }
  }

  #prefetchNextSpeech(active: SpeechQueueItem): void {
    // This runs for every message that arrives, but only one is prepared ahead.
    if (this.waiting.items.includes(this.#speechPrefetch.heldItem!)) return
    const next = this.waiting.next()
    if (!next) return
    const continues = isScheduledChat(active)
      ? this.#chatSenderContinuity.continuesRightAfter(next.authorKey)
      : this.#chatSenderContinuity.continues(next.authorKey)
    this.#prepare(next, continues)
  }

  /** Makes the first sound of a chat message ahead of its turn. Other speech is too rare to need it. */
  #prepare(item: SpeechQueueItem, continuesSender: boolean): void {
    if (!isScheduledChat(item)) return
    const { pieces, key } = this.#wording(item, continuesSender)
    const { signal } = this.#playback
    if (!key.text) return
    this.#speechPrefetch.offer(
      item,
      key,
      signal,
      () => readySound(this.#prepareNaturalSpeechPiece(key, signal), pieces.length === 1),
      (held) => this.waiting.items.includes(held),
    )
  }

  #prepareNaturalSpeechPiece(
    { text, voice, rate }: { text: string; voice: string; rate: number },
    stop: AbortSignal,
  ): Promise<ArrayLike<number>> {
    const prepared = prepareNaturalChatWithRecovery(
      () => this.#parts.voice.speakNatural(text, voice, rate),
      () => !stop.aborted,
      () => this.#parts.reports.preparingAgain(),
    )
    return within(PREPARATION_LIMIT, prepared, 'Natural voice took too long for this message.')
  }

  /** Chat keeps the distance that the creator chose. Where several messages wait, one follows soon after the other. */
  #pauseBefore(item: SpeechQueueItem): number {
    const pause = isScheduledChat(item) ? chatPause(item) : 0
    if (pause === 0) return 0
    const next = this.#lastChatAt + pause
    const isBusy = this.waiting.items.filter(isScheduledChat).length >= BUSY_CHAT
    return (isBusy ? Math.min(next, this.#lastChatEndedAt + BUSY_PAUSE) : next) - performance.now()
  }

  #setActive(item: SpeechQueueItem | undefined): void {
    this.#active = item
    this.#parts.reports.changed(item)
  }
}
