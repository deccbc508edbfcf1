/*
 * Pins the exact scores of the page and control search, since pages and controls are ranked by
 * comparing these numbers. A word earns 40, 25 or 10 points by where it was found, and a whole
 * match adds 100 for a page or 130 for a control.
 */
import { expect, test } from 'vitest'
import { type PageWords, rankNavigation, searchControls, searchNavigation } from './navigation-ranking.ts'

const page = (route: string, label: string, more: Partial<PageWords> = {}): PageWords => ({
  route,
  label,
  description: '',
  context: '',
  keywords: [label, route],
  ...more,
})

const pages = [
  page('overlay-projects', 'Projects & Starters', { context: 'Overlay Studio' }),
  page('overlay-output', 'Outputs'),
  page('cafe', 'Café tools'),
  page('live', 'Live'),
  page('alerts-live', 'Go Live alerts', { description: 'What a raid looks like.' }),
  page('command', 'Home'),
]

const found = (query: string) => rankNavigation(pages, query).map(({ entry, score }) => [entry.route, score])

// "projects and starters" makes 100 for the whole label, 40 for its first word and 25 for each of
// the other two: 190. "obs" is found only among the route's extra words, for 10. In the last row
// "live" and 116 blanks fill the 120 characters that are read, so "nothing" is cut off.
test.each([
  [
    'live',
    [
      ['live', 140],
      ['alerts-live', 25],
    ],
  ],
  ['projects and starters', [['overlay-projects', 190]]],
  ['CAFE', [['cafe', 40]]],
  ['obs', [['overlay-output', 10]]],
  ['raid live', [['alerts-live', 35]]],
  ['raid projects', []],
  [
    `live${' '.repeat(116)}nothing`,
    [
      ['live', 140],
      ['alerts-live', 25],
    ],
  ],
])('"%s" finds pages by every word', (query, expected) => {
  expect(found(query)).toEqual(expected)
})

test('an empty query suggests the usual pages first, then the sidebar', () => {
  const routes = searchNavigation(pages, ' ').map(({ route }) => route)
  // Only the first three are suggested routes; the rest score 0 and keep their given order.
  expect(routes).toEqual(['command', 'live', 'overlay-projects', 'overlay-output', 'cafe', 'alerts-live'])
  expect(searchNavigation(pages, '', 2)).toHaveLength(2)
})

test('a control whose own word is the query ranks above any page', () => {
  const control = (label: string, ...keywords: string[]) => ({ label, keywords, description: 'On the Live page' })
  const controls = [control('Subathon timer', 'subs'), control('Wheel'), control('Subs goal', 'goal')]
  const scores = (query: string) => searchControls(controls, query).map(({ entry, score }) => [entry.label, score])
  // The keyword "subs" equals the query, for 130 + 40. "Subs goal" merely starts with it, for 40.
  expect(scores('subs')).toEqual([
    ['Subathon timer', 170],
    ['Subs goal', 40],
  ])
  expect(scores('page')).toHaveLength(3)
  expect(scores('')).toEqual([])
  expect(searchControls(Array(6).fill(control('Wheel')), 'wheel')).toHaveLength(4)
})
