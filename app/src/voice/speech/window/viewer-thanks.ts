import type { RemovedViewers } from '../../../chat/chat-rules/removed-viewers.ts'
import { givesSubs, localEventFamily } from '../../../support/alerts/alert-family.ts'
import type { AlertEvent } from '../../../support/stream-events/alert-event.ts'
import { eventViewer } from '../../../support/stream-events/event-viewer.ts'
import type { Interactions } from '../../interactions/window/index.ts'
import { momentOf, tavrinShoutoutText, wantsThanks } from '../supporter-thanks.ts'
import type { Speech } from './speech.ts'
import type { SpokenNames } from './spoken-names.ts'

/** Follows cost nothing and can come by the dozen. So many are said within a quarter of a minute, and chat is heard again. */
const MOST_FOLLOWS_WAITING = 5
/** More than the queue holds would push out whoever has waited longest, however much they gave. */
const MOST_THANKS_WAITING = 180

export interface ViewerThanksOptions {
  speech: Speech
  names: SpokenNames
  interactions: Pick<Interactions, 'settings' | 'record'>
  /** Whether the creator's settings at the service have viewers thanked aloud. */
  wanted(): boolean
}

/** Thanks viewers aloud for what they gave, and takes that back with what a platform takes away. */
export class ViewerThanks {
  readonly #speech: Pick<Speech, 'announce' | 'withdraw' | 'wasReadInChat' | 'activeSpeech' | 'speechQueue'>
  readonly #names: SpokenNames
  readonly #interactions: Pick<Interactions, 'settings' | 'record'>
  readonly #wanted: () => boolean

  constructor({ speech, names, interactions, wanted }: ViewerThanksOptions) {
    this.#speech = speech
    this.#names = names
    this.#interactions = interactions
    this.#wanted = wanted
  }

  thank(event: AlertEvent): void {
    const { settings } = this.#interactions
    const read = wantsThanks(event, settings) && this.#speech.wasReadInChat(event)
    if (!this.#say(read ? { ...event, message: '' } : event)) return
    const kind = momentOf(event) === 'supporter' ? 'Supporter thank-you' : 'Stream event'
    this.#interactions.record(kind, [event.platform, event.eventType, event.title].filter(Boolean).join(' · '))
  }

  /** Answers whether there is something to say. */
  #say(event: AlertEvent): boolean {
    const wording = () => tavrinShoutoutText(event, this.#interactions.settings, this.#names.spokenNameOptions())
    const text = wording()
    if (!text) return false
    // Fifty subscriptions can come one by one. The same words aren't said again while they still wait.
    if (givesSubs(event) && this.#speech.speechQueue.some((waiting) => waiting.text === text)) return true
    const isFollow = localEventFamily(event.eventType) === 'follow'
    this.#speech.announce({
      kind: isFollow ? 'follow thanks' : 'thanks',
      mostWaiting: isFollow ? MOST_FOLLOWS_WAITING : MOST_THANKS_WAITING,
      text,
      event,
      sourcePlatform: event.platform?.toLowerCase(),
      // After a raid, thanks can wait for minutes.
      canSpeak: () => this.#wanted() && wantsThanks(event, this.#interactions.settings),
      reword: () => ({ text: wording() }),
    })
    return true
  }

  /** A banned viewer is neither thanked nor heard any more. One whose message was removed is thanked without it. */
  judge(removed: RemovedViewers): void {
    const { activeSpeech, speechQueue } = this.#speech
    const waiting = [activeSpeech, ...speechQueue].map((item) => item?.event).filter((event) => event !== undefined)
    const reworded = waiting.filter((event) => removed.took(event.message ?? '', eventViewer(event)))
    const unwanted = new Set([...reworded, ...waiting.filter((event) => removed.has(eventViewer(event)))])
    if (unwanted.size === 0) return
    void this.#speech.withdraw(({ event }) => event !== undefined && unwanted.has(event))
    const thanked = reworded.filter(({ eventType }) => eventType !== 'Channel Points')
    for (const event of thanked) this.#say({ ...event, message: '' })
  }
}
