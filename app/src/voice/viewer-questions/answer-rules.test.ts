/*
 * Pins down when a prepared answer may go out on its own and how questions and replies are sorted
 * by their wording. Time is passed in as plain milliseconds, so cooldowns are checked without
 * waiting. Several rows are near misses, where a word merely contains or resembles one that
 * matters.
 */
import { expect, test } from 'vitest'
import { normalizedQuestion } from '../../chat/chat-rules/normalized-question.ts'
import { normalizeInteractionSettings } from '../interactions/interaction-settings.ts'
import {
  AnswerMemory,
  automaticAnswerBlockReason,
  autonomousAnswerNeedsApproval,
  autonomousQuestionTopic,
  isNoAnswer,
  type PreparedAnswer,
} from './answer-rules.ts'

/**
 * Passes every check as it stands, as the row with no change shows, so a reason in another row
 * comes from the field changed there.
 */
const routine: PreparedAnswer = {
  platform: 'twitch',
  question: 'What time do you stream?',
  answer: 'Every day at eight.',
  verified: true,
}

test.each([
  [{ verified: false }, 'a verified public answer is not available'],
  [{ answer: 'See https://example.com' }, 'sensitive or uncertain wording'],
  [{ answer: '/mod Mallory' }, 'chat would read it as a command'],
  [{ answer: ' !play' }, 'chat would read it as a command'],
  [{ question: 'Where do you live?' }, 'question is outside the routine topics'],
  [{ question: 'How close is the goal?' }, 'goal answers are disabled'],
  [{}, ''],
])('with %o an answer waits because: %s', (change, reason) => {
  // Goal answers are turned off for all rows, but this shows only in the question about the goal.
  const settings = normalizeInteractionSettings({ allowedTopics: { goal: false } })
  // A fresh memory and time 0 keep repeats and the cooldown out of these results.
  expect(automaticAnswerBlockReason({ ...routine, ...change }, settings, new AnswerMemory(), 0)).toBe(reason)
})

test('the same question is answered once a stream, and a platform rests between two answers', () => {
  const settings = normalizeInteractionSettings({})
  const memory = new AnswerMemory()
  const reason = (change: Partial<PreparedAnswer>, now: number) =>
    automaticAnswerBlockReason({ ...routine, ...change }, settings, memory, now)
  memory.remember(routine, 1000)
  // Asked 59 seconds after the answer and still refused, although case, spacing and the question
  // mark differ from the remembered question.
  expect(reason({ question: 'what  TIME do you stream' }, 60_000)).toBe(
    'this question was already answered this stream',
  )
  // The answer was remembered at 1000, so this is 1.5 seconds later. At 13,000, twelve seconds
  // after it, the same question passes. Kick passes at once even with the repeated question,
  // because repeats and rest both count per platform.
  expect(reason({ question: 'When do you play again?' }, 2500)).toBe('waiting 11 more seconds for the answer cooldown')
  expect([reason({ question: 'When do you play again?' }, 13_000), reason({ platform: 'kick' }, 1000)]).toEqual([
    '',
    '',
  ])
})

// The last two rows hold “ban” inside “urban” and “personal” inside “personality”, which must not
// count as those words.
test.each([
  ['Is this political?', true],
  ['Are you not sure?', true],
  ['I don’t know, do you?', true],
  ['Is the urban map good?', false],
  ['Do you like the personality quiz?', false],
])('“%s” is for the creator alone: %s', (question, waits) =>
  expect(autonomousAnswerNeedsApproval(question)).toBe(waits),
)

// A reply that admits doubt but still tells something, such as a time, counts as an answer. The
// answered flag is false in each row, so it can't decide this alone.
test.each([
  ['I don’t know that yet.', true],
  ['I cannot confirm that. The creator should answer this one!', true],
  ['I’m not sure, but mostly at eight.', false],
  ['On Fridays at eight. I’m not sure about Sundays.', false],
])('“%s” is no answer at all: %s', (response, isNone) => expect(isNoAnswer({ answered: false, response })).toBe(isNone))

// The first question names both a goal and a stream time, and the schedule wins. In the last,
// neither “next” nor the x inside “exam” may pick a topic.
test.each([
  ['when is the next goal stream', 'schedule'],
  ['are you on x?', 'socials'],
  ['what is the next exam', undefined],
])('“%s” is about: %s', (question, topic) => expect(autonomousQuestionTopic(question)).toBe(topic))

test('questions in other scripts are told apart', () => {
  // If normalizing dropped all letters outside the Latin script, both questions would shrink to
  // the same text and the second would pass for a repeat.
  expect(normalizedQuestion('今日は何のゲーム？')).not.toBe(normalizedQuestion('次の配信はいつ？'))
})
