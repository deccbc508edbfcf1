/*
 * Checks both sides of `withFewMarks`: real names pass unchanged, and piles are cut without moving
 * the text behind them.
 */
import { expect, test } from 'vitest'
import { withFewMarks } from './few-marks.ts'

const ordinary = [
  'Nguyễn Thị Ngọc Ánh',
  'محمّد عبد اللّٰه',
  'مُحَمَّدٌ',
  'ज़िंदगी श्रीकृष्ण हूँ',
  'ศิริพร น้ำทิพย์ ที่รัก',
  'မြို့တော် သူ',
  'ស្រីមុំ ខ្មែរ ស្ត្រី',
  'သင်္ဘော ꦱꦸꦂꦪ',
  'Zoë Müller 👩‍❤️‍👨 1️⃣ ❤️‍🔥',
]

test('ordinary names keep every sign, however it is written', () => {
  // The decomposed form splits letters into more separate marks, which must not count as a pile.
  for (const name of ordinary.flatMap((name) => [name, name.normalize('NFD'), name.normalize('NFC')]))
    expect(withFewMarks(name)).toBe(name)
})

test.each([
  ['accents', `a${'\u030d\u0316'.repeat(30)}b`],
  ['accents that joiners set apart', `a${'\u030d\u200d'.repeat(30)}b`],
  ['accents that unassigned signs set apart', `a${'\u030d\u2065'.repeat(30)}b`],
  ['Thai vowels', `ก${'\u0e47'.repeat(30)}b`],
  ['accents on Hindi', `क\u093f${'\u030d'.repeat(30)}b`],
])('a letter under a pile of %s has two of them left, and what follows stays in its place', (_what, name) => {
  const shown = withFewMarks(name)
  // The Hindi vowel sign takes width of its own and isn't matched here, so the two are accents.
  expect(shown.match(/[\p{Mn}\p{Me}]/gu)).toHaveLength(2)
  expect(shown.indexOf('b')).toBe(name.indexOf('b'))
})

test('of letters that hang beneath another one, two are left', () => {
  const shown = withFewMarks(`ក${'្ក'.repeat(30)}b`)
  expect(shown.match(/ក/g)).toHaveLength(3)
  // One letter and 30 pairs of two signs: 1 + 60. The 28 pairs taken out left 56 unseen signs.
  expect(shown.indexOf('b')).toBe(61)
})
