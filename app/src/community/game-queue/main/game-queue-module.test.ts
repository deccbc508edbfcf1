/*
 * Drives GameQueueModule with a real GameQueueStore on files in memory, while plain variables
 * stand for the rest of the app. Tests change `creatorId`, `enabled`, `now`, `keyword` and
 * `removed` in mid-run, and the host's callbacks read them at each call. What the module sends out
 * ends up in `said` and `published`. Calling `restart` builds a new store and module on the same
 * files, so only what was saved carries over.
 */
import { beforeEach, expect, test } from 'vitest'
import { MemoryFiles } from '../../../base/core/main/fake-core.ts'
import type { QueueView } from '../bridge.ts'
import { queuePlatforms } from '../game-queue.ts'
import type { QueueAction } from '../queue-actions.ts'
import type { QueueMessage } from '../queue-commands.ts'
import { GameQueueModule } from './game-queue-module.ts'
import { GameQueueStore } from './game-queue-store.ts'

let creatorId = 'ada'
let enabled = true
let now = 0
let keyword = ''
let removed = ''
/** Happens while the service is asked for the giveaway. */
let meanwhile: () => unknown
let files: MemoryFiles
let store: GameQueueStore
let queue: GameQueueModule
let said: string[]
let published: QueueView[]

/**
 * Store and chat lines share this clock, which stands at 20:00 UTC on 31 December 2026 plus `now`
 * milliseconds; months count from 0, so 11 is December.
 */
const time = () => new Date(Date.UTC(2026, 11, 31, 20) + now).toISOString()

/** The app as it starts on what the last run left. */
function restart(): void {
  // A new store holds nothing in memory, so its first request has to read the file.
  store = new GameQueueStore(files, '/data/game-queue', time)
  queue = new GameQueueModule({
    context: () => ({ creatorId, readers: new Set(queuePlatforms), tikTokReplies: false }),
    enabled: () => enabled,
    store: () => store,
    overlayUrl: () => 'http://127.0.0.1/browser/game-queue',
    publish: (view) => void published.push(view),
    async giveaway() {
      // The module waits here in the middle of an opening, which lets a test slip in a stop at
      // that very moment.
      await meanwhile()
      return { status: keyword ? 'collecting' : 'closed', keyword }
    },
    requireFree() {},
    isRemoved: ({ id }) => id === removed,
    nameOf: ({ name }) => name,
    sendReply: async (platform, message) => void said.push(`${platform}: ${message}`),
    now: () => now,
  })
}

beforeEach(() => {
  creatorId = 'ada'
  enabled = true
  now = 0
  keyword = ''
  removed = ''
  meanwhile = () => {}
  files = new MemoryFiles()
  said = []
  published = []
  // Comes last, because the store takes over the `files` that were set just above.
  restart()
})

let lines = 0
function chat(message: string, authorId: string, more: Partial<QueueMessage> = {}): Promise<void> {
  // Goes on counting across tests and restarts, so no line shares its id with an earlier one.
  lines += 1
  const id = `${lines}`
  const viewer = { authorId, authorName: authorId, postedName: authorId }
  return queue.chat({ id, platform: 'twitch', message, ...viewer, publishedAt: time(), ...more })
}
/**
 * Speaks for ada whoever is in force, so it is refused once `creatorId` is another.
 */
const act = async (action: QueueAction) => (await queue.action('ada', action)).state!
const viewers = (count: number) => Array.from({ length: count }, (_, index) => `viewer${index}`)

test('forty viewers who join at once keep their places over a restart, and nobody is called until it is opened', async () => {
  await act({ action: 'open' })
  // Eighty commands start without waiting for each other; the store's turns alone keep the joins
  // in order.
  await Promise.all(viewers(40).flatMap((name) => [chat('!join', name), chat('!position', name)]))
  await chat('!leave', 'viewer3')
  restart()
  expect(await queue.get('ada')).toMatchObject({ state: { enabled: false, mode: 'closed' } })
  // The file still says open, but this run hasn't opened it, and `next` needs that.
  await expect(act({ action: 'next' })).rejects.toThrow('Open the queue first.')
  await chat('!join', 'too early')
  now += 1000
  // The saved queue was left running, so the module first ends it and then opens it. The lineup
  // outlives both steps.
  const { waiting } = await act({ action: 'open' })
  expect(waiting.map(({ name }) => name)).toEqual(viewers(40).filter((name) => name !== 'viewer3'))
  expect((await act({ action: 'next' })).called[0]!.name).toBe('viewer0')
})

