import { holdsRemovedWords, isTakenBack, type RemovedViewer } from '../../../chat/chat-rules/removed-viewer.ts'
import { givesSubs } from '../../../support/alerts/alert-family.ts'
import { alertWorth } from '../../../support/alerts/alert-worth.ts'
import type { AlertEvent } from '../../../support/stream-events/alert-event.ts'
import type { Interactions } from '../../interactions/window/index.ts'
import { momentOf, tavrinShoutoutText, wantsThanks } from '../supporter-thanks.ts'
import type { Speech } from './speech.ts'
import type { SpokenNames } from './spoken-names.ts'

/** What is worth less than a dollar, such as a follow or a single Bit, can come by the dozen. */
const SMALL = 100
/** As many as can be said within a quarter of a minute, so that chat is heard again soon. */
const MOST_SMALL_WAITING = 5

/** Thanks viewers aloud for what they gave, and takes that back with what a platform takes away. */
export class ViewerThanks {
  readonly #speech: Pick<Speech, 'announce' | 'withdraw' | 'activeSpeech' | 'speechQueue'>
  readonly #names: SpokenNames
  readonly #interactions: Pick<Interactions, 'settings' | 'record'>

  constructor(speech: Speech, names: SpokenNames, interactions: Pick<Interactions, 'settings' | 'record'>) {
    this.#speech = speech
    this.#names = names
    this.#interactions = interactions
  }

  thank(event: AlertEvent): void {
    if (!this.#say(event)) return
    const kind = momentOf(event) === 'supporter' ? 'Supporter thank-you' : 'Stream event'
    this.#interactions.record(kind, [event.platform, event.eventType, event.title].filter(Boolean).join(' · '))
  }

  /** Answers whether there is something to say. */
  #say(event: AlertEvent): boolean {
    const text = tavrinShoutoutText(event, this.#interactions.settings, this.#names.spokenNameOptions())
    if (!text) return false
    // Fifty subscriptions can come one by one. The same words aren't said again while they still wait.
    if (givesSubs(event) && this.#speech.speechQueue.some((waiting) => waiting.text === text)) return true
    const worth = alertWorth(event)
    const size = worth < SMALL ? { kind: 'small thanks', mostWaiting: MOST_SMALL_WAITING } : { kind: 'thanks' }
    this.#speech.announce({
      ...size,
      text,
      event,
      worth,
      sourcePlatform: event.platform?.toLowerCase(),
      // After a raid, thanks can wait for minutes.
      canSpeak: () => wantsThanks(event, this.#interactions.settings),
    })
    return true
  }

  /** A banned viewer is neither thanked nor heard any more. One whose message was removed is thanked without it. */
  remove(viewer: RemovedViewer): void {
    const { activeSpeech, speechQueue } = this.#speech
    const waiting = [activeSpeech, ...speechQueue].map((item) => item?.event).filter((event) => event !== undefined)
    const reworded = waiting.filter((event) => holdsRemovedWords(viewer, event))
    const unwanted = new Set([...reworded, ...waiting.filter((event) => isTakenBack(viewer, event))])
    if (unwanted.size === 0) return
    void this.#speech.withdraw(({ event }) => event !== undefined && unwanted.has(event))
    const thanked = reworded.filter(({ eventType }) => eventType !== 'Channel Points')
    for (const event of thanked) this.#say({ ...event, message: '' })
  }
}
