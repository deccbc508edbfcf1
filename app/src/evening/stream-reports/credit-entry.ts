import { label, text } from '../../base/core/normalize.ts'
import type { CreditCategory, CreditEntry, RecapEvent } from './stream-recap.ts'

const LONGEST_TITLE = 180

/** Tried in this order: a gifted subscription is a subscription. */
const categories: [CreditCategory, RegExp][] = [
  ['raids', /raid|host/],
  ['followers', /follow/],
  ['subscriptions', /sub|member/],
  ['gifts', /gift/],
  ['donations', /donat|tip|cheer|bit|kicks|super.?(?:chat|sticker)|rant/],
]

/** The row that thanks for an event in the ending credits; nothing for what isn't thanked for. */
export function creditEntry(event: Partial<RecapEvent>): CreditEntry | undefined {
  const kind = (event.eventType ?? '').toLowerCase()
  const category = categories.find(([, names]) => names.test(kind))?.[0]
  const title = label(event.title, LONGEST_TITLE)
  if (!category || !title) return undefined
  const { viewer } = event
  return {
    category,
    title,
    platform: text(event.platform, 30),
    reference: text(event.referenceId, 160),
    ...(viewer && { viewer }),
  }
}
