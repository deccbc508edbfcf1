import { type ChatSpeechInput, summarizeChatSpeech } from './chat-speech.ts'

/** After this long without chat, the same sender is named again. */
const SENDER_NAME_REPEAT_PAUSE_MS = 20_000

/** Remembers whose chat was spoken last, so that a sender who goes on isn't named before every message. */
export class ChatSenderContinuity {
  #last: { authorKey?: string; at: number } | undefined

  continues(authorKey: string | undefined, now = performance.now()): boolean {
    const pause = now - (this.#last?.at ?? Number.NaN)
    return this.continuesRightAfter(authorKey) && pause >= 0 && pause < SENDER_NAME_REPEAT_PAUSE_MS
  }

  /** Whether this sender also wrote the message that is being spoken now. */
  continuesRightAfter(authorKey: string | undefined): boolean {
    return Boolean(authorKey) && this.#last?.authorKey === authorKey
  }

  spoken(authorKey: string | undefined, at = performance.now()): void {
    this.#last = { authorKey, at }
  }

  reset(): void {
    this.#last = undefined
  }
}

/** The words to speak for a chat message once its turn has come. */
export function chatSpeechTextForDispatch(
  input: ChatSpeechInput,
  readSenderNames: boolean,
  continuesSender: boolean,
): string {
  return summarizeChatSpeech({ ...input, readSenderNames: readSenderNames && !continuesSender }).speech
}
