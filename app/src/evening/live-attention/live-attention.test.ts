/*
 * Checks the list of things that ask for the creator as a chain of pure functions: each takes a
 * list and the tests look at the one it returns. Times are passed in where their order matters, so
 * the outcome doesn't hang on the clock. The cases follow an item from its first report through
 * repeats, handling and pruning to storage and back.
 */
import { expect, test } from 'vitest'
import {
  type AttentionReport,
  type LiveAttentionItem,
  liveAttentionRowKey,
  parseLiveAttention,
  pruneLiveAttention,
  resolveLiveAttention,
  sameLiveAttention,
  upsertLiveAttention,
} from './live-attention.ts'

/**
 * Takes one digit, 0 to 9; a longer number wouldn't give a valid time.
 */
const at = (minute: number) => `2026-10-29T16:0${minute}:00.000Z`
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString()

const question: AttentionReport = {
  dedupeKey: 'question:twitch:1',
  kind: 'question',
  priority: 'normal',
  title: 'Ada asks',
  detail: 'Which game is next?',
}
const outage: AttentionReport = { ...question, dedupeKey: 'connection:twitch', kind: 'connection', priority: 'urgent' }

test('reports of one condition are one item, until it was handled and comes back', () => {
  const twice = upsertLiveAttention(upsertLiveAttention([], question, at(0)), question, at(1))
  // The repeat moves updatedAt and the count, while createdAt stays with the first report.
  expect(twice).toMatchObject([{ createdAt: at(0), updatedAt: at(1), occurrences: 2 }])
  const again = upsertLiveAttention(
    resolveLiveAttention(twice, () => true, at(2)),
    question,
    at(3),
  )
  // After handling, the item keeps its id but starts over: a new createdAt, a count of 1 and no
  // resolvedAt.
  expect(again).toMatchObject([{ id: twice[0]?.id, createdAt: at(3), occurrences: 1 }])
  expect(again[0]).not.toHaveProperty('resolvedAt')
})

test('what is urgent comes first, and what was handled last', () => {
  const keys = (items: LiveAttentionItem[]) => items.map(({ kind }) => kind)
  const both = upsertLiveAttention(upsertLiveAttention([], outage, at(0)), question, at(1))
  // The outage is older, but priority is compared before time.
  expect(keys(both)).toEqual(['connection', 'question'])
  const handled = resolveLiveAttention(both, ({ kind }) => kind === 'connection')
  // Resolving leaves the order alone; pruning sorts. A handled item ranks below any open one, even
  // an urgent item below a normal one.
  expect(keys(pruneLiveAttention(handled))).toEqual(['question', 'connection'])
})

test('open items stay however old they are; handled ones go after a week', () => {
  const [item] = upsertLiveAttention([], question, daysAgo(60))
  const handled = (days: number) => ({ ...item!, id: `${days}`, resolvedAt: daysAgo(days) })
  // Six days lie within the week that handled items are kept, 25 don't. The open item is 60 days
  // old and stays.
  expect(pruneLiveAttention([item!, handled(6), handled(25)]).map(({ id }) => id)).toEqual([item!.id, '6'])
  // The huge retention keeps both, so the limit of 1 decides. It cuts after sorting, so the open
  // item wins.
  expect(pruneLiveAttention([handled(1), item!], Date.now(), 1e12, 1)).toEqual([item])
})

test('reads back what was stored, and nothing that is damaged', () => {
  const items = upsertLiveAttention([], { ...question, platform: 'twitch' }, at(0))
  const stored: unknown = JSON.parse(JSON.stringify(items))
  expect(parseLiveAttention(stored)).toEqual(items)
  // The first lacks required texts. The second has a resolvedAt that is no date, so its age can't
  // be computed and pruning drops it.
  expect(parseLiveAttention([{ kind: 'question' }, { ...items[0], resolvedAt: 'yesterday' }])).toEqual([])
  expect(parseLiveAttention({ 0: items[0] })).toEqual([])
})

test('a repeat changes the list and its own row', () => {
  const once = upsertLiveAttention([], question, at(0))
  // Reported at the same time as before, so the count alone makes the difference.
  const twice = upsertLiveAttention(once, question, at(0))
  expect(sameLiveAttention(once, structuredClone(once))).toBe(true)
  expect(sameLiveAttention(once, twice)).toBe(false)
  expect(liveAttentionRowKey(twice[0]!, false)).not.toBe(liveAttentionRowKey(once[0]!, false))
  expect(liveAttentionRowKey(once[0]!, true)).not.toBe(liveAttentionRowKey(once[0]!, false))
})
