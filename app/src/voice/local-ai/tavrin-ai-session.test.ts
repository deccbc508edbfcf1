/*
 * Runs the session against a faked model transport that gives the same sentence each time, so the
 * outcomes depend on the session's own checks. `open` builds a fresh session with spies for
 * approval and speech, and hands out the mutable context so that a test can switch sessions
 * midway.
 */
import { expect, test, vi } from 'vitest'
import { type AiSubscription, createTavrinAiSession } from './tavrin-ai-session.ts'

const ada: AiSubscription = {
  eventId: '1',
  creatorId: 'nina',
  platform: 'twitch',
  kind: 'subscription',
  displayName: 'Ada',
}

function open() {
  const context = { creatorId: 'nina', sessionId: 'one', allowed: true }
  const content = JSON.stringify({ response: 'Thank you, Ada!', action: 'none' })
  const request = vi.fn(async () => Response.json({ done: true, done_reason: 'stop', message: { content } }))
  const approveSpeech = vi.fn(async (_sentence: string) => true)
  const speak = vi.fn(async (_sentence: string) => {})
  const session = createTavrinAiSession({
    model: { model: 'qwen3:0.6b', request },
    current: () => ({ ...context }),
    approveSpeech,
    speak,
    resolveSubscription: (id) => (id === ada.eventId ? ada : undefined),
  })
  return { context, request, approveSpeech, speak, session }
}

test('a subscriber is thanked once, in words that were approved', async () => {
  const { session, speak, approveSpeech } = open()
  // The array's calls run one after another: the second finds the event already thanked, and the
  // third has no subscription behind it.
  expect([await session.thank('1'), await session.thank('1'), await session.thank('unknown')]).toEqual([
    true,
    false,
    false,
  ])
  expect([approveSpeech.mock.calls, speak.mock.calls]).toEqual([[['Thank you, Ada!']], [['Thank you, Ada!']]])
})

test('nothing is said that nobody approved, or that comes when another session runs', async () => {
  const { context, session, speak, approveSpeech } = open()
  approveSpeech.mockResolvedValueOnce(false)
  expect(await session.answer({ platform: 'kick', message: 'hello there friend' })).toBe(false)
  // The session changes while approval is pending, so the approved sentence is stopped by the
  // check that follows the approval.
  approveSpeech.mockImplementationOnce(async () => {
    context.sessionId = 'two'
    return true
  })
  expect(await session.answer({ platform: 'kick', message: 'hello there friend' })).toBe(false)
  expect(speak).not.toHaveBeenCalled()
})
