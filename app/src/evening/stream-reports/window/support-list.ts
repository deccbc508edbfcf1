/*
 * Fills the part of a stream report that lists support. The elements are built once, and each draw
 * takes a whole recap: its supporter and raid moments are merged with TikTok gifts into one list
 * sorted by time, whose rows are matched by key. What the totals count beyond those rows becomes a
 * note, followed by the gifts and the TikTok coin line. Blocks with nothing to say are hidden and
 * not removed, so a later draw can show them again.
 */
import { counted, countText } from '../../../base/core/counted.ts'
import { isPlatform, platformNames } from '../../../base/core/platforms.ts'
import { element, replaceKeyedChildren, setText, show } from '../../../base/page-tools/window/index.ts'
import { unnamedViewer } from '../../../chat/chat-rules/sender-names.ts'
import { tikTokGiftImageUrl } from '../../../chat/tiktok/gift-pictures.ts'
import { shownGift } from '../../../support/alerts/alert-family.ts'
import { momentOffset } from '../moment-review.ts'
import type { GiftRow, StreamRecap } from '../stream-recap.ts'

function createGift({ name, quantity, imageUrl }: GiftRow): HTMLElement {
  // An empty address puts false where the picture would be, and the item then holds its text
  // alone.
  const picture = tikTokGiftImageUrl(imageUrl)
  return element(
    'li',
    { class: 'recapGift' },
    picture !== '' && element('img', { src: picture, alt: '', loading: 'lazy', width: 28, height: 28 }),
    element('span', { text: `${countText(quantity)} × ${shownGift(name)}` }),
  )
}

interface SupportRow {
  title: string
  platform: string
  occurredAt: string
  reference?: string | undefined
}

/** TikTok's givers are known by what its page showed, which is no event of the report. */
function giversOnTikTok({ analytics }: StreamRecap): SupportRow[] {
  return (analytics?.directTikTok?.gifts ?? []).map(
    ({ senderDisplayName = unnamedViewer, giftName, displayedQuantity, observedAt }) => ({
      title: `${senderDisplayName} sent ${countText(displayedQuantity)} × ${giftName}`,
      platform: 'tiktok',
      occurredAt: observedAt,
    }),
  )
}

/** Who gave and who raided, in the order of the evening. */
function supportRows(recap: StreamRecap): SupportRow[] {
  const told = recap.moments
    .filter(({ type }) => type === 'supporter' || type === 'raid')
    .map(({ title = '', platform = '', occurredAt, referenceId: reference }) => ({
      title,
      platform,
      occurredAt,
      reference,
    }))
  const rows = [...told, ...giversOnTikTok(recap)]
  // The array is new, so sorting in place leaves the recap's moments in their own order. Rows of
  // the same time keep the order above, moments before TikTok gifts.
  return rows.sort((one, other) => Date.parse(one.occurredAt) - Date.parse(other.occurredAt))
}

/** How many more there were than a report has room for. */
function leftOut({ totals, analytics }: StreamRecap, shown: number): number {
  // With 12 supporters, 3 raids, 5 gift notices and 14 rows shown, 6 are left out. The result can
  // be zero or negative, so the caller tests for more than zero.
  return totals.supporter + totals.raid + (analytics?.directTikTok?.giftNotices ?? 0) - shown
}

function createRow({ title, platform, occurredAt }: SupportRow, startedAt: string): HTMLElement {
  return element(
    'li',
    { class: 'row supportRow' },
    element('span', { text: title }),
    isPlatform(platform) &&
      element('span', { class: 'badge', 'data-platform': platform, text: platformNames[platform] }),
    element('span', { class: 'caption', text: momentOffset(startedAt, occurredAt) }),
  )
}

export function createSupportList(): { root: HTMLElement; draw(recap: StreamRecap): void } {
  const list = element('ul', { class: 'rows' })
  const gifts = element('ul', { class: 'recapGifts', 'aria-label': 'Gifts' })
  const coins = element('p', { class: 'help' })
  const nobody = element('p', { class: 'help', text: 'Nobody followed, gave or raided while this was recorded.' })
  const more = element('p', { class: 'help' })
  const history = element(
    'div',
    { class: 'containedHistory', role: 'region', 'aria-label': 'Who came and gave', tabIndex: 0 },
    list,
  )
  return {
    root: element('div', { class: 'recapSupport' }, history, more, gifts, coins, nobody),
    draw(recap) {
      const { id, startedAt, analytics } = recap
      const rows = supportRows(recap)
      // The recap's id is part of the key, so a row of one report isn't taken for a row of
      // another. A TikTok row has no reference and is told apart by time and title.
      const keyOf = (row: SupportRow) => JSON.stringify([id, row.occurredAt, row.reference, row.title])
      replaceKeyedChildren(list, rows, keyOf, (row) => createRow(row, startedAt))
      show(history, rows.length > 0)
      const missing = leftOut(recap, rows.length)
      setText(more, `${counted(missing, 'smaller one')} had no room here. Their names are in your thank-you list.`)
      show(more, missing > 0)
      const given = analytics?.gifts ?? []
      // Sorts a copy, largest quantity first, and leaves the recap's own gift order alone.
      gifts.replaceChildren(...given.toSorted((one, other) => other.quantity - one.quantity).map(createGift))
      show(gifts, given.length > 0)
      const { quantity = 0, knownCoins = 0 } = analytics?.directTikTok?.nativeGifts ?? {}
      setText(coins, `${counted(quantity, 'TikTok gift')}, worth ${counted(knownCoins, 'coin')} to your viewers.`)
      show(coins, quantity > 0)
      // Needs all three to be empty: with no rows but 4 left out, this line would contradict the
      // note about the smaller ones.
      show(nobody, rows.length + given.length === 0 && missing <= 0)
    },
  }
}
