import { expect, test } from 'vitest'
import { normalizeProfile } from '../../base/account/tavrin-profile.ts'
import { streamWords } from './stream-words.ts'

const judged = (moderation: object) =>
  streamWords({ inForce: normalizeProfile({ moderation: { blockedWords: ['badword', 'ass'], ...moderation } }) })

test.each([
  ['Ada followed', 'Ada followed'],
  ['Badword followed', 'A viewer followed'],
  ['Ada followed badword followed', 'A viewer followed'],
  ['xXfuckXx is raiding with 12 viewers', 'A viewer is raiding with 12 viewers'],
  ['bád_word99 — thank you for Rose!', 'A viewer — thank you for Rose!'],
  ['Badword подписался', 'A viewer'],
  ['Hassan followed', 'Hassan followed'],
  ['BigÁss99 followed', 'A viewer followed'],
  ['Ada redeemed Say a badword', 'Ada redeemed Say a badword'],
])('“%s” stands on stream as “%s”', (said, shown) => {
  expect(judged({ filterBlockedWords: true }).sentence(said)).toBe(shown)
})

test('everything passes while the filter is off', () => {
  for (const moderation of [{ filterBlockedWords: false }, { filterBlockedWords: true, mode: 'off' }]) {
    const words = judged(moderation)
    expect([words.name('Badword'), words.message('a badword')]).toEqual(['Badword', 'a badword'])
  }
})

test('a name of which nothing is seen leaves no gap on stream', () => {
  const words = judged({ filterBlockedWords: false })
  expect(['\u3164', '\u200b \u200b', '', '🔥'].map(words.name)).toEqual(['A viewer', 'A viewer', '', '🔥'])
  expect(words.sentence('\u3164 cheered 500 Bits!')).toBe('A viewer cheered 500 Bits!')
})

test.each([
  ['Ada', 'Ada'],
  ['Zoë_99 🔥', 'Zoë_99 🔥'],
  ['\u200b!evil', 'evil'],
  ['/ban eve', 'ban eve'],
  ['\u3164', 'A viewer'],
  ['badword fan', 'A viewer'],
  ['xXfuckXx', 'A viewer'],
  ['free-skins.com now', 'A viewer'],
  ['free-sk\u200bins.cоm', 'A viewer'], // with a Cyrillic letter
  ['short.me/free', 'A viewer'],
  ['free-skins.ru', 'A viewer'],
  ['john.smith', 'john.smith'],
])('“%s” is posted in the creator’s name as “%s”, whatever the filter does on stream', (name, posted) => {
  expect(judged({ mode: 'off' }).posted(name)).toBe(posted)
})
