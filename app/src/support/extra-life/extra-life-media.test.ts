/*
 * Checks the clip table by kind, in the order in which it is offered, and that lookup answers for
 * exact ids alone.
 */
import { expect, test } from 'vitest'
import { extraLifeClip, extraLifeMedia } from './extra-life-media.ts'

test('clips are known by their exact ids, and each is there for one thing', () => {
  const ids = (kind: string) => extraLifeMedia.filter((clip) => clip.kind === kind).map(({ id }) => id)
  expect(ids('donation')).toEqual(['donation-5', 'donation-10', 'donation-15', 'wings'])
  expect([ids('break').length, ids('banner').length]).toEqual([4, 2])
  expect(extraLifeClip('wings')).toMatchObject({ hasAudio: true, durationSeconds: 2.25 })
  // Lookup compares with strict equality, so another case, a path, empty text and undefined each
  // find nothing.
  expect(['DONATION-5', '../secret', '', undefined].map(extraLifeClip)).toEqual(Array(4).fill(undefined))
})