test('what can’t be saved hasn’t happened, and the window is told', async () => {
  await act({ action: 'open' })
  files.broken.add(store.fileOf('ada'))
  await chat('!join', 'eve')
  expect(published.at(-1)!.error).toContain('could not complete')
  // The join was worked out on a copy, and the store keeps a new state only after the write
  // succeeded.
  expect((await queue.get('ada')).state!.waiting).toEqual([])
  files.broken.clear()
  await chat('!join', 'eve')
  expect((await queue.publicView()).count).toBe(1)
})

test('a damaged file is kept, and read again once it is mended', async () => {
  const file = store.fileOf('ada')
  await act({ action: 'open' })
  await chat('!join', 'eve')
  const whole = files.texts.get(file)!
  // Cut off after 90 characters, the text is no longer whole JSON.
  files.texts.set(file, whole.slice(0, 90))
  restart()
  await expect(queue.get('ada')).rejects.toThrow('Your file has been kept')
  await expect(act({ action: 'new' })).rejects.toThrow('Your file has been kept')
  expect(files.texts.get(file)).toBe(whole.slice(0, 90))
  files.texts.set(file, whole)
  // The failed reads left nothing in memory, so this request goes to the file again.
  expect((await queue.get('ada')).state!.waiting).toHaveLength(1)
})

test('a change of creator ends the queue, and late work changes nothing', async () => {
  await act({ action: 'open' })
  const late = chat('!join', 'eve')
  const lateAction = act({ action: 'pause' })
  // Both calls have already passed their first check for ada. The guards that run later see bob
  // and stop them, the chat line silently and the action with an error.
  creatorId = 'bob'
  await late
  await expect(lateAction).rejects.toThrow('Your creator profile changed.')
  // This is the first call to notice bob, and it also ends ada's queue in the background.
  expect(await queue.publicView()).toMatchObject({ enabled: false, count: 0 })
  creatorId = 'ada'
  expect((await queue.get('ada')).state).toMatchObject({ enabled: false, waiting: [] })
})

test('viewers are answered, but never in a flood', async () => {
  await act({ action: 'settings', settings: { replies: true } })
  await act({ action: 'open' })
  await chat('!join', 'ann')
  now = 1500
  // 1500 ms after ann's answer is under the 2000 ms between two answers in one chat. Bob still
  // joins, as #2, and an answer that was held back doesn't start the wait anew.
  await chat('!join', 'bob')
  now = 2000
  // Exactly 2000 ms after ann's answer is enough, since only a shorter gap is refused.
  await chat('!join', 'eve')
  await chat('!join', 'eve', { platform: 'rumble' })
  // The host says that TikTok takes no lines, so eve joins there without an answer.
  await chat('!join', 'eve', { platform: 'tiktok' })
  now = 9000
  // The chat has been quiet for 7000 ms, but ann herself was answered 9000 ms ago, short of her
  // 10,000.
  await chat('!position', 'ann')
  expect(said).toEqual([
    'twitch: ann, you joined the game queue at #1.',
    'twitch: eve, you joined the game queue at #3.',
  ])
})

test('a giveaway keeps its word, and a queue that is switched off can only be ended', async () => {
  // Capitals make no difference: the keyword is turned into a command word before it is compared.
  keyword = '!JOIN'
  await expect(act({ action: 'open' })).rejects.toThrow('A giveaway uses this queue command.')
  keyword = ''
  await act({ action: 'open' })
  enabled = false
  expect((await queue.publicView()).enabled).toBe(false)
  await expect(act({ action: 'next' })).rejects.toThrow('Viewer Game Queue is disabled.')
  expect((await act({ action: 'end' })).enabled).toBe(false)
})

test('a queue that was closed, or whose stream ended, while it was being opened stays closed', async () => {
  for (const stop of [() => act({ action: 'close' }), () => queue.streamEnded('ada')]) {
    // Closing is itself refused, as nothing is open yet, but it has cancelled the pending opening
    // before that. Hence the swallowed error.
    meanwhile = () => stop().catch(() => {})
    await expect(act({ action: 'open' })).rejects.toThrow('It was stopped before it could start.')
  }
  expect((await queue.publicView()).enabled).toBe(false)
})

test('a banned viewer leaves the queue, also one that isn’t open since the app started', async () => {
  await act({ action: 'open' })
  for (const viewer of ['eve', 'bot', 'ada']) await chat('!join', viewer)
  removed = 'eve'
  await queue.dropRemoved()
  expect((await queue.publicView()).waiting).toMatchObject([{ name: 'bot' }, { name: 'ada' }])
  restart()
  removed = 'bot'
  // Opening first drops whoever was banned in the meantime, and `remove` works on a queue that
  // isn't open.
  await act({ action: 'open' })
  expect((await queue.publicView()).waiting).toMatchObject([{ name: 'ada' }])
})
