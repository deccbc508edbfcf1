/*
 * Checks which raw notices are accepted and what is left of them, measured against a fixed `now`.
 */
import { expect, test } from 'vitest'
import { directGiftNotices } from './gift-notices.ts'

const now = Date.parse('2026-10-01T20:00:00.000Z')
const rose = { giftName: 'Rose', displayedQuantity: 3, observedAt: '2026-10-01T20:00:00Z' }

test('a notice keeps what its viewers could read, and nothing else', () => {
  const shown = {
    ...rose,
    giftName: 'Pride 🏳️\u200d🌈',
    senderDisplayName: ' \u202eAda  of\tTown ',
    imageUrl: 'https://elsewhere.example/rose.png',
    coins: 500,
    userId: '1',
  }
  expect(directGiftNotices([shown], now)).toEqual([
    {
      ...rose,
      giftName: shown.giftName,
      senderDisplayName: 'Ada ofTown',
      imageUrl: '',
      observedAt: '2026-10-01T20:00:00.000Z',
    },
  ])
  // One character over the limit of 80 costs the notice its sender, but not its place in the list.
  expect(directGiftNotices([{ ...shown, senderDisplayName: 'a'.repeat(81) }], now)[0]).not.toHaveProperty(
    'senderDisplayName',
  )
  expect(directGiftNotices(Array(100).fill(rose), now)).toHaveLength(20)
})

// Each case spoils one field of a good notice. The last time lies six seconds ahead, one more than
// the five allowed.
test.each([
  { giftName: '\u200b\u200d' },
  { giftName: 'a'.repeat(101) },
  ...[-1, 0, 1.5, Number.POSITIVE_INFINITY, 10_000_001, '3'].map((displayedQuantity) => ({ displayedQuantity })),
  { observedAt: 'yesterday' },
  { observedAt: '2026-10-01T20:00:06Z' },
])('a notice with %j is none', (fault) => {
  expect(directGiftNotices([{ ...rose, ...fault }], now)).toEqual([])
})
