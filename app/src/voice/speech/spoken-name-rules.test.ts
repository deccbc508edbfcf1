/*
 * Checks the creator's name rules on their way from written text to storage and back. Saving
 * refuses a bad text as a whole, while loading judges each stored rule alone, so one bad entry
 * doesn't cost the others. The storage tests use a memory storage of their own.
 */
import { expect, test } from 'vitest'
import { memoryStorage } from '../../base/core/fake-page-storage.ts'
import {
  loadSpokenNameRules,
  parseSpokenNameRules,
  saveSpokenNameRules,
  spokenNameRulesText,
  withoutSpokenName,
} from './spoken-name-rules.ts'
import { resolveSpokenName } from './spoken-name-safety.ts'

test('reads one rule a line, the later one for the same name', () => {
  expect(parseSpokenNameRules(' Ada \r\n\nBob = Bobby\n@ADA = Countess=1 ')).toEqual([
    { name: '@ADA', nickname: 'Countess=1' },
    { name: 'Bob', nickname: 'Bobby' },
  ])
})

const shape = 'Use one name per line, or name = approved nickname (up to 60 characters).'
const unreadable = 'Choose an appropriate, readable nickname.'

// An equals sign demands text on both sides. The last row repeats one name 101 times: lines are
// counted before duplicates are merged.
test.each([
  ['Ada =', shape],
  ['= Ada', shape],
  ['n'.repeat(101), shape],
  [`Ada = ${'n'.repeat(61)}`, shape],
  ['Ada = ?!', unreadable],
  ['Ada = Sh1thead', unreadable],
  ['Ada\n'.repeat(101), 'Use up to 100 name rules.'],
])('refuses %j', (text, sentence) => {
  expect(() => parseSpokenNameRules(text)).toThrow(sentence)
})

test('each creator has their own rules, and damaged ones don’t count', () => {
  const storage = memoryStorage()
  expect(() => saveSpokenNameRules(storage, '', 'Ada')).toThrow('Connect your creator profile')
  saveSpokenNameRules(storage, 'one', 'Ada = Countess')
  expect(loadSpokenNameRules(storage, 'one')).toEqual([{ name: 'Ada', nickname: 'Countess' }])
  expect(loadSpokenNameRules(storage, 'two')).toEqual([])
  // Written past `saveSpokenNameRules`, which would never store a rule without a nickname field.
  storage.write('qiv-spoken-name-rules:two', [{ name: 'Ada' }])
  expect(loadSpokenNameRules(storage, 'two')).toEqual([])
})

test('whoever has a nickname that is refused isn’t named, and the other rules stay', () => {
  const storage = memoryStorage()
  const rules = [
    { name: 'Ada', nickname: 'Countess' },
    { name: 'Bob', nickname: 'Sh1thead' },
    { name: 'Eve', nickname: '' },
  ]
  storage.write('qiv-spoken-name-rules:one', [{ name: '', nickname: 'Nobody' }, ...rules])
  // Bob's rule is read again with an empty nickname, which means that he isn't named. The entry
  // without a name fails both times and is dropped.
  expect(loadSpokenNameRules(storage, 'one')).toEqual([rules[0], { name: 'Bob', nickname: '' }, rules[2]])
})

test('a viewer’s name can’t write a rule of its own', () => {
  const storage = memoryStorage()
  const name = 'Ann = Loser\nBob'
  // The name is written as one line, “Ann ＝ Loser Bob”: the break becomes a space and the equals
  // sign its full-width form, which doesn't split a rule.
  saveSpokenNameRules(storage, 'one', spokenNameRulesText(withoutSpokenName([], name)))
  const rules = loadSpokenNameRules(storage, 'one')
  expect(rules).toHaveLength(1)
  // The raw name must still match the rule stored in its rewritten form, or the viewer would be
  // named after all.
  expect(resolveSpokenName(name, { rules })).toBeNull()
  expect(resolveSpokenName('Ann', { rules })).toBe('Ann')
})
