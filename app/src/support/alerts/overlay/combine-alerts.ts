import { mergeShoutout, shoutoutKey } from '@qiv/events/shoutout-grouping'
import { counted } from '../../../base/core/counted.ts'
import { giftedSubDetail, localEventFamily, shownGift } from '../alert-family.ts'
import type { Giver, PageAlert } from './page-alert.ts'

/** The same text for gifts that one card can show together; empty for an alert that stands alone. */
export function giftKey(alert: PageAlert): string {
  const { platform = '', eventType, giftName, source, support, soundUrl, visualUrl } = alert
  if (!giftName || source === 'direct-tiktok' || localEventFamily(eventType) !== 'gift') return ''
  // Whoever pays for a message gets a card with this message and this sum.
  if (support?.valueCents) return ''
  return JSON.stringify([platform.toLowerCase(), giftName.toLowerCase(), soundUrl, visualUrl])
}

const MOST_NAMES = 2

function namesOf(givers: readonly Giver[]): string {
  const names = givers.map(({ name }) => name)
  const others = names.length - MOST_NAMES
  if (others < 1) return names.join(' and ')
  return `${names.slice(0, MOST_NAMES).join(', ')} and ${counted(others, 'other')}`
}

function togetherTitle({ giftName, giftQuantity, _givers = [] }: PageAlert): string {
  const names = namesOf(_givers)
  if (giftName === giftedSubDetail) return `${names} gifted ${giftQuantity} subscriptions`
  return `${names} sent ${giftQuantity} ${shownGift(giftName)}`
}

const giversOf = ({ _givers, senderName: name = '', giftQuantity: quantity = 1 }: PageAlert): readonly Giver[] =>
  _givers ?? (name ? [{ name, quantity }] : [])

/** Each giver once. A card has room for two names, and whoever gave most must not be among the "others". */
function greatestFirst(givers: readonly Giver[]): Giver[] {
  const totals = new Map<string, number>()
  for (const { name, quantity } of givers) totals.set(name, (totals.get(name) ?? 0) + quantity)
  return [...totals].map(([name, quantity]) => ({ name, quantity })).sort((a, b) => b.quantity - a.quantity)
}

function mergeGift(waiting: PageAlert, gift: PageAlert): void {
  waiting._givers = greatestFirst([...giversOf(waiting), ...giversOf(gift)])
  waiting.giftQuantity = (waiting.giftQuantity ?? 1) + (gift.giftQuantity ?? 1)
  waiting.message = [...new Set([waiting.message, gift.message])].filter(Boolean).join(' · ')
  waiting._auditIds = [...new Set([...waiting._auditIds, ...gift._auditIds])]
  if (waiting._givers.length === 0) return
  waiting.title = togetherTitle(waiting)
  waiting.senderName = namesOf(waiting._givers)
}

function merge(card: PageAlert, alert: PageAlert): void {
  if (shoutoutKey(alert)) mergeShoutout(card, alert)
  else mergeGift(card, alert)
}

/** Makes a card anew of the alerts that it stands for. It stays the same object, which others hold. */
export function composeCard(card: PageAlert, parts: readonly PageAlert[]): void {
  const [first, ...others] = parts.map((part) => ({ ...part }))
  for (const field of Object.keys(card)) delete card[field]
  Object.assign(card, first)
  for (const other of others) merge(card, other)
  if (parts.length > 1) card._parts = parts
}

/** Lets a waiting card take an alert in that belongs on it. False when the alert needs a card of its own. */
export function combineAlerts(waiting: readonly PageAlert[], alert: PageAlert): boolean {
  const key = shoutoutKey(alert) || giftKey(alert)
  const card = key && waiting.find((other) => (shoutoutKey(other) || giftKey(other)) === key)
  if (!card) return false
  composeCard(card, [...(card._parts ?? [{ ...card }]), alert])
  return true
}
