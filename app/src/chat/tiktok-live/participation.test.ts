/*
 * Runs chat rows through the participation code with a faked service, so that each test sees both
 * what was sent and which states the creator was told. A helper builds rows that pass every check,
 * and tests override single fields to make one fail. Another helper wires a fresh instance to
 * recording arrays and a replaceable answer. The clock is faked, because row age and the command
 * window depend on it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { DirectTikTokChatRow } from '../tiktok/observations.ts'
import { DirectTikTokParticipation, directParticipationEvent } from './participation.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

let made = 0
/**
 * The counter gives each row its own key, since a repeated key within one instance counts as the
 * same row.
 */
function row(message: string, more: Partial<DirectTikTokChatRow> = {}): DirectTikTokChatRow {
  made += 1
  return {
    id: `row-${made}`,
    identity: 'public-handle',
    authorHandle: 'Viewer.Name',
    authorDisplayName: 'Viewer',
    message,
    receivedAt: new Date().toISOString(),
    participationKey: made.toString(16).padStart(64, '0'),
    ...more,
  }
}

function open(send: (id: string) => unknown = () => ({})) {
  const states: string[] = []
  const sent: string[] = []
  // Kept in an object so that a test can change the owner after the instance exists.
  const parts = { owner: 'ada' }
  const participation = new DirectTikTokParticipation({
    context: () => parts.owner,
    status: (state) => states.push(state),
    async send({ id, message }) {
      sent.push(message)
      return send(id)
    },
  })
  return { participation, states, sent, parts }
}

test('names the viewer by their handle alone', () => {
  const event = directParticipationEvent(row('!join'))
  expect(event).toMatchObject({ source: 'direct-tiktok', authorName: 'viewer.name', authorUsername: 'viewer.name' })
})

test('a row that comes late says when it was written', () => {
  // Only `receivedAt` is checked for age, so a distant `writtenAt` doesn't get the row refused.
  const writtenAt = '2026-12-31T20:00:00.000Z'
  expect(directParticipationEvent(row('!join', { writtenAt }))?.occurredAt).toBe(writtenAt)
})

test.each<[string, Partial<DirectTikTokChatRow>]>([
  ['only a display name', { identity: 'display-name' }],
  ['a handle that TikTok has not', { authorHandle: 'not a handle' }],
  ['no key', { participationKey: 'abc' }],
  ['no words', { message: '  ' }],
  ['a viewer who joined', { message: '[QIV_VIEWER_JOIN]', eventKind: 'arrival' }],
  ['an old row', { receivedAt: new Date(Date.now() - 60_000).toISOString() }],
  ['a row from tomorrow', { receivedAt: new Date(Date.now() + 86_400_000).toISOString() }],
  ['no time', { receivedAt: 'invalid' }],
])('%s takes no part', async (_what, more) => {
  const { participation, states, sent } = open()
  expect(await participation.accept(row('!join', more))).toBe(false)
  expect([states, sent]).toEqual([['identity-unavailable'], []])
})

test('a row is submitted once, also when nobody knows what became of it', async () => {
  const { participation, states, sent, parts } = open(() => {
    throw new Error('The connection was lost.')
  })
  const line = row('!join')
  // The second call starts while the first is still sending; the key is remembered before the
  // send, so it ends without a state.
  const twice = [participation.accept(line), participation.accept(line)]
  expect(await Promise.all(twice)).toEqual([false, false])
  expect(await participation.accept({ ...line, catchUp: true })).toBe(false)
  expect([states, sent]).toEqual([['delivery-unconfirmed'], ['!join']])
  parts.owner = ''
  expect(await participation.accept(row('hello'))).toBe(false)
  expect(sent).toHaveLength(1)
})

test('the outcome of the newest command stays in sight', async () => {
  const answers: (() => void)[] = []
  const { participation, states } = open(
    (id) =>
      new Promise((done) =>
        answers.push(() => done({ gameResults: id.endsWith('0') ? [] : [{ id, status: 'drop-entered' }] })),
      ),
  )
  const first = participation.accept(row('!old'))
  const second = participation.accept(row('!new', { participationKey: 'a'.repeat(64) }))
  const ordinary = participation.accept(row('hello'))
  // Reversing settles the newest first. "!old" is no longer the latest command and "hello" falls
  // inside the command window, so neither reports.
  for (const answer of answers.reverse()) answer()
  await Promise.all([first, second, ordinary])
  expect(states).toEqual(['drop-entered'])
  // One millisecond past the 30,000 of the window, ordinary lines report again.
  vi.advanceTimersByTime(30_001)
  // The final 0 selects the empty result list, which means "no-game-command" only for a command.
  const later = participation.accept(row('hello again', { participationKey: `${'b'.repeat(63)}0` }))
  answers.at(-1)!()
  await later
  expect(states.at(-1)).toBe('submitted')
})
