/*
 * Turns the answers of the alert feed into speech, and takes things back when moderation or a
 * change of creator makes them unwanted. An answer first renews the settings and the creator it
 * holds for, then goes to the point-drop speech, and then its events are sorted into shout-outs,
 * redemptions read aloud, or inbox moments with thanks. Queued speech carries a check that looks
 * at the current state again, so what is turned off while it waits stays unsaid. The removed
 * viewers are shared: moderation fills them, and new events, noted moments and queued thanks are
 * measured against them.
 */
import type { PageStorage } from '../../../base/core/page-storage.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { type ChatModerationEvent, madeLine, type TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import { moderationReasons } from '../../../chat/chat-rules/moderation-reasons.ts'
import { RemovedViewers } from '../../../chat/chat-rules/removed-viewers.ts'
import { unnamedViewer } from '../../../chat/chat-rules/sender-names.ts'
import type { AlertFeedAnswer } from '../../../support/alerts/window/index.ts'
import type { AlertEvent } from '../../../support/stream-events/alert-event.ts'
import { eventViewer } from '../../../support/stream-events/event-viewer.ts'
import { channelPointLooks } from '../../../support/stream-events/reward-look.ts'
import { isToldElsewhere } from '../../../support/stream-events/told-elsewhere.ts'
import { interactsOn } from '../../interactions/interaction-settings.ts'
import type { Interactions } from '../../interactions/window/index.ts'
import { createPointDropSpeech, type PointDropSpeech } from '../point-drop-speech.ts'
import { combinedShoutout, ShoutoutSpeech } from '../shoutout-speech.ts'
import type { Speech } from './speech.ts'
import type { SpokenNames } from './spoken-names.ts'
import { type Inbox, StreamMoments } from './stream-moments.ts'
import { ViewerThanks } from './viewer-thanks.ts'

export interface SpokenEventsOptions {
  speech: Speech
  names: SpokenNames
  status: StatusView
  storage: PageStorage
  attention: Inbox
  interactions: Pick<Interactions, 'settings' | 'record'>
}

/** Supporters are thanked even after an outage of some minutes, but not for what they gave while the computer slept. */
const LONGEST_OUTAGE = 600_000

/** Answers what happens on the stream: thanks, shout-outs, invitations, and redeemed messages that are read aloud. */
export class SpokenEvents {
  readonly #parts: SpokenEventsOptions
  readonly #moments: StreamMoments
  readonly #thanks: ViewerThanks
  readonly #shoutouts: ShoutoutSpeech
  readonly #pointDrop: PointDropSpeech
  /** The creator whose latest answer says that thanks and shout-outs are on; empty when they are off. */
  #announcingFor = ''
  /** The latest settings of the service. */
  #settings: unknown
  /** Support of theirs can still arrive. */
  readonly #removed = new RemovedViewers()

