/*
 * Checks the composed sheets and the search for free places against each other. Homes become
 * visible areas through the same code that the search uses, so a camera counts only as its face.
 * The first tests look for homes that hide one another or reach too low. The later ones hand the
 * search a crowded picture and check where the newcomer goes and whom it stands on.
 */
import { expect, test } from 'vitest'
import { shared } from './area.ts'
import { homeOf, type Picture, type PlacedId, type Standing, seenOf } from './boxes.ts'
import { findPlace } from './find-place.ts'
import { betweenGames, landscape, portrait } from './sheets.ts'

const sheets = { landscape, portrait }
const formats = ['landscape', 'portrait'] as const

function stands(id: PlacedId, picture: Picture): Standing[] {
  // A list's own box height wins over its greatest height: chat on a landscape picture is 24.4
  // high, not 36.
  const [xPercent, yPercent, widthPercent, most, heightPercent = most] = homeOf(id, picture)
  return seenOf({ id, xPercent, yPercent, widthPercent, heightPercent }, picture.format)
}

/** Pairs of which one hides more than a hair of the other. */
function hiding(standing: readonly Standing[]): string[] {
  return standing.flatMap((one, at) =>
    standing.slice(at + 1).flatMap((other) => {
      const { left, right, top, bottom } = one.area
      // Shrinking one of the two by 1 percent forgives slight overlaps. In landscape, a queue ends
      // at 51.5 and chat begins at 51.1, which passes.
      const inner = { left: left + 1, right: right - 1, top: top + 1, bottom: bottom - 1 }
      return shared(inner, other.area) > 0 ? [`${one.id} and ${other.id}`] : []
    }),
  )
}

/** They share a home, or come only where nothing else of theirs stands. */
const seldom: readonly PlacedId[] = ['donor-scroller', 'watermark']

test.each(formats)('on a %s picture a whole evening stands side by side, beside a face and the aim', (format) => {
  const lasting = (Object.keys(sheets[format].lasts) as PlacedId[]).filter((id) => !seldom.includes(id))
  const [aimX, aimY] = format === 'portrait' ? [50, 30] : [50, 50]
  const aim = { id: 'gameplay', area: { left: aimX - 3, right: aimX + 3, top: aimY - 3, bottom: aimY + 3 } } as const
  for (const visitor of ['subathon', 'poll', 'queue'] as const) {
    // Timer, poll and queue share a home, so just one of them is present at a time.
    const evening = [...lasting.filter((id) => id !== 'subathon' && id !== 'queue'), visitor, 'camera' as const]
    expect(hiding([...evening.flatMap((id) => stands(id, { format })), aim])).toEqual([])
  }
})

test.each(formats)('between games, the words on a %s picture stand side by side', (format) => {
  const words = Object.keys(betweenGames[format]) as PlacedId[]
  expect(hiding(words.flatMap((id) => stands(id, { format, between: true })))).toEqual([])
})

test('the lowest fifth of a tall picture has no words', () => {
  const { lasts, passes, covers } = portrait
  const shown = Object.keys({ ...lasts, ...passes, entry: covers.entry, alert: covers.alert }) as PlacedId[]
  // Chat and events reach the limit exactly: a middle at 74 and a box 12 high end at 80.
  const lowest = shown.flatMap((id) => stands(id, { format: 'portrait' })).map(({ area }) => area.bottom)
  expect(Math.max(...lowest)).toBeLessThanOrEqual(80)
})

test('a newcomer goes home, else beside whoever stands there; on a full picture, it hides who loses least', () => {
  const picture = { format: 'landscape' } as const
  const home = homeOf('goal', picture)
  expect(findPlace('goal', picture, [])).toEqual({ home, on: [] })
  const [{ area }] = stands('goal', picture) as [Standing]
  // Chat takes exactly the goal's home, from 2.6 to 16.6 down. Just beneath it, the goal's middle
  // is at 16.6 + 0.5 + 7 = 24.1, only 14.5 from home.
  const beside = findPlace('goal', picture, [{ id: 'chat', area }])
  expect([beside.on, Math.hypot(beside.home[0] - home[0], beside.home[1] - home[1]) < 20]).toEqual([[], true])
  const halves = [
    { id: 'sponsor', area: { left: 50, right: 100, top: 0, bottom: 100 } },
    { id: 'chat', area: { left: 0, right: 50, top: 0, bottom: 100 } },
  ] as const
  // The goal is drawn behind both. Behind the sponsor the loss is 1 + 0.1 × 5 = 1.5, behind chat 1
  // + 0.1 × 1 = 1.1, and the way across costs less than the difference.
  expect(findPlace('goal', picture, halves).on).toEqual(['chat'])
})

test('on a full picture, a fundraiser stands before others, and not behind a timer', () => {
  const halves = [
    { id: 'goal', area: { left: 50, right: 100, top: 0, bottom: 100 } },
    { id: 'subathon', area: { left: 0, right: 50, top: 0, bottom: 100 } },
  ] as const
  // A fundraiser is drawn over the goal, which loses 1 + 0.1 × 4 = 1.4, but under the timer, where
  // it would itself lose 4 + 0.1 × 2 = 4.2.
  expect(findPlace('charity', { format: 'landscape' }, halves).on).toEqual(['goal'])
})

test('beside a timer and a vote, a queue stands on the vote: the timer is seen all evening', () => {
  const picture = { format: 'landscape' } as const
  const standing = ['goal', 'camera', 'events', 'chat', 'subathon'].flatMap((id) => stands(id as PlacedId, picture))
  // The timer holds the home they share, so the vote has to find its place before the queue looks
  // for one.
  const [xPercent, yPercent, widthPercent, heightPercent] = findPlace('poll', picture, standing).home
  const vote = seenOf({ id: 'poll', xPercent, yPercent, widthPercent, heightPercent }, 'landscape')
  // A vote passes, so standing there counts 0.3 × 1.1 = 0.33, against 2.1 for covering the timer.
  expect(findPlace('queue', picture, [...standing, ...vote]).on).toEqual(['poll'])
})

test('a vote keeps only those from home who share it', () => {
  const picture = { format: 'landscape' } as const
  const vote = stands('poll', picture)
  expect(findPlace('subathon', picture, vote).home).not.toEqual(homeOf('subathon', picture))
  // This vote stands on the fundraiser's home, but its own home is elsewhere, so the fundraiser
  // doesn't give way.
  const [voteElsewhere] = vote.map((poll) => ({ ...poll, area: stands('charity', picture)[0]!.area }))
  expect(findPlace('charity', picture, [voteElsewhere!]).home).toEqual(homeOf('charity', picture))
  // The reverse doesn't hold: a vote is kept from home by whoever stands there.
  expect(findPlace('poll', picture, stands('subathon', picture)).home).not.toEqual(homeOf('poll', picture))
})
