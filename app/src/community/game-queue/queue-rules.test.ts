/*
 * Plays the queue through as viewers and the creator would, without a window or a chat. Viewers'
 * lines change the state they are given, while the creator's actions return a new one, so the
 * tests keep the result of each action. The last two tests cover what is read back from a saved
 * file and what the stream gets to hear.
 */
import { expect, test } from 'vitest'
import {
  type GameQueueState,
  newGameQueue,
  publicGameQueue,
  queuePlatforms,
  queueSettings,
  restoredGameQueue,
} from './game-queue.ts'
import { type QueueAction, queueAction } from './queue-actions.ts'
import { type QueueMessage, queueCommand } from './queue-commands.ts'

const opened = '2026-12-31T20:00:00.000Z'
/**
 * Gives each line an ID of its own. With the same ID, a second line would be skipped as already
 * seen.
 */
let lines = 0

/**
 * One name serves as account, author and posted name unless a test says otherwise. What the test
 * passes comes last and wins.
 */
function line(message: string, more: Partial<QueueMessage> = {}): QueueMessage {
  lines += 1
  const name = more.authorName ?? 'ann'
  const viewer = { authorId: name, authorName: name, postedName: name }
  return { id: `${lines}`, platform: 'twitch', ...viewer, message, publishedAt: opened, ...more }
}
const act = (state: GameQueueState, action: QueueAction) => queueAction(state, action, 'next session', opened)

/**
 * Each name also becomes the player's key, so that tests can say "call c". Everybody joins at the
 * very moment of opening, which is just in time.
 */
function openQueue(settings = {}, ...names: string[]): GameQueueState {
  const state = act(newGameQueue('one', opened, queueSettings(settings)), { action: 'open' })
  for (const authorName of names) queueCommand(state, line('!join', { authorName }), authorName)
  return state
}
const namesOf = (players: readonly { name: string }[]) => players.map(({ name }) => name).join(' ')

test('a viewer joins once on each platform, and a repeated line changes nothing', () => {
  const state = openQueue({ partySize: 2 })
  const joins = queuePlatforms.map((platform) => line(' !JOIN ', { platform }))
  // The first round joins the same name once on each of five platforms. The second repeats the
  // very same lines, whose IDs are already known. The spaces and capitals in the command don't
  // matter.
  for (const [index, join] of [...joins, ...joins].entries()) queueCommand(state, join, `${index}`)
  expect(state.waiting).toHaveLength(5)
  queueCommand(state, line('!leave', { platform: 'rumble' }), '')
  expect(state.waiting.map(({ platform }) => platform)).not.toContain('rumble')
  expect(act(state, { action: 'next' }).called).toHaveLength(2)
})

// What is asked, the command, how the line differs from eve's usual one, and how the answer reads
// in part. Without an answer, the line must leave the queue unchanged.
test.each<[string, string, Partial<QueueMessage>, string | undefined]>([
  ['their place', '!position', { authorName: 'bob' }, 'bob, you are #2 in the waiting list.'],
  ['a second place', '!join', { authorName: 'ann' }, 'ann, you are already #1 in the waiting list.'],
  ['a place in a full queue', '!join', {}, 'The game queue is full. Please try again when a space opens.'],
  ['to leave', '!leave', { authorName: 'bob' }, 'bob, you have left the game queue.'],
  ['without a name that may be posted', '!position', { postedName: '' }, 'A viewer, you are not in the queue'],
  ['before it was opened', '!join', { publishedAt: '2026-12-31T19:59:59.999Z' }, undefined],
  ['more than the command', '!join please', {}, undefined],
  ['without an account', '!join', { authorId: '' }, 'Your platform user ID was unavailable.'],
  [
    'by a name on TikTok',
    '!leave',
    { platform: 'tiktok', authorId: '', source: 'direct-tiktok', authorHandle: 'Eve.X' },
    'eve, you are not in the game queue.',
  ],
])('a viewer asks for %s', (_, message, more, reply) => {
  // Ann and bob fill both places, so eve meets a full queue.
  const state = openQueue({ maximum: 2 }, 'ann', 'bob')
  const answer = queueCommand(
    state,
    line(message, { authorName: 'eve', authorId: more.authorName ?? 'eve', ...more }),
    'x',
  )
  if (reply) expect(answer.reply).toContain(reply)
  else expect(answer).toMatchObject({ changed: false })
})

