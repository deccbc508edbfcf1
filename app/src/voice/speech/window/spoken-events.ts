import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import { text as cutText } from '../../../base/core/normalize.ts'
import type { PageStorage } from '../../../base/core/page-storage.ts'
import { isPlatform } from '../../../base/core/platforms.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import type { ChatModerationEvent, TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import { moderationReasons } from '../../../chat/chat-rules/moderation-reasons.ts'
import { isFromRemovedViewer, type RemovedViewer } from '../../../chat/chat-rules/removed-viewer.ts'
import type { LiveAttention } from '../../../evening/live-attention/window/index.ts'
import { alertWorth } from '../../../support/alerts/alert-worth.ts'
import type { AlertFeedAnswer } from '../../../support/alerts/window/index.ts'
import type { AlertEvent } from '../../../support/stream-events/alert-event.ts'
import { interactsOn } from '../../interactions/interaction-settings.ts'
import type { Interactions } from '../../interactions/window/index.ts'
import { createPointDropSpeech } from '../point-drop-speech.ts'
import { combinedShoutout, ShoutoutSpeech } from '../shoutout-speech.ts'
import { momentOf, tavrinShoutoutText } from '../supporter-thanks.ts'
import type { Speech } from './speech.ts'
import type { SpokenNames } from './spoken-names.ts'

export interface SpokenEvents {
  take(answer: AlertFeedAnswer): void
  lost(): void
  /** Takes back the thanks for a viewer whose words a platform removed. */
  moderate(removal: ChatModerationEvent): void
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
  attention: Pick<LiveAttention, 'addLiveAttention' | 'forgetAttentionWhere'>
  interactions: Pick<Interactions, 'settings'>
}

const THANKS = 'thanks'
const SMALL_THANKS = 'small thanks'
const ownRows = 'QIV Control'
const LONGEST_DETAIL = 280
/** Supporters are thanked even after an outage of some minutes, but not for what they gave while the computer slept. */
const LONGEST_OUTAGE = 600_000
/** What is worth less than a dollar, such as a follow or a single Bit, comes by the dozen and lets chat go first. */
const SMALL = 100
const MOST_SMALL_WAITING = 3
/** As many as can be said within a minute. */
const MOST_THANKS_WAITING = 15
const MOST_REMOVED = 1000
const MOST_MOMENTS = 100

/** Answers what happens on the stream: thanks, shout-outs, invitations, and redeemed messages that are read aloud. */
export function createSpokenEvents(parts: SpokenEventsOptions): SpokenEvents {
  const { speech, names, status, storage, attention, interactions } = parts
  /** The creator whose latest answer says that thanks and shout-outs are on; empty when they are off. */
  let announcingFor = ''
  /** The newest last. */
  let removed: readonly RemovedViewer[] = []
  /** What the creator's inbox tells of viewers, by its key there. */
  const moments = new Map<string, AlertEvent>()
  const isTakenBack = (event: AlertEvent) => removed.some((viewer) => isFromRemovedViewer(viewer, event))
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
    const dedupeKey = `alert:${id}`
    moments.set(dedupeKey, event)
    forgetOldest(moments, MOST_MOMENTS)
    attention.addLiveAttention({
      dedupeKey,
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
    const worth = alertWorth(event)
    const thanks = { text, sourcePlatform: platform, worth, canSpeak: () => !isTakenBack(event) }
    if (worth < SMALL)
      speech.announce({ ...thanks, kind: SMALL_THANKS, mostWaiting: MOST_SMALL_WAITING, givesWay: true })
    else speech.announce({ ...thanks, kind: THANKS, mostWaiting: MOST_THANKS_WAITING })
  }

  status.arrive((_, { creatorChanged }) => {
    if (!creatorChanged) return
    creatorShoutoutSpeech.clear()
    removed = []
    moments.clear()
  })
  return {
    take({ creatorId, answer, ageMilliseconds }) {
      announcingFor = answer.settings.tavrinShoutoutsEnabled === false ? '' : creatorId
      pointDrop.receive(creatorId, answer.pointDropEntry, ageMilliseconds)
      if (announcingFor) for (const event of answer.events) speakOf(event)
      else creatorShoutoutSpeech.clear()
    },
    moderate({ viewer }) {
      if (!viewer) return
      removed = [...removed, viewer].slice(-MOST_REMOVED)
      attention.forgetAttentionWhere(({ dedupeKey }) => {
        const moment = moments.get(dedupeKey)
        return moment !== undefined && isFromRemovedViewer(viewer, moment)
      })
      void speech.withdraw(({ kind, canSpeak }) => (kind === THANKS || kind === SMALL_THANKS) && canSpeak?.() === false)
    },
    mayAnnounce,
    lost: () => pointDrop.invalidate(),
    ended: () => creatorShoutoutSpeech.clear(),
  }
}
