import { localEventFamily } from '../../alerts/alert-family.ts'
import type { AlertFeedAnswer } from '../../alerts/window/index.ts'
import type { TavrinChatMessage } from '../../chat-readers/chat-message.ts'
import { moderationReasons } from '../../chat-rules/moderation-reasons.ts'
import { text as cutText } from '../../core/normalize.ts'
import type { PageStorage } from '../../core/page-storage.ts'
import { isPlatform } from '../../core/platforms.ts'
import { interactsOn } from '../../interactions/interaction-settings.ts'
import type { Interactions } from '../../interactions/window/index.ts'
import type { LiveAttention } from '../../live-attention/window/index.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'
import type { StatusView } from '../../window-shell/window/index.ts'
import { createPointDropSpeech } from '../point-drop-speech.ts'
import { combinedShoutout, ShoutoutSpeech } from '../shoutout-speech.ts'
import { momentOf, tavrinShoutoutText } from '../supporter-thanks.ts'
import type { Speech } from './speech.ts'
import type { SpokenNames } from './spoken-names.ts'

export interface SpokenEvents {
  take(answer: AlertFeedAnswer): void
  lost(): void
  /** Whether the creator wants viewers told things now: a session runs, thanks are on and speech isn't paused. */
  mayAnnounce(): boolean
  /** The stream is over: what was still being gathered is never said. */
  ended(): void
}

export interface SpokenEventsOptions {
  speech: Speech
  names: SpokenNames
  status: StatusView
  storage: PageStorage
  attention: Pick<LiveAttention, 'addLiveAttention'>
  interactions: Pick<Interactions, 'settings'>
}

const ownRows = 'QIV Control'
const LONGEST_DETAIL = 280
/** Supporters are thanked even after an outage of some minutes, but not for what they gave while the computer slept. */
const LONGEST_OUTAGE = 600_000
/** Follows can come by the dozen. Paid support has no such limit. */
const MOST_FOLLOWS_WAITING = 3

/** Answers what happens on the stream: thanks, shout-outs, invitations, and redeemed messages that are read aloud. */
export function createSpokenEvents(parts: SpokenEventsOptions): SpokenEvents {
  const { speech, names, status, storage, attention, interactions } = parts
  /** The creator whose latest answer says that thanks and shout-outs are on; empty when they are off. */
  let announcingFor = ''
  const profile = () => status.current?.tavrinProfile ?? {}

  const mayAnnounce = () =>
    status.creator !== '' && announcingFor === status.creator && status.sessionActive && !speech.speechPaused

  const creatorShoutoutSpeech = new ShoutoutSpeech((events) => {
    const text = names.safeAnnouncement(combinedShoutout(events), 'Go and see a fellow creator. The link is in chat.')
    speech.announce({ text, kind: 'shoutout' })
  })
  const pointDrop = createPointDropSpeech({
    storage,
    eligible: (creatorId) => creatorId === status.creator && mayAnnounce(),
    enqueue: (text, announcement) =>
      speech.announce({
        text,
        kind: 'points-drop',
        mostWaiting: 1,
        canSpeak: () => pointDrop.canSpeak(announcement),
      }),
  })

  function readRedemptionAloud(event: AlertEvent): void {
    const platform = event.platform?.toLowerCase()
    const { message: text, viewerName, viewerLogin, viewerId, createdAt } = event
    if (!event.readAloud || !text || !isPlatform(platform) || !interactsOn(interactions.settings, platform)) return
    if (platform !== 'twitch' && platform !== 'kick') return
    const message: TavrinChatMessage = {
      id: `redemption:${event.id}`,
      platform,
      authorName: viewerName || 'A viewer',
      authorUsername: viewerLogin,
      authorId: viewerId,
      roles: [],
      message: text,
      publishedAt: createdAt,
      // The viewer paid for it with their points, so it is read also where only questions and mentions are.
      profile: { ...profile(), readAllChat: true },
      responseWorthyQuestion: false,
      blockedPhraseMatched: false,
    }
    if (moderationReasons(message, profile().moderation).length === 0) speech.queueChatSpeech(message)
  }

  /** Lets the creator see on the Live page whom to greet. */
  function noteMoment(event: AlertEvent): void {
    const kind = momentOf(event)
    if (!kind) return
    const { id, platform, title, message, createdAt } = event
    attention.addLiveAttention({
      dedupeKey: `alert:${id}`,
      kind,
      priority: kind === 'raid' ? 'high' : 'normal',
      title: kind === 'raid' ? 'Incoming raid' : 'Supporter moment',
      detail: cutText([platform, title, message].filter(Boolean).join(' · '), LONGEST_DETAIL),
      platform,
      referenceId: String(id),
      createdAt,
    })
  }

  function speakOf(event: AlertEvent): void {
    const platform = event.platform?.toLowerCase()
    // The assistant reads TikTok itself and thanks those viewers there.
    if (event.platform === ownRows || (platform === 'tiktok' && status.current?.tiktokSource === 'direct')) return
    if (event.eventType === 'Creator Shoutout') {
      creatorShoutoutSpeech.add(event)
      return
    }
    const over = Date.now() - Date.parse(event.createdAt ?? '') > LONGEST_OUTAGE
    if (event.eventType === 'Channel Points') {
      if (!over) readRedemptionAloud(event)
      return
    }
    noteMoment(event)
    if (over) return
    const text = tavrinShoutoutText(event, interactions.settings, names.spokenNameOptions())
    if (!text) return
    const thanks = { text, sourcePlatform: platform }
    if (localEventFamily(event.eventType) === 'follow')
      speech.announce({ ...thanks, kind: 'follow-thanks', mostWaiting: MOST_FOLLOWS_WAITING })
    else speech.announce({ ...thanks, kind: 'thanks' })
  }

  status.arrive((_, { creatorChanged }) => {
    if (creatorChanged) creatorShoutoutSpeech.clear()
  })
  return {
    take({ creatorId, answer, ageMilliseconds }) {
      announcingFor = answer.settings.tavrinShoutoutsEnabled === false ? '' : creatorId
      pointDrop.receive(creatorId, answer.pointDropEntry, ageMilliseconds)
      if (announcingFor) for (const event of answer.events) speakOf(event)
      else creatorShoutoutSpeech.clear()
    },
    mayAnnounce,
    lost: () => pointDrop.invalidate(),
    ended: () => creatorShoutoutSpeech.clear(),
  }
}
