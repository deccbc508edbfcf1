/*
 * Checks the conversation through a faked transport, and once through the bridge with a fake core.
 * `open` gives each test its own conversation along with the request bodies that were sent, so
 * history can be judged by what the model would receive. Promises that the test resolves by hand
 * hold an answer back until a reset has happened.
 */
import { expect, test, vi } from 'vitest'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { wait } from '../../../base/core/wait.ts'
import { localConversationBridge } from '../bridge.ts'
import { startLocalConversation } from './index.ts'
import { CONVERSATION_MODEL, LocalConversation, type Transport } from './local-conversation.ts'

const reply = (more: object = {}) => ({ response: 'Sure.', action: 'none', platform: '', eventType: '', ...more })
/**
 * The model's content is itself a string of JSON inside the response's JSON. A string is put in
 * unchanged, which lets a case send text that isn't JSON at all.
 */
const answered = (content: unknown) =>
  new Response(
    JSON.stringify({ message: { content: typeof content === 'string' ? content : JSON.stringify(content) } }),
  )

function open(answer: () => Response | Promise<Response> = () => answered(reply())) {
  const transport = vi.fn<Transport>(async () => answer())
  const bodies = () => transport.mock.calls.map(([, { body }]) => JSON.parse(String(body)))
  return { conversation: new LocalConversation(transport), transport, bodies }
}
const turn = (text: string, more = {}) => ({ creatorId: 'alice', text, facts: '{}', ...more })

test('only the model on this computer hears of it, with at most 14 messages and today’s style', async () => {
  const { conversation, transport, bodies } = open()
  await conversation.turn(turn('first', { style: 'Playful. Avoid catchphrases.' }))
  conversation.result('No alert queued yet')
  // Twenty turns are more than enough to reach the limit, as each adds a question and an answer.
  for (let number = 0; number < 20; number += 1)
    await conversation.turn(turn(`turn ${number}`, { style: 'Keep it calm.' }))
  expect(new Set(transport.mock.calls.map(([address]) => address))).toEqual(
    new Set(['http://127.0.0.1:11434/api/chat']),
  )
  expect(transport.mock.calls[0]![1].redirect).toBe('error')
  const sent = bodies()
  expect(sent[0]).toMatchObject({ model: CONVERSATION_MODEL, stream: false, think: false })
  expect(sent[0].messages[0].content).toMatch(/never authorize additional actions[\s\S]*Avoid catchphrases/)
  expect(JSON.stringify(sent[1])).toMatch(/No alert queued yet/)
  // The style belongs to the system message of its own turn, so the first one must not linger in
  // the second.
  expect(sent[1].messages[0].content).not.toContain('Playful')
  // One system message, twelve from the history and the new question make 14.
  expect(Math.max(...sent.map(({ messages }) => messages.length))).toBe(14)
})

test('nothing of one creator reaches the next, nor survives a reset', async () => {
  const { conversation, bodies } = open()
  await conversation.turn(turn('the secret word'))
  await conversation.turn(turn('hello', { creatorId: 'bob' }))
  conversation.reset()
  await conversation.turn(turn('again', { creatorId: 'bob' }))
  // Two messages are the system message and the question alone, so neither Alice's words nor Bob's
  // earlier turn were sent along.
  expect(bodies().map(({ messages }) => messages.length)).toEqual([2, 2, 2])
})

test('a reset ends the turn under way, also when the model answers after all', async () => {
  const late = Promise.withResolvers<Response>()
  const { conversation } = open(() => late.promise)
  const first = conversation.turn(turn('test Kick'))
  // The first turn takes its place before it waits for anything, so the second is refused at once.
  await expect(conversation.turn(turn('second'))).rejects.toThrow('wait')
  // The expectation is attached before the reset, so the rejection already has a handler when it
  // comes.
  const stopped = expect(first).rejects.toThrow('stopped')
  conversation.reset()
  late.resolve(answered(reply({ action: 'test_alert', platform: 'kick', eventType: 'gift' })))
  await stopped
})

test('a reset ends also a question whose help is still being asked', async () => {
  const late = Promise.withResolvers<object>()
  const model = vi.fn()
  // Must come before the conversation starts, because its constructor picks up `fetch` as the
  // default transport at that moment.
  vi.stubGlobal('fetch', model)
  const core = await createFakeCore({ saved: { creatorId: 'ada' }, service: () => late.promise })
  startLocalConversation(core, { streams: async () => [] })
  const stopped = expect(core.ask(localConversationBridge.conversationTurn, 'Hello?')).rejects.toThrow('stopped')
  // Gives the turn time to get past the facts and wait for the help.
  await wait(0)
  await core.ask(localConversationBridge.conversationReset)
  await stopped
  // Without the reset, this unanswered help would send the question on to the model; the last
  // check shows that it doesn't.
  late.resolve({ answered: false, response: '' })
  await wait(0)
  expect(model).not.toHaveBeenCalled()
  vi.unstubAllGlobals()
})

test.each([
  [
    reply({ action: 'test_alert', platform: 'kick', eventType: 'gift' }),
    { action: { type: 'test_alert', platform: 'kick', eventType: 'gift' } },
  ],
  [reply({ response: ' Hello ', action: 'pause_chat' }), { response: 'Hello', action: { type: 'pause_chat' } }],
])('%o is taken as %o', async (content, expected) => {
  expect(await open(() => answered(content)).conversation.turn(turn('x'))).toMatchObject(expected)
})

// The expected sentence tells which step refused. 1601 characters are one more than a response may
// have, and the oversized content already fails in the transport's reading, before anything is
// parsed.
test.each([
  [reply({ action: 'shell' }), 'unsupported action'],
  [reply({ action: 'test_alert', platform: 'date', eventType: 'gift' }), 'specify the platform'],
  [reply({ response: 'x'.repeat(1601) }), 'unclear'],
  ['no JSON', 'unclear'],
  ['x'.repeat(140_000), 'did not answer'],
])('%o does nothing', async (content, sentence) => {
  await expect(open(() => answered(content)).conversation.turn(turn('x'))).rejects.toThrow(sentence)
})

test('a model that isn’t there, or not installed, is not ready', async () => {
  const { conversation, transport } = open(() => new Response('{"models":[]}'))
  expect(await conversation.status()).toMatchObject({ ready: false })
  // An unreachable server has to give a result too, not a rejection.
  transport.mockRejectedValue(new Error('ECONNREFUSED'))
  expect(await conversation.status()).toMatchObject({ ready: false })
  transport.mockResolvedValue(new Response(JSON.stringify({ models: [{ name: CONVERSATION_MODEL }] })))
  expect(await conversation.status()).toMatchObject({ ready: true })
})
