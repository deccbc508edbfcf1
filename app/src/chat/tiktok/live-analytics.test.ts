/*
 * Feeds observations one after another into the collector and checks the record that comes out.
 * Times are minutes after one fixed evening, so the minute-wise thinning of viewer samples can be
 * worked out by hand. The cases cover the totals, the observations that must leave the record
 * untouched, the cap on samples and the turning of displayed counts into numbers.
 */
import { expect, test } from 'vitest'
import {
  collectDirectTikTokObservation,
  type DirectTikTokAnalytics,
  type DirectTikTokObservation,
  directTikTokViewerMetrics,
  parseDirectTikTokAnalytics,
} from './live-analytics.ts'

const evening = Date.parse('2026-03-01T20:00:00Z')
const at = (minutes: number) => new Date(evening + minutes * 60_000).toISOString()
const gift = { giftName: 'Rose', displayedQuantity: 5, imageUrl: '', observedAt: at(0) }

/**
 * Starts from no record at all, as a new stream does, and hands each result to the next step.
 */
function collect(...observations: [DirectTikTokObservation, minutes?: number][]): DirectTikTokAnalytics | undefined {
  return observations.reduce<DirectTikTokAnalytics | undefined>(
    (before, [observation, minutes = 0]) => collectDirectTikTokObservation(before, observation, at(minutes)),
    undefined,
  )
}

test('an evening adds up, and reads back as it was stored', () => {
  // The readings at minutes 1 and 1.5 fall into the same minute, so "14" replaces "12". The second
  // completed gift has no coins and is counted as one of unknown value.
  const collected = collect(
    [{ kind: 'chat' }],
    [{ kind: 'arrival' }],
    [{ kind: 'gift', gift }],
    [{ kind: 'completed-gift', quantity: 5, coins: 5 }],
    [{ kind: 'completed-gift', quantity: 2 }],
    [{ kind: 'viewer', displayText: '12' }, 1],
    [{ kind: 'viewer', displayText: '14' }, 1.5],
    [{ kind: 'viewer', displayText: '1.2K' }, 2],
    [{ kind: 'summary', summary: { checkedAt: at(60), likes: 400 } }],
  )
  expect(collected).toMatchObject({
    chatMessages: 1,
    joinNotices: 1,
    giftNotices: 1,
    nativeGifts: { receipts: 2, quantity: 7, knownCoins: 5, unknownValueReceipts: 1 },
    viewerSamples: [{ displayText: '14' }, { displayText: '1.2K' }],
    pageSummary: { likes: 400 },
  })
  expect(parseDirectTikTokAnalytics(JSON.parse(JSON.stringify(collected)))).toEqual(collected)
})

// "1,2345" has a group of four digits, and "12.5" has decimals without K, M or B. The last summary
// is no newer than the one already held.
test.each<DirectTikTokObservation>([
  { kind: 'viewer', displayText: '1,2345' },
  { kind: 'viewer', displayText: '12.5' },
  { kind: 'completed-gift', quantity: 0 },
  { kind: 'gift', gift: { ...gift, giftName: '' } },
  { kind: 'summary', summary: { checkedAt: at(60) } },
  { kind: 'summary', summary: { checkedAt: at(1), likes: 1 } },
])('%j changes nothing', (observation) => {
  const before = collect([{ kind: 'summary', summary: { checkedAt: at(1), likes: 400 } }])
  // `toBe` asks for the very same object, by which a caller can tell that nothing changed.
  expect(collectDirectTikTokObservation(before, observation, at(5))).toBe(before)
})

test('a day-long stream stays small', () => {
  const samples = Array.from({ length: 1500 }, (_, minute): [DirectTikTokObservation, number] => {
    return [{ kind: 'viewer', displayText: String(minute) }, minute]
  })
  const collected = collect(...samples)
  // Of 1500 minutes the newest 1440 stay, so the first 60 go and the list begins with "60".
  expect([collected?.viewerSamples.length, collected?.viewerSamples[0]?.displayText]).toEqual([1440, '60'])
})

test('tells the viewers of a stream as numbers, up to its end', () => {
  const viewers = ['12,345', '1.25K', '3,5M', '1.234.567', '99M'].map(
    (displayText, minute): [DirectTikTokObservation, number] => {
      return [{ kind: 'viewer', displayText }, minute]
    },
  )
  // The end lies at minute 3, which still counts; "99M" at minute 4 is left out and so can't
  // become the peak.
  const { points, last, peak } = directTikTokViewerMetrics(collect(...viewers), evening + 3 * 60_000)
  expect(points.map(({ value }) => value)).toEqual([12_345, 1250, 3_500_000, 1_234_567])
  expect([last?.displayText, peak]).toEqual(['1.234.567', 3_500_000])
  expect(directTikTokViewerMetrics({ chatMessages: -1 })).toEqual({ points: [] })
})
