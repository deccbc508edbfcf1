import type { AlertEvent } from '../stream-events/alert-event.ts'

/** What an event is, whatever each platform calls it. A rule's `eventType` is one of these. */
const alertFamilies = [
  'all',
  'follow',
  'subscription',
  'gifted-sub',
  'raid',
  'gift',
  'membership',
  'shoutout',
  'purchase',
  'points-wheel',
  'channel-points',
] as const

/** No event has the family "gifted-sub" or "points-wheel": rules of these types are found in their own way. */
export type AlertFamily = (typeof alertFamilies)[number]

/** The first pattern that fits decides. */
const families: readonly [AlertFamily, RegExp][] = [
  ['channel-points', /^channel points$/],
  ['purchase', /purchase/],
  ['shoutout', /shoutout/],
  ['raid', /raid/],
  ['follow', /follow/],
  ['subscription', /sub/],
  ['membership', /member/],
  ['gift', /gift|bits|cheer|kicks|super|donation|tip|rant/],
]

export function localEventFamily(eventType: string | undefined): AlertFamily {
  const words = (eventType ?? '').toLowerCase()
  return families.find(([, pattern]) => pattern.test(words))?.[0] ?? 'all'
}

/** The gift as which gifted subscriptions come. A platform's own alert for them is kept by this name. */
export const giftedSubDetail = 'Gifted Subscription'

/** A gift as people call it: the service writes “Kicks”. */
export const shownGift = (name = '') => (name === 'Kicks' ? 'KICKs' : name)

export function givesSubs({ giftName, support }: Pick<AlertEvent, 'giftName' | 'support'>): boolean {
  return giftName === giftedSubDetail || support?.kind?.startsWith('gifted-') === true
}

/** What an alert says of a gift from the page of a TikTok LIVE, which doesn't vouch for who sent it and how many. */
export const tiktokGiftTitle = (gift: string) => `${gift} just arrived`
