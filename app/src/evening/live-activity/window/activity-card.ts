/*
 * Makes the cards for things that happened on the stream: one kind from alert events, one from
 * gifts read off the creator's TikTok page. Both go through createCard, which puts an optional
 * picture before a column of lines, with the headline first and the source last. The tag decides
 * whether a card is a list row or stands alone, as in the chat. Nothing here keeps state; a
 * changed gift needs a new card.
 */
import { countText } from '../../../base/core/counted.ts'
import { currencyText } from '../../../base/core/money-text.ts'
import { text } from '../../../base/core/normalize.ts'
import { type Child, clockTime, element } from '../../../base/page-tools/window/index.ts'
import { tikTokGiftImageUrl } from '../../../chat/tiktok/gift-pictures.ts'
import type { DirectGiftNotice } from '../../../chat/tiktok/observations.ts'
import { shownGift } from '../../../support/alerts/alert-family.ts'
import type { AlertEvent } from '../../../support/stream-events/alert-event.ts'
import { eventSource } from '../../../support/stream-events/event-source.ts'

/** What a card is made as: it stands in a list unless something else is wanted. */
type CardTag = 'li' | 'div'

const MOST_GIFTS = 1_000_000
const LONGEST_WORDS = 100

const inOneLine = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' · ')

/**
 * Without an address there is no picture at all. One that fails to load removes itself, so the
 * card stays readable without a broken image; the listener is added before the address starts the
 * load.
 */
function createPicture(address: string, name: string): HTMLImageElement | undefined {
  if (!address) return undefined
  const picture = element('img', { class: 'liveGiftPicture', alt: name, referrerPolicy: 'no-referrer' })
  picture.addEventListener('error', () => picture.remove())
  picture.src = address
  return picture
}

function createCard(tag: CardTag, kind: string, picture: Child, ...lines: Child[]): HTMLElement {
  return element(tag, { class: `liveActivityCard ${kind}` }, picture, element('div', {}, ...lines))
}

/** A whole sentence reads from the left, also when an Arabic name begins it. */
const title = (words: string) => element('b', { text: words })
const meta = (words: string) => element('p', { class: 'caption', text: words })

/**
 * Gives a whole number from 1 to MOST_GIFTS: 2.7 becomes 2, 0 becomes 1, and a missing or infinite
 * quantity counts as 1.
 */
function giftCount(quantity: number | undefined): number {
  if (quantity === undefined || !Number.isFinite(quantity)) return 1
  return Math.min(MOST_GIFTS, Math.max(1, Math.floor(quantity)))
}

/** What was paid at once is told as its sum, everything else is counted. */
function givenText({ support = {}, giftQuantity }: AlertEvent): string {
  const { kind, valueCents = 0, currency = '' } = support
  const isSum = kind === 'super-chat' || kind === 'super-sticker' || kind === 'rant'
  // An amount needs to be above zero and to have a code of three capitals. 550 with EUR is told as
  // 5.50 euros; 550 with "euros" fails the pattern and falls back to the count, ×1 if no quantity
  // is given.
  const isKnown = valueCents > 0 && /^[A-Z]{3}$/.test(currency)
  return isSum && isKnown ? currencyText(valueCents / 100, currency) : `×${countText(giftCount(giftQuantity))}`
}

/** One thing that happened on the stream, as the service tells it. */
export function createLiveActivityItem(event: AlertEvent, tag: CardTag = 'li'): HTMLElement {
  const { platform = '', eventType = '', message = '', giftName = '', senderName = '' } = event
  // An event without a title is headed by its type.
  const headline = title(text(event.title, 200) || text(eventType, LONGEST_WORDS))
  const source = meta(
    inOneLine(
      ...eventSource({ platform: text(platform, 40), eventType: text(eventType, 80) }),
      clockTime(event.createdAt),
    ),
  )
  // A gift name makes it a gift card, whatever the event type says. The sender then takes the
  // headline's place, since the gift has its own line below.
  if (giftName) {
    const gift = text(shownGift(giftName), LONGEST_WORDS)
    // Other platforms' gifts get no picture, even if the event carries an address.
    const isTikTok = platform.toLowerCase() === 'tiktok'
    return createCard(
      tag,
      'liveGiftCard',
      createPicture(isTikTok ? tikTokGiftImageUrl(event.giftImageUrl) : '', gift),
      senderName ? title(text(senderName, LONGEST_WORDS)) : headline,
      element('p', { text: gift, dir: 'auto' }),
      element('p', { text: givenText(event) }),
      source,
    )
  }
  // A viewer's message is shown for Channel Points alone. One made of blanks is trimmed to nothing
  // and gets no line.
  const written = eventType === 'Channel Points' ? text(message.trim(), 200) : ''
  const kind = eventType === 'Channel Points' ? 'liveRedemptionCard' : ''
  return createCard(tag, kind, undefined, headline, written && element('p', { text: `“${written}”` }), source)
}

/** A gift as the creator's TikTok page shows it, which proves neither amounts nor who sent it. */
export function createDirectGiftItem(notice: DirectGiftNotice, tag: CardTag = 'li'): HTMLElement {
  // Neither shortens names nor limits the count: LiveActivity passes notices that
  // directGiftNotices has already read.
  const { giftName, senderDisplayName, displayedQuantity, imageUrl, observedAt } = notice
  return createCard(
    tag,
    'liveGiftCard',
    createPicture(tikTokGiftImageUrl(imageUrl), giftName),
    title(senderDisplayName ? `${senderDisplayName} sent` : 'Sender unavailable'),
    element('p', { text: giftName, dir: 'auto' }),
    element('p', { text: `Displayed ×${countText(displayedQuantity)}` }),
    meta(`TikTok page observation · ${clockTime(observedAt)}`),
  )
}
