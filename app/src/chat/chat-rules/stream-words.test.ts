/*
 * Checks what may stand on stream, or be posted in the creator's name, when viewers bring unfit
 * names, blocked phrases or links. The tests build their judge from a normalized profile, in one
 * case with a list of removals too, and compare the words that come out. Names that fail become “A
 * viewer” and messages that fail become empty.
 */
import { expect, test } from 'vitest'
import { normalizeProfile } from '../../base/account/tavrin-profile.ts'
import { eventViewer } from '../../support/stream-events/event-viewer.ts'
import { RemovedViewers } from './removed-viewers.ts'
import { streamWords } from './stream-words.ts'
import type { Viewer } from './viewer.ts'

const judged = (moderation: object) =>
  streamWords({ inForce: normalizeProfile({ moderation: { blockedWords: ['badword', 'ass'], ...moderation } }) })

// Only the name is judged in a sentence, so the redeemed “Say a badword” stays. In the third row
// the name is “Ada followed badword”, and in the Russian one it is the whole title, which is why
// nothing follows “A viewer”. “Hassan” holds “ass” within a word and must pass.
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
  expect(judged({ filterBlockedWords: true }).sentence(said, eventViewer({ title: said }))).toBe(shown)
})

test('everything passes while the filter is off', () => {
  // Either switch is enough: mode “off” wins over a filter that is on.
  for (const moderation of [{ filterBlockedWords: false }, { filterBlockedWords: true, mode: 'off' }]) {
    const words = judged(moderation)
    expect([words.name('Badword'), words.message('a badword')]).toEqual(['Badword', 'a badword'])
  }
})

test('whom a platform has removed is neither named nor quoted, and the judge says that it judges anew', () => {
  const removed = new RemovedViewers()
  const words = streamWords({ inForce: normalizeProfile({}) }, removed)
  // Known by shown name only, and without a time, so a removal can't count as past for them.
  const [troll, rude] = ['Troll', 'Rude'].map((name) => ({ name, platform: 'twitch' })) as [Viewer, Viewer]
  // A function, so that the same four questions can be put again after the removals.
  const says = () => [
    words.name(troll),
    words.posted(troll),
    words.message('Buy this', rude),
    words.message('gg', rude),
  ]
  const before = words.state
  expect([says(), words.state]).toEqual([['Troll', 'Troll', 'Buy this', 'gg'], before])
  const removal = { platform: 'twitch', authorId: '', account: '', removedAt: new Date().toISOString() }
  // The list changes after the judge was built, and each change raises `revision`, from which
  // `state` is derived. A ban hides the name, while a single removed message blanks just those
  // words, whatever their capitals.
  removed.add({ ...removal, banned: true, words: '', name: 'Troll' })
  removed.add({ ...removal, banned: false, words: 'buy this', name: 'Rude' })
  expect(says()).toEqual(['A viewer', 'A viewer', '', 'gg'])
  expect(words.state).not.toBe(before)
})

test('a name of which nothing is seen leaves no gap on stream', () => {
  const words = judged({ filterBlockedWords: false })
  // The empty name stays empty, since only a name that holds something is tested for being unseen.
  expect(['\u3164', '\u200b \u200b', '', '🔥'].map(words.name)).toEqual(['A viewer', 'A viewer', '', '🔥'])
  expect(words.sentence('\u3164 cheered 500 Bits!', { name: '\u3164' })).toBe('A viewer cheered 500 Bits!')
})

// Invisible characters go before leading signs, or the “!” behind the zero-width space would
// survive. “john.smith” stays because “smith” is no site ending.
test.each([
  ['Ada', 'Ada'],
  ['Zoë_99 🔥', 'Zoë_99 🔥'],
  ['Fam 👨‍👩‍👧', 'Fam 👨‍👩‍👧'],
  ['\u200b!evil', 'evil'],
  ['/ban eve', 'ban eve'],
  ['\u3164', 'A viewer'],
  ['badword fan', 'A viewer'],
  ['xXfuckXx', 'A viewer'],
  ['free-skins.com now', 'A viewer'],
  ['free-sk\u200bins.cоm', 'A viewer'], // with a Cyrillic letter
  ['short.me/free', 'A viewer'],
  ['evil.app', 'A viewer'],
  ['Join my.casino now', 'A viewer'],
  ['free-skins。com', 'A viewer'],
  ['купи.рф', 'A viewer'],
  ['@tom', 'tom'],
  ['me and @tom', 'me and tom'],
  ['john.smith', 'john.smith'],
])('“%s” is posted in the creator’s name as “%s”, whatever the filter does on stream', (name, posted) => {
  // `posted` asks the blocked-word test directly, so mode “off” changes nothing here.
  expect(judged({ mode: 'off' }).posted(name)).toBe(posted)
})
