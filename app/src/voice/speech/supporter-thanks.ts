import { unnamedViewer } from '../../chat/chat-rules/sender-names.ts'
import { type AlertFamily, localEventFamily } from '../../support/alerts/alert-family.ts'
import type { AlertEvent } from '../../support/stream-events/alert-event.ts'
import { type InteractionSettings, interactsOn } from '../interactions/interaction-settings.ts'
import { voicedMessage } from './chat-speech.ts'
import { voicedViewerName } from './speech-text.ts'
import { type SpokenNameOptions, safeAnnouncement } from './spoken-name-safety.ts'

export type StreamMoment = 'raid' | 'supporter'

const momentWords: readonly [StreamMoment, RegExp][] = [
  ['raid', /raid|host/i],
  ['supporter', /gift|sub|bit|cheer|kick|super|member|donation|tip|rant/i],
]
const momentFamilies: Partial<Record<AlertFamily, StreamMoment>> = {
  raid: 'raid',
  subscription: 'supporter',
  membership: 'supporter',
  gift: 'supporter',
}

/** The title is searched only when the type of event is unknown: it holds names, and "Rabbit" is no cheer with bits. */
export function momentOf({ eventType = '', title = '' }: AlertEvent): StreamMoment | undefined {
  const family = localEventFamily(eventType)
  if (family !== 'all') return momentFamilies[family]
  return momentWords.find(([, words]) => words.test(`${eventType} ${title}`))?.[0]
}

function joined(...texts: (string | undefined)[]): string {
  return texts.filter(Boolean).join(' ')
}

/** TikTok's cards name the sender only in their title. */
function senderOf({ senderName, platform = '', title = '' }: AlertEvent): string {
  if (senderName || platform.toLowerCase() !== 'tiktok') return senderName ?? ''
  return title.match(/^(.+?) (?:sent|followed|subscribed) /)?.[1] ?? ''
}

/** The first number that the card shows beside the sender's name: “Player 1” gave more than one. */
function shownValue(event: AlertEvent): number {
  const { title = '', message } = event
  const [number = '0'] = joined(title.replace(senderOf(event), ''), message).match(/(?<![\w,])\d[\d,]*(?!\w)/) ?? []
  return Number(number.replaceAll(',', ''))
}

/** Whether the creator wants viewers thanked aloud for it. */
export function wantsThanks(event: AlertEvent, settings: InteractionSettings): boolean {
  if (!interactsOn(settings, (event.platform ?? '').toLowerCase())) return false
  if (momentOf(event) !== 'supporter') return true
  const value = shownValue(event)
  return settings.supporterThanks && (value === 0 || value >= settings.minimumSupportValue)
}

/** The spoken thanks, or the welcome, for one event; empty when nothing is said. */
export function tavrinShoutoutText(event: AlertEvent, settings: InteractionSettings, names: SpokenNameOptions): string {
  if (!wantsThanks(event, settings)) return ''
  const support = momentOf(event) === 'supporter'
  const opening = support ? 'Thank you!' : 'Let’s give a big shout-out!'
  const fallback = support ? 'Thank you for supporting the stream!' : 'Thanks for joining the stream!'
  return safeAnnouncement(
    joined(opening, event.title, voicedMessage(event.message ?? '')),
    fallback,
    withSender(event, names),
  )
}

/** The sender is named as everywhere else, also where the title writes them in another way than they may be spoken. */
function withSender(event: AlertEvent, names: SpokenNameOptions): SpokenNameOptions {
  const sender = senderOf(event)
  if (!sender) return names
  const usernames = event.senderUsername ? [event.senderUsername] : []
  const spoken = voicedViewerName(sender, { ...names, usernames })
  const rule = { name: sender, nickname: spoken === unnamedViewer ? '' : spoken }
  return { ...names, rules: [rule, ...(names.rules ?? [])] }
}
