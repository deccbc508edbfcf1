import { keepNewest } from '../../base/core/forget-oldest.ts'
import type { AlertEvent } from '../../support/stream-events/alert-event.ts'
import type { SpeechQueueItem } from './speech-queue.ts'

/** So far apart a platform's chat and its events may bring the same message. */
const APART_MS = 60_000
const MOST_KEPT = 200

/** Chat shows what paid for a message ("Cheer100 hello"); events may come without. */
function writtenWords(message = ''): string {
  const words = message.normalize('NFKC').toLowerCase().split(/\s+/)
  return words.filter((word) => !/^\p{L}+\d+$/u.test(word)).join(' ')
}

/** Whether a line of chat is the message that came with what its viewer gave. */
function isMessageOf(event: AlertEvent, { platform, senderName = '', chatSpeechInput }: SpeechQueueItem): boolean {
  const names = [event.senderUsername, event.senderName, event.viewerLogin, event.viewerName]
  return (
    platform === event.platform?.toLowerCase() &&
    names.some((name) => name?.toLowerCase() === senderName.toLowerCase()) &&
    writtenWords(chatSpeechInput?.message) === writtenWords(event.message)
  )
}

/** What came a moment ago, until its other half is found. */
class Lately<Value> {
  readonly #entries = new Map<Value, number>()

  add(value: Value): void {
    keepNewest(this.#entries, value, performance.now(), MOST_KEPT)
  }

  take(isMeant: (value: Value) => boolean): boolean {
    const now = performance.now()
    const found = [...this.#entries].find(([value, at]) => now - at <= APART_MS && isMeant(value))
    return found !== undefined && this.#entries.delete(found[0])
  }
}

/** What a viewer paid to say comes twice, with the event and as a line of chat, in either order. It is said once. */
export class PaidMessages {
  readonly #read = new Lately<SpeechQueueItem>()
  readonly #told = new Lately<AlertEvent>()

  /** A line of chat begins. */
  begins(line: SpeechQueueItem): void {
    if (line.chatSpeechInput && !line.event) this.#read.add(line)
  }

  /** Whether chat has read the message of this event. Otherwise the event tells it, and no line of chat does. */
  wasRead(event: AlertEvent): boolean {
    const read = this.#read.take((line) => isMessageOf(event, line))
    if (!read) this.#told.add(event)
    return read
  }

  /** Whether an event tells what this line says. */
  isTold(line: SpeechQueueItem): boolean {
    return !line.event && this.#told.take((event) => isMessageOf(event, line))
  }
}
