import { mergeShoutout, shoutoutKey } from '@qiv/events/shoutout-grouping'
import { localEventFamily } from '../alert-family.ts'
import type { PageAlert } from './page-alert.ts'

/** The same text for gifts that one card can show together; empty for an alert that stands alone. */
export function giftKey(alert: PageAlert): string {
  const { platform = '', eventType, giftName, source, support, soundUrl, visualUrl } = alert
  if (!giftName || source === 'direct-tiktok' || localEventFamily(eventType) !== 'gift') return ''
  // Whoever pays for a message gets a card with this message and this sum.
  if (support?.valueCents) return ''
  return JSON.stringify([platform.toLowerCase(), giftName.toLowerCase(), soundUrl, visualUrl])
}

const MOST_NAMES = 2

function namesOf(givers: readonly string[]): string {
  const others = givers.length - MOST_NAMES
  if (others < 1) return givers.join(' and ')
  return `${givers.slice(0, MOST_NAMES).join(', ')} and ${others} ${others === 1 ? 'other' : 'others'}`
}

function togetherTitle({ giftName, giftQuantity, _givers = [] }: PageAlert): string {
  const names = namesOf(_givers)
  if (giftName === 'Gifted Subscription') return `${names} gifted ${giftQuantity} subscriptions`
  return `${names} sent ${giftQuantity} ${giftName}`
}

function mergeGift(waiting: PageAlert, { giftQuantity = 1, senderName = '', message, _auditIds }: PageAlert): void {
  const givers = waiting._givers ?? [waiting.senderName ?? '']
  waiting._givers = [...new Set([...givers, senderName])].filter(Boolean)
  waiting.giftQuantity = (waiting.giftQuantity ?? 1) + giftQuantity
  waiting.message = [...new Set([waiting.message, message])].filter(Boolean).join(' · ')
  waiting._auditIds = [...new Set([...waiting._auditIds, ..._auditIds])]
  if (waiting._givers.length === 0) return
  waiting.title = togetherTitle(waiting)
  waiting.senderName = namesOf(waiting._givers)
}

/** Lets a waiting card take an alert in that belongs on it. False when the alert needs a card of its own. */
export function combineAlerts(waiting: readonly PageAlert[], alert: PageAlert): boolean {
  const creator = shoutoutKey(alert)
  const shoutout = creator && waiting.find((other) => shoutoutKey(other) === creator)
  if (shoutout) mergeShoutout(shoutout, alert)
  const gift = giftKey(alert)
  const gifts = gift && waiting.find((other) => giftKey(other) === gift)
  if (gifts) mergeGift(gifts, alert)
  return Boolean(shoutout || gifts)
}
