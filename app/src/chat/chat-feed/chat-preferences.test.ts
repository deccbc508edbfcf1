import { expect, test } from 'vitest'
import { readApprovedAnswers, readCreatorApprovedAnswers, readSpokenWelcomes } from './chat-preferences.ts'

const library = 'qiv-approved-answer-library'

function storage(values: Record<string, string> = {}) {
  const refused = new Set<string>()
  return {
    values,
    refused,
    getItem: (key: string) => values[key] ?? null,
    setItem(key: string, value: string) {
      if (refused.has(key)) throw new Error('full')
      values[key] = value
    },
  }
}

test.each(['{broken', 'null', '4', '"text"', ''])('"%s" on disk stops nothing', (stored) => {
  expect(readApprovedAnswers(() => stored)).toEqual({})
  expect(readSpokenWelcomes(() => stored)).toEqual(new Set())
})

test('only what could have been saved is read', () => {
  expect(readApprovedAnswers(() => '{"hello":"Welcome","bad":{},"constructor":"unsafe"}')).toEqual({ hello: 'Welcome' })
  const many = Object.fromEntries(Array.from({ length: 300 }, (_, index) => [`question ${index}`, 'yes']))
  const answers = Object.keys(readApprovedAnswers(() => JSON.stringify(many)))
  expect([answers.length, answers[0]]).toEqual([250, 'question 50'])
  expect([...readSpokenWelcomes(() => '["tiktok:one",null,42,"twitch:one","tiktok:one"]')]).toEqual([
    'tiktok:one',
    'twitch:one',
  ])
})

test('the older library goes to the first creator only, and stays as it was', () => {
  const older = '{"hello":"Welcome","bad":3}'
  const { values, ...page } = storage({ [library]: older })
  expect(readCreatorApprovedAnswers(page, '')).toEqual({})
  expect(readCreatorApprovedAnswers(page, 'one')).toEqual({ hello: 'Welcome' })
  expect(readCreatorApprovedAnswers(page, 'two')).toEqual({})
  expect([values['qiv-chat-answers:one'], values[library]]).toEqual(['{"hello":"Welcome"}', older])
})

test('a creator’s own answers count, also when they can’t be read', () => {
  const page = storage({ [library]: '{"hello":"Welcome"}', 'qiv-chat-answers:one': '{broken' })
  expect(readCreatorApprovedAnswers(page, 'one')).toEqual({})
  expect(page.values['qiv-chat-answers:one']).toBe('{broken')
})

test('a copy that fails keeps the older library for the same creator', () => {
  const page = storage({ [library]: '{"hello":"Welcome"}' })
  page.refused.add('qiv-chat-answers:one')
  expect(readCreatorApprovedAnswers(page, 'one')).toEqual({})
  expect(readCreatorApprovedAnswers(page, 'two')).toEqual({})
  page.refused.clear()
  expect(readCreatorApprovedAnswers(page, 'one')).toEqual({ hello: 'Welcome' })
})