  constructor(parts: SpokenEventsOptions) {
    const { speech, names, status, storage, attention, interactions } = parts
    this.#parts = parts
    this.#moments = new StreamMoments(attention)
    // Thanks and shout-outs carry this same check, so a later answer that turns them off, or
    // another creator, also stops those already waiting.
    const wanted = () => this.#announces()
    this.#thanks = new ViewerThanks({ speech, names, interactions, wanted })
    this.#shoutouts = new ShoutoutSpeech((events) => {
      const text = names.safeAnnouncement(combinedShoutout(events), 'Go and see a fellow creator. The link is in chat.')
      speech.announce({ text, kind: 'shoutout', canSpeak: wanted })
    })
    this.#pointDrop = createPointDropSpeech({
      storage,
      // An entry meant for another creator than the connected one fails here, before settings,
      // session and pause are looked at.
      eligible: (creatorId) => creatorId === status.creator && this.mayAnnounce(),
      enqueue: (text, announcement) =>
        speech.announce({
          text,
          kind: 'points-drop',
          mostWaiting: 1,
          canSpeak: () => this.#pointDrop.canSpeak(announcement),
        }),
    })
    status.arrive((_, { creatorChanged }) => {
      if (creatorChanged) this.#forgetCreator()
    })
  }

  /** Whether the creator wants viewers told things now: a session runs, thanks are on and speech isn't paused. */
  mayAnnounce(): boolean {
    const { status, speech } = this.#parts
    return this.#announces() && status.sessionActive && !speech.speechPaused
  }

  take({ creatorId, answer, ageMilliseconds }: AlertFeedAnswer): void {
    this.#settings = answer.settings
    // Must be set before the point drop is received, whose eligible check reads it through
    // mayAnnounce. A missing setting counts as on; it takes an explicit false to turn
    // announcements off.
    this.#announcingFor = answer.settings.tavrinShoutoutsEnabled === false ? '' : creatorId
    this.#pointDrop.receive(creatorId, answer.pointDropEntry, ageMilliseconds)
    // With announcements off, the events of this answer are dropped altogether, inbox moments
    // included.
    if (this.#announcingFor) for (const event of answer.events) this.#speakOf(event)
    else this.#shoutouts.clear()
  }

  /** The feed was lost. */
  lost(): void {
    this.#pointDrop.invalidate()
  }

  moderate({ viewer }: ChatModerationEvent): void {
    if (!viewer) return
    // The viewer has to be added first, because both judge calls below read this same collection.
    this.#removed.add(viewer)
    this.#moments.judge(this.#removed)
    this.#thanks.judge(this.#removed)
  }

  /** Whoever was banned and writes again is thanked again. */
  hear({ letBackIn }: Pick<TavrinChatMessage, 'letBackIn'>): void {
    if (letBackIn) this.#removed.wrote(letBackIn)
  }

  /** The stream is over: what was still being gathered is never said. */
  ended(): void {
    this.#shoutouts.clear()
  }

  #announces(): boolean {
    const { creator } = this.#parts.status
    // With no creator connected and announcements off, both sides would be empty and therefore
    // equal, hence the first test.
    return creator !== '' && this.#announcingFor === creator
  }

  /**
   * Queued thanks aren't cleared here. Their check fails as soon as the connected creator differs
   * from the one the latest answer was for.
   */
  #forgetCreator(): void {
    this.#shoutouts.clear()
    this.#moments.forget()
    this.#removed.replace([])
  }

  #speakOf(event: AlertEvent): void {
    if (isToldElsewhere(event, this.#parts.status.current?.tiktokSource === 'direct')) return
    // Shout-outs leave here, before the removal and age checks that the other events go through.
    if (event.eventType === 'Creator Shoutout') {
      this.#shoutouts.add(event)
      return
    }
    // An event eleven minutes old gives 660,000 and is over; one of exactly ten minutes isn't.
    // Without a createdAt the difference is NaN, the comparison is false, and the event counts as
    // recent.
    const over = Date.now() - Date.parse(event.createdAt ?? '') > LONGEST_OUTAGE
    const viewer = eventViewer(event)
    if (this.#removed.has(viewer)) return
    // The event is copied without its message, so support is still noted and thanked while the
    // removed words are not repeated. A redemption treated this way has no text left and isn't
    // read.
    const left = this.#removed.took(event.message ?? '', viewer) ? { ...event, message: '' } : event
    if (event.eventType === 'Channel Points') {
      if (!over) this.#readRedemptionAloud(left)
      return
    }
    // The inbox gets the event even when it is too old for thanks aloud.
    this.#moments.note(left)
    if (!over) this.#thanks.thank(left)
  }

  #readRedemptionAloud(event: AlertEvent): void {
    const { status, speech, interactions } = this.#parts
    const profile = status.current?.tavrinProfile ?? {}
    const platform = event.platform?.toLowerCase()
    const { message: text, viewerName, viewerLogin, viewerId, createdAt } = event
    if (!event.readAloud || !text || (platform !== 'twitch' && platform !== 'kick')) return
    // Asked once before queueing and handed along for later, since the creator may switch off
    // interactions or this reward while the message waits.
    const canSpeak = () =>
      this.#announces() && interactsOn(interactions.settings, platform) && this.#isReadAloud(platform, event.rewardId)
    if (!canSpeak()) return
    // The redemption is given the form of a chat line so that chat moderation and the chat speech
    // queue can handle it. Event 42 becomes redemption:42, an id that marks where it came from.
    const message = madeLine({
      id: `redemption:${event.id}`,
      platform,
      authorName: viewerName || unnamedViewer,
      authorUsername: viewerLogin,
      authorId: viewerId,
      roles: [],
      message: text,
      publishedAt: createdAt,
      profile,
    })
    // A message that breaks a moderation rule stays unread, and one already heard from chat isn't
    // read a second time.
    if (moderationReasons(message, profile.moderation).length > 0 || speech.wasReadInChat(event)) return
    speech.queueChatSpeech(message, { event, canSpeak })
  }

  /** Whether the creator still wants to hear what viewers write for this reward. */
  #isReadAloud(platform: PlatformId, rewardId: unknown): boolean {
    const reward = channelPointLooks(this.#settings).find(
      (each) => each.provider === platform && each.rewardId === rewardId,
    )
    // A reward that the latest settings don't list leaves this undefined, which counts as read
    // aloud.
    return reward?.readAloud !== false
  }
}
