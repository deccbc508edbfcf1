/*
 * Checks that a list of bundles is taken whole or refused whole. A valid entry and a small list
 * builder are the base, and each refused case changes one thing about them, so a refusal points to
 * one rule.
 */
import { expect, test } from 'vitest'
import { reviewedBundleHost } from './page-map.ts'
import { parseReviewedBundleList } from './reviewed-bundles.ts'

const path = '/obj/tiktok-web-tx/tiktok/webapp/live/static/js/main.0123456789.js'
const entry = { path, actor: 'a$1', reviewedAt: '2026-02-28', host: reviewedBundleHost }
/**
 * The additional field must be dropped from the result, not cause a refusal.
 */
const list = (...entries: unknown[]) => ({ version: 2, entries, more: true })

test('takes a list with what it needs of each entry', () => {
  expect(parseReviewedBundleList(list({ ...entry, extra: 1 }))).toEqual({ version: 2, entries: [entry] })
  expect(parseReviewedBundleList(list())).toEqual({ version: 2, entries: [] })
  expect(parseReviewedBundleList(list(entry), [{ path, actor: 'a$1' }])).toBeDefined()
})

/**
 * One more than the 20 allowed. The suffix runs from 10 to 30, so each path stays well-formed and
 * distinct, and only the count can refuse the list.
 */
const many = Array.from({ length: 21 }, (_, index) => ({
  ...entry,
  path: path.replace('0123456789', `01234567${10 + index}`),
}))

// The getter case holds a good entry, but its property descriptor has no value, so the parser sees
// no list and never runs it.
test.each<[string, unknown]>([
  ['no record', '{}'],
  ['a version that is no whole number', { version: 1.5, entries: [] }],
  ['numbered fields in place of a list', { version: 1, entries: { 0: entry } }],
  ['a field that would have to be run', Object.defineProperty({ version: 1 }, 'entries', { get: () => [entry] })],
  ['more than there can be', list(...many)],
  ['one path twice', list(entry, entry)],
  ['one bad entry among good ones', list(entry, { ...entry, path: '/other.js' })],
  ['another folder', list({ ...entry, path: path.replace('/obj', '/../obj') })],
  ['a query', list({ ...entry, path: `${path}?x=1` })],
  ['a name that is an expression', list({ ...entry, actor: 'a.b' })],
  ['a day that never was', list({ ...entry, reviewedAt: '2026-02-30' })],
  ['another host', list({ ...entry, host: 'example.com' })],
])('refuses %s as a whole', (_what, input) => {
  expect(parseReviewedBundleList(input)).toBeUndefined()
})

// The same path with another actor sinks the list; with the same actor it passes, as the first
// test shows.
test('never changes a bundle that is known', () => {
  expect(parseReviewedBundleList(list(entry), [{ path, actor: 'b' }])).toBeUndefined()
})
