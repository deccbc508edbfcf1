import { localEventFamily, tiktokGiftTitle } from '../alert-family.ts'
import type { PageAlert } from './page-alert.ts'

/** An alert's title in the parts that a card sets apart. Put together, they are the title again. */
export interface AlertHeadline {
  /** What stands before the name, as in "Go and see Nova". */
  before: string
  /** The viewer; the whole title when it names nobody. */
  name: string
  after: string
  /** How much was given or how many came, where `after` says so; empty otherwise. */
  amount: string
}

const DEED =
  /^(.{1,100}?)\s(?:—|(?:followed|subscribed|resubscribed|joined|gifted|gave|cheered|sent|redeemed|bought|donated|raided|became|is|just)\b)/i
/** "$5.00", "25 viewers", "5,000 Bits!": punctuation included, or it could stand alone on the next line. */
const AMOUNT = /(?:[A-Z]{0,3}[$€£¥₹₩]\s?\d(?:[\d.,]*\d)?|\d(?:[\d.,]*\d)?(?:\s\p{L}+)?)[!.]*/u
const counted = ['gift', 'raid', 'subscription', 'membership']

/** The viewer with whom a title begins; the whole title when it names nobody. */
export function namedFirst(title: string): string {
  return DEED.exec(title)?.[1] ?? title
}

/**
 * What the card says. A notice from the page of a TikTok LIVE comes with a title that is meant for the creator; whom it is
 * about stands in its message, and for a gift nowhere.
 */
export function alertWords(alert: PageAlert): Record<'title' | 'message', string> {
  const { source, eventType, giftName, title = '', message = '' } = alert
  if (source !== 'direct-tiktok') return { title, message }
  const words = localEventFamily(eventType) === 'gift' ? giftName && tiktokGiftTitle(giftName) : message
  return words ? { title: words, message: '' } : { title, message }
}

function amountIn(words: string, giftName = ''): string {
  // A gift's name may be several words, which stay together.
  const found = AMOUNT.exec(words.replace(giftName, 'x'.repeat(giftName.length)))
  return found ? words.slice(found.index, found.index + found[0].length) : ''
}

export function alertHeadline(alert: PageAlert): AlertHeadline {
  const { title } = alertWords(alert)
  const gift = alert.source === 'direct-tiktok' ? alert.giftName : ''
  const known = [alert.senderName, alert.viewerName, gift].find((name) => name?.trim() && title.includes(name.trim()))
  const name = known?.trim() || namedFirst(title)
  // "Go and see an.": a shout-out names its creator last.
  const at = localEventFamily(alert.eventType) === 'shoutout' ? title.lastIndexOf(name) : title.indexOf(name)
  const after = title.slice(at + name.length)
  const amount = counted.includes(localEventFamily(alert.eventType)) ? amountIn(after, alert.giftName) : ''
  return { before: title.slice(0, at), name, after, amount }
}
