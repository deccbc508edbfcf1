/*
 * Writes a backup and reads it back, then feeds the reader files that must be refused. Every
 * refusal is checked by its sentence, because the reader has a separate one for size, JSON,
 * header, number of setups, a broken setup and a repeated reward.
 */
import { expect, test } from 'vitest'
import { automationRecipes, parseRewardBackup, writeRewardBackup } from './reward-backup.ts'
import type { RewardMapping } from './reward-records.ts'

const setup = (fields: object = {}) => ({
  provider: 'twitch',
  rewardId: 'hydrate',
  action: 'alert',
  text: 'Drink!',
  enabled: true,
  ...fields,
})
const backup = (mappings: unknown, fields: object = {}) =>
  JSON.stringify({ schemaVersion: 1, kind: 'qiv-native-reward-mappings', mappings, ...fields })

test('what was saved to a file comes back whole, in order and paused', () => {
  const setups = automationRecipes.map(({ action, text }, index) =>
    setup({ rewardId: `r${index}`, action, text }),
  ) as RewardMapping[]
  // The extra owner field shows that the writer picks its fields by name: nothing else on a setup
  // may end up in a file the creator might pass on.
  const file = writeRewardBackup(
    setups.map((one) => ({ ...one, owner: 'ann' })),
    new Date(0),
  )
  expect(file).not.toContain('ann')
  expect(parseRewardBackup(file)).toEqual(setups.map((one) => ({ ...one, enabled: false })))
})

const invalid = 'Setup 2 is not valid. Nothing was imported; check the original backup.'

// The limit counts bytes, not characters: "é" takes two in UTF-8, so 128,001 of them make 256,002
// and are over 256,000. In the broken pairs the first setup is valid, which shows that one bad
// entry refuses the whole file and is named by its place, counted from 1.
test.each([
  ['x'.repeat(256_001), 'This file is too large. Choose an QIV reward backup smaller than 256 KB.'],
  ['é'.repeat(128_001), 'This file is too large. Choose an QIV reward backup smaller than 256 KB.'],
  ['<html>', 'This is not a readable JSON backup. Choose a file exported by QIV Tavrin.'],
  ['[]', 'Choose an QIV reward setup backup (version 1).'],
  [backup([setup()], { schemaVersion: '1' }), 'Choose an QIV reward setup backup (version 1).'],
  [backup([]), 'Choose a backup containing between 1 and 100 reward setups.'],
  [backup(Array(101).fill(setup())), 'Choose a backup containing between 1 and 100 reward setups.'],
  [backup([setup(), setup({ rewardId: '../../etc' })]), invalid],
  [backup([setup(), setup({ rewardId: 'b', provider: 'constructor' })]), invalid],
  [backup([setup(), setup({ rewardId: 'b', action: 'run' })]), invalid],
  [backup([setup(), setup({ rewardId: 'b', text: 'a\u0007b' })]), invalid],
  [backup([setup(), setup({ rewardId: 'b', text: ' '.repeat(301) })]), invalid],
  [backup([setup(), setup({ rewardId: 'b', enabled: 1 })]), invalid],
  [backup([setup(), null]), invalid],
  [backup([setup(), setup()]), 'Setup 2 repeats a reward. Nothing was imported; remove duplicate setups first.'],
])('%.60s… is refused as a whole', (source, sentence) => {
  expect(() => parseRewardBackup(source)).toThrow(sentence)
})
