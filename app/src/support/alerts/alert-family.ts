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
