/*
 * Checks which names are held back and which pass: first against the built-in lists, then against
 * words of a creator's own, and last that the lists themselves hold nothing needless.
 */
import { expect, test } from 'vitest'
import { unsafeSpokenName } from './unsafe-name.ts'
import { baitNames, embeddedWords, innocentWords, wholeWords } from './unsafe-words.ts'

test.each([
  'Scunthorpe',
  'Essex',
  'Yoshitaka Amano',
  'Harshit',
  'Ishita',
  'Siriporn',
  'Mike Hunter',
  'Hancock',
  'Cummings',
  'grape_soda',
  'TheRapistry',
  'Analise',
  'RabbitChaser',
  'who really knows',
  'Fukushima',
  'Phúc Khang',
  'Cassandra',
])('"%s" is an innocent name', (name) => {
  expect(unsafeSpokenName(name)).toBe(false)
})

test.each([
  'xXfuckXx',
  'F u c k Face',
  'fuсk', // with a Cyrillic letter
  'ϲunt', // with a Greek one
  'ΒLOWJOΒ', // with Greek capitals
  'fu\u3164ck',
  'ꜰᴜᴄᴋ',
  'ᖴᑌᑕK',
  'sløppy_sluŧ',
  'ｆｕｃｋ',
  'f\u200Bu\u0301ck',
  'Bl0wj0b',
  'b1owjob',
  'Ni99a',
  '$hithead',
  'KillYourself',
  'SlutHunter',
  'kys',
  'cum_42',
  'Moe Lester',
  'BenDover99',
])('"%s" is caught', (name) => {
  expect(unsafeSpokenName(name)).toBe(true)
})

// “ass” has three letters, fewer than the five needed to be sought within a word, so Hassan
// passes. “vandal” is long enough, but the space in “Evan Dalton” stays and breaks it up.
test.each([
  ['xx_Voldem0rt_xx', 'Voldemort', true],
  ['Bad_Word99', 'badword', true],
  ['Evan Dalton', 'vandal', false],
  ['ShutUp', 'shut up', true],
  ['Scunthorpe', 'thorpe', true],
  ['Hancock', 'cock', false],
  ['Hassan', 'ass', false],
  ['BigAss99', 'ass', true],
  ['Lucas sent a $50.00 Super Chat', 'ass', false],
  ['Margot', 'göt', false],
  ['GÖT Ali', 'göt', true],
  ['Got Ali', 'göt', false],
  ['Hans1488', '1488', true],
  ['BB King', '88', false],
  ['Ada!', '!?', false],
])('in “%s”, “%s” is caught: %s', (name, word, caught) => {
  expect(unsafeSpokenName(name, [word])).toBe(caught)
})

test('the lists have no entry that another one covers', () => {
  const entries = [...embeddedWords, ...baitNames].map((entry) => entry.replaceAll(' ', ''))
  // Equal entries are skipped by this comparison; the size below finds those.
  expect(entries.filter((entry) => entries.some((other) => other !== entry && entry.includes(other)))).toEqual([])
  // The size matches the sum of the four lists only if no entry stands twice, even in two
  // different lists. Whoever adds a word must raise its list's number here.
  expect(new Set([...entries, ...wholeWords, ...innocentWords]).size).toBe(20 + 10 + 18 + 3)
})
