/*
 * Pins down the thank-you texts through the exported functions: who is listed, how a draft is cut
 * to the limit of its destination, how heavy a text is for X, and which address opens. The
 * expected drafts are spelled out word for word, so new wording, separators or endings have to be
 * changed here as well.
 */
import { expect, test } from 'vitest'
import type { CreditEntry } from './stream-recap.ts'
import {
  estimatedXLength,
  recordedSupporters,
  streamThanksDraft,
  supporterList,
  thanksDestinationUrl,
} from './stream-thanks.ts'

const credit = (title: string, fields: Partial<CreditEntry> = {}): CreditEntry => ({
  category: 'donations',
  title,
  platform: 'kick',
  reference: title,
  ...fields,
})
const OPENING =
  'Thank you for the follows, subscriptions and contributions during our stream! Your continued support means so much.'

// The two Avery rows differ in reference and in the case of the platform, and neither makes a
// second supporter. The two gifts differ in quantity alone, so they share one line.
test('everybody is thanked once, also those whom only the TikTok page showed', () => {
  const gift = { giftName: 'Rose', displayedQuantity: 3, imageUrl: '', observedAt: '2026-10-08T20:00:00.000Z' }
  const report = {
    credits: [
      credit('Avery contributed', { reference: '1' }),
      credit('Avery contributed', { reference: '2', platform: 'Kick' }),
      credit('Bo follows', { category: 'followers', platform: '' }),
    ],
    analytics: { directTikTok: { gifts: [gift, { ...gift, displayedQuantity: 9 }] } },
  }
  expect(supporterList(report)).toBe(
    'Avery contributed (kick)\nBo follows\nA TikTok viewer — thank you for Rose! (TikTok)',
  )
})

test('a draft names whole entries in their order, and counts those left out', () => {
  const one = { credits: [credit('Avery contributed')] }
  const closing = '\n\nThank you for being part of our community!'
  expect(streamThanksDraft(one, 'x')).toBe(`${OPENING}\n\nAvery contributed`)
  expect(streamThanksDraft(one, 'facebook')).toBe(`${OPENING}\n\nAvery contributed (kick)${closing}`)
  for (const destination of ['x', 'copy'] as const) expect(streamThanksDraft({}, destination)).toBe('')

  const names = Array.from({ length: 25 }, (_, index) => `Viewer ${String(index).padStart(2, '0')} subscribed`)
  const many = { credits: names.map((name) => credit(name)) }
  const post = streamThanksDraft(many, 'x')
  expect(post).toBe(
    `${OPENING}\n\n${names.slice(0, 4).join(' · ')}\nAnd 21 more recorded supporter entries—thank you all!`,
  )
  expect(estimatedXLength(post)).toBeLessThanOrEqual(280)

  const loud = { credits: Array.from({ length: 500 }, (_, index) => credit(`${index} ${'🎉'.repeat(60)}`)) }
  const club = streamThanksDraft(loud, 'club')
  expect(club.length).toBeLessThanOrEqual(10_000)
  expect(club.endsWith(`more recorded supporter entries—thank you all!${closing}`)).toBe(true)
  // Every named line ends in this text once, so the pieces less one are the names that fit; the
  // number in the last line must make up the rest of the 500.
  const named = club.split('🎉 (kick)').length - 1
  expect(club).toContain(`And ${500 - named} more`)
  expect(recordedSupporters(loud)).toHaveLength(500)
})

// The heart is two code points, sign and variation selector, at 2 each. The joiner U+200D is the
// last of its range that counts once.
test.each([
  ['a—·', 3],
  ['❤\ufe0f', 4],
  ['🎉', 2],
  ['\u200d', 1],
  ['漢', 2],
])('X counts "%s" as %i', (text, weight) => {
  expect(estimatedXLength(text)).toBe(weight)
})

test('X gets the draft as it was written', () => {
  const text = 'Thanks & #1? 🎉 +you'
  // Unescaped, "&" or "#" would end the parameter early and "+" would be read back as a space.
  expect(new URL(thanksDestinationUrl('x', text)).searchParams.get('text')).toBe(text)
  expect(thanksDestinationUrl('x', 'My edited thank-you')).toContain('text=My%20edited%20thank-you')
  expect(thanksDestinationUrl('copy', text)).toBe('')
})
