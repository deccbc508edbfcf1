/*
 * Checks how a removal is matched to a viewer, and for how long it holds. `removed` fills a new
 * list with variations of one banned account, and the tests ask `has` for bans, `took` for single
 * messages and `wrote` for a sign that a viewer is back. Account ids decide first here, then
 * account names, then shown names.
 */
import { expect, test } from 'vitest'
import type { RemovedViewer } from './removed-viewer.ts'
import { RemovedViewers } from './removed-viewers.ts'
import type { Viewer } from './viewer.ts'

/**
 * Minutes after 20:00 UTC. The ban falls at 30, and whatever comes more than five seconds later
 * counts as after it.
 */
const at = (minute: number) => new Date(Date.UTC(2026, 9, 29, 20, minute)).toISOString()
const troll: RemovedViewer = {
  platform: 'twitch',
  banned: true,
  words: '',
  authorId: '7',
  account: 'troll_7',
  name: 'Sub',
  removedAt: at(30),
}

function removed(...viewers: Partial<RemovedViewer>[]): RemovedViewers {
  const list = new RemovedViewers()
  for (const viewer of viewers) list.add({ ...troll, ...viewer })
  return list
}

// Rows without `at` can't be later than the removal, since comparing with an unparsable time is
// false, so the ban holds. Id “8” shares the shown name, but two known ids that differ settle it.
test.each<[string, Viewer, boolean]>([
  ['by the account’s number', { name: 'New name', platform: 'twitch', id: '7' }, true],
  ['by the account’s name', { name: 'New name', platform: 'Twitch', account: 'Troll_7' }, true],
  ['by the shown name where no more is known', { name: 'sub', platform: 'twitch' }, true],
  ['in a list that names no platform', { name: 'Sub' }, true],
  ['for what is told late of the time before', { name: 'Sub', platform: 'twitch', at: at(29) }, true],
  ['but not somebody else with that shown name', { name: 'Sub', platform: 'twitch', account: 'sub' }, false],
  ['nor by their name whose number is another', { name: 'Sub', platform: 'twitch', id: '8' }, false],
  ['nor with that name on another platform', { name: 'Sub', platform: 'kick' }, false],
  ['nor whoever has that name within theirs', { name: 'Subway', platform: 'twitch' }, false],
  ['nor a viewer who was let back in', { name: 'Sub', platform: 'twitch', at: at(40) }, false],
])('a banned viewer is found %s', (_, viewer, found) => {
  expect(removed({}).has(viewer)).toBe(found)
})

test('whoever is banned for good stays off until they write again, and nobody else does', () => {
  const list = removed({ forGood: true })
  const late = { name: 'Sub', platform: 'twitch', account: 'troll_7', at: at(40) }
  // The viewer without an account matches by shown name, yet is let through, because a ban for
  // good needs an id or an account name to hold this late.
  const others = [{ platform: 'kick' }, { account: 'sub' }, { account: undefined }].map((more) => ({
    ...late,
    ...more,
  }))
  expect([late, ...others].map((viewer) => list.has(viewer))).toEqual([true, false, false, false])
  // Without an account name, the shown name “Sub” stands in for it and is compared with the
  // viewer's account.
  const neverWrote = removed({ forGood: true, account: '' })
  expect(['sub', 'sub_2'].map((account) => neverWrote.has({ ...late, account }))).toEqual([true, false])
  expect([list.wrote({ ...late, at: at(29) }), list.has(late)]).toEqual([false, true])
  // `wrote` must run before `has`. It only takes `forGood` away, so the viewer at 40 is free,
  // while the ban still covers 29 below.
  expect([list.wrote({ ...late, at: at(41) }), list.has(late)]).toEqual([true, false])
  expect(list.has({ ...late, at: at(29) })).toBe(true)
})

// “loser88” has the form of a paying sign and would be stripped to nothing, so the removed line is
// also compared whole.
test.each([
  ['Buy my stuff', 'buy  my stuff', true],
  // The chat shows the signs that paid for it.
  ['Cheer100 you are bad', 'you are bad', true],
  ['gg', 'gg, what an evening', false],
  ['loser88', 'loser88', true],
])('with the removed line “%s”, “%s” goes: %s', (words, message, gone) => {
  const list = removed({ banned: false, words })
  const viewer = { name: 'Sub', platform: 'twitch', account: 'troll_7' }
  expect([list.took(message, viewer), list.has(viewer)]).toEqual([gone, false])
})
