import { expect, test } from 'vitest'
import type { ModerationReason } from '../chat-rules/moderation-reasons.ts'
import { AutomaticModeration } from './automatic-moderation.ts'

const message = (id: string, text = 'LOOK AT MY CHANNEL', authorName = 'Ada') => ({
  id,
  platform: 'twitch',
  authorName,
  message: text,
})

test.each<[string, ModerationReason, unknown]>([
  ['LOOK AT MY CHANNEL', 'excessive capitals', ['delete', 'warn']],
  ['buy followers', 'unsolicited promotion', ['delete']],
  ['hello', 'promotional account follow-up', ['delete']],
  ['I will SWAT you', 'excessive capitals', 'review'],
  ['whatever www.example.com', 'link', 'review'],
])('"%s" (%s) leads to %j', (text, reason, expected) => {
  expect(new AutomaticModeration().decide(message('1', text), [reason])).toEqual(expected)
})

test('a viewer’s second offence is a time-out, one message is judged once, and an advertisement counts for nothing', () => {
  const moderation = new AutomaticModeration()
  const decide = (id: string, name: string, reason: ModerationReason = 'link') =>
    moderation.decide(message(id, 'look', name), [reason])
  expect(decide('0', 'Ada', 'unsolicited promotion')).toEqual(['delete'])
  expect(decide('1', 'Ada')).toEqual(['delete', 'warn'])
  expect(decide('1', 'Ada')).toEqual([])
  expect(decide('2', 'ada')).toEqual(['timeout'])
  expect(decide('3', 'Omar')).toEqual(['delete', 'warn'])
  moderation.forget()
  expect(decide('2', 'Ada')).toEqual(['delete', 'warn'])
})

test('nobody is timed out for the offence of another viewer of the same name', () => {
  const moderation = new AutomaticModeration()
  const decide = (id: string, authorId: string) =>
    moderation.decide({ ...message(id), authorId }, ['excessive capitals'])
  expect(decide('1', 'UC-one')).toEqual(['delete', 'warn'])
  expect(decide('2', 'UC-two')).toEqual(['delete', 'warn'])
  expect(decide('3', 'UC-one')).toEqual(['timeout'])
})
