import type { AlertEvent } from '../alerts/alert-event.ts'
import { localEventFamily } from '../alerts/alert-family.ts'
import { isPlatform, type PlatformId } from '../core/platforms.ts'
import { spokenViewerName, unnamedViewer } from './speech-text.ts'
import { type SpokenNameOptions, safeAnnouncement } from './spoken-name-safety.ts'

/** What the creator lets the assistant say to viewers. */
export interface InteractionSettings {
  supporterThanks: boolean
  /** Support that shows a smaller number isn't thanked for aloud. */
  minimumSupportValue: number
  platforms: Record<PlatformId, boolean>
}

export const usualInteractionSettings: InteractionSettings = {
  supporterThanks: true,
  minimumSupportValue: 0,
  platforms: { tiktok: true, twitch: true, kick: true, youtube: true, rumble: true },
}

export function interactsOn({ platforms }: InteractionSettings, platform: string): boolean {
  return !isPlatform(platform) || platforms[platform]
}

const supportWords = /gift|sub|bit|cheer|kick|super|member|donation|tip|rant/i
const supportFamilies = ['subscription', 'membership', 'gift']

/** A known type of event decides alone. A title holds names, and a follow by "Rabbit" brings no bits. */
function isSupport({ eventType = '', title = '' }: AlertEvent): boolean {
  const family = localEventFamily(eventType)
  return family === 'all' ? supportWords.test(`${eventType} ${title}`) : supportFamilies.includes(family)
}

function joined(...texts: (string | undefined)[]): string {
  return texts.filter(Boolean).join(' ')
}

/** The first number that the card shows. */
function shownValue({ title, message }: AlertEvent): number {
  const [number = '0'] = joined(title, message).match(/(?<![\w,])\d[\d,]*(?!\w)/) ?? []
  return Number(number.replaceAll(',', ''))
}

/** TikTok's cards name the sender only in their title. */
function senderOf({ senderName, platform = '', title = '' }: AlertEvent): string {
  if (senderName || platform.toLowerCase() !== 'tiktok') return senderName ?? ''
  return title.split(/ (?:sent|followed|subscribed) /)[0]!
}

/** The spoken thanks, or the welcome, for one event; empty when nothing is said. */
export function tavrinShoutoutText(event: AlertEvent, settings: InteractionSettings, names: SpokenNameOptions): string {
  if (!interactsOn(settings, (event.platform ?? '').toLowerCase())) return ''
  const support = isSupport(event)
  if (support) {
    const value = shownValue(event)
    if (!settings.supporterThanks || (value !== 0 && value < settings.minimumSupportValue)) return ''
  }
  const opening = support ? 'Thank you!' : 'Let’s give a big shout-out!'
  const fallback = support ? 'Thank you for supporting the stream!' : 'Thanks for joining the stream!'
  return safeAnnouncement(joined(opening, event.title, event.message), fallback, withSender(event, names))
}

/** The sender is named as everywhere else, also where the title writes them in another way than they may be spoken. */
function withSender(event: AlertEvent, names: SpokenNameOptions): SpokenNameOptions {
  const sender = senderOf(event)
  if (!sender) return names
  const usernames = event.senderUsername ? [event.senderUsername] : []
  const spoken = spokenViewerName(sender, { ...names, usernames })
  const rule = { name: sender, nickname: spoken === unnamedViewer ? '' : spoken }
  return { ...names, rules: [rule, ...(names.rules ?? [])] }
}