test('a player from TikTok stands in the queue as everybody there knows them', () => {
  const state = openQueue()
  const onPage = { platform: 'tiktok', authorId: '', source: 'direct-tiktok', authorHandle: 'user8374652' } as const
  // No account is known here, only the handle. The queue shows the display name and tells the
  // player apart by the handle.
  const joins = line('!join', { ...onPage, authorName: 'user8374652', authorDisplayName: 'Petra', postedName: 'Petra' })
  expect(queueCommand(state, joins, 'x').reply).toBe('Petra, you joined the game queue at #1.')
  expect(state.waiting).toMatchObject([{ name: 'Petra', userId: 'handle:user8374652' }])
})

test('the creator calls, reorders and removes; a refusal changes nothing', () => {
  const state = openQueue({ partySize: 2 }, 'a', 'b', 'c', 'd')
  // Moving a down gives "b a c d". Then b is first already and can't go further up, just as d
  // below can't go further down.
  const moved = act(act(state, { action: 'down', key: 'a' }), { action: 'up', key: 'b' })
  expect(namesOf(moved.waiting)).toBe('b a c d')
  expect(namesOf(act(moved, { action: 'down', key: 'd' }).waiting)).toBe('b a c d')
  const called = act(moved, { action: 'call', key: 'c' })
  expect([namesOf(called.called), namesOf(called.waiting)]).toEqual(['c', 'b a d'])
  const before = JSON.stringify(called)
  // All are tried on the same queue, where c is called and b, a and d wait. A maximum of 2 is
  // therefore too small for the three.
  const refused: [QueueAction, string][] = [
    [{ action: 'next' }, 'Finish or remove the called players before calling another party.'],
    [{ action: 'up', key: 'c' }, 'Only waiting players can be reordered.'],
    [{ action: 'remove', key: 'z' }, 'That player is no longer in the queue.'],
    [{ action: 'settings', settings: { maximum: 2 } }, 'The waiting-list limit cannot be smaller'],
    [{ action: 'settings', settings: { join: '!leave' } }, 'Join, leave and position need different commands.'],
    [{ action: 'settings', settings: { join: 'join us' } }, 'Use a command such as !join'],
    [{ action: 'constructor' } as unknown as QueueAction, 'Unknown game queue action.'],
  ]
  for (const [action, sentence] of refused) expect(() => act(called, action)).toThrow(sentence)
  // Compared as text, since a half-done change to a nested list would show here too.
  expect(JSON.stringify(called)).toBe(before)
})

test('a closed queue ends once the last have played', () => {
  // Closing stops new entries, but the two who wait can still be called. The queue stays enabled
  // while they play and ends only when their party is complete.
  let state = act(openQueue({ partySize: 2 }, 'a', 'b'), { action: 'close' })
  expect(queueCommand(state, line('!join', { authorName: 'late' }), 'x').reply).toContain('entries are closed')
  state = act(state, { action: 'next' })
  expect(state.enabled).toBe(true)
  expect(act(state, { action: 'complete' }).enabled).toBe(false)
})

test('a saved queue comes back stopped, or not at all', () => {
  const saved = openQueue({}, 'a', 'b')
  expect(restoredGameQueue(saved)).toMatchObject({ enabled: false, mode: 'closed', waiting: saved.waiting })
  // The same account under another key: duplicates are found by who the player is, not by the key.
  const twice = { ...saved, called: [{ ...saved.waiting[0], key: 'other' }] }
  expect(() => restoredGameQueue(twice)).toThrow('duplicate players')
  // Whatever isn't a readable queue is refused outright instead of being replaced by an empty one.
  for (const broken of [null, [], { ...saved, version: 2 }, { ...saved, waiting: {} }]) {
    expect(() => restoredGameQueue(broken)).toThrow('Your saved file has been kept.')
  }
})

test('the stream hears names, and nobody’s account', () => {
  const view = publicGameQueue(openQueue({}, ...Array.from('abcdefg')))
  // The count still tells of all seven, though only five are named.
  expect([view.count, view.waiting.length]).toEqual([7, 5])
  expect(JSON.stringify(view)).not.toMatch(/key|userId|session/)
})
