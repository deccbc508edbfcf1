/*
 * Tests the crowd module against files kept in memory and a fake clock. The tests steer it from
 * outside: they reassign `context` to change the creator, stream or chats, send lines with `say`,
 * and read the result from the view or from the stored text. Calling `start` again over the same
 * files plays a restart of the app, since only what was written is carried over.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { MemoryFiles } from '../../../base/core/main/fake-core.ts'
import type { CrowdLine } from '../crowd-identity.ts'
import { CrowdFiles, tavrinMemoryPath } from './crowd-files.ts'
import type { HelpReply } from './help-delivery.ts'
import { type CrowdContext, ViewerTavrinsModule } from './viewer-tavrins-module.ts'

let context: CrowdContext
let stored: MemoryFiles
let files: CrowdFiles
let replies: HelpReply[]
let send: () => Promise<void>
let crowd: ViewerTavrinsModule

const start = () =>
  new ViewerTavrinsModule({
    // Reads the variable anew each time, so a test can switch creators by assigning `context`
    // without building a new crowd.
    context: () => context,
    files,
    sendReply(reply) {
      replies.push(reply)
      // `send` is looked up when a reply goes out, so a test may replace it after the crowd was
      // built.
      return send()
    },
    isBot: () => false,
    isRemoved: () => false,
    now: Date.now,
  })

beforeEach(() => {
  vi.useFakeTimers()
  context = { creator: 'ann', enabled: true, readers: ['twitch', 'tiktok'], tikTokSource: 'direct', streamId: 'one' }
  stored = new MemoryFiles()
  files = new CrowdFiles(stored, '/data')
  replies = []
  send = async () => {}
  crowd = start()
})
afterEach(() => void vi.useRealTimers())

let lines = 0
/**
 * Each line gets its own id, so no two are taken for the same message. `more` comes last and can
 * override the platform or add a source.
 */
function say(who: string, message = 'hello', more: Partial<CrowdLine> = {}): Promise<void> {
  lines += 1
  const publishedAt = new Date().toISOString()
  const line = { id: `${lines}`, platform: 'twitch', authorId: who, authorName: who, message, publishedAt } as const
  return crowd.chat({ ...line, ...more })
}
const names = () => crowd.view().players.map(({ name }) => name)
/**
 * Reads the stored text itself and not the crowd, so it shows what a restart would find. A file
 * that was never written counts as an empty list.
 */
const saved = (creator: string): { key: string; character: string }[] =>
  JSON.parse(stored.texts.get(tavrinMemoryPath('/data', creator)) ?? '{"viewers":[]}').viewers

test('a look is saved soon, survives the end of the app, and stays with its creator', async () => {
  await say('Eve', '!tavrin owl')
  // The two steps bracket the delay: nothing is stored after 4.9 seconds, and the look is there
  // after 5.1.
  await vi.advanceTimersByTimeAsync(4900)
  expect(saved('ann')).toEqual([])
  await vi.advanceTimersByTimeAsync(200)
  expect(saved('ann')).toMatchObject([{ key: 'twitch:Eve', character: 'owl' }])

  await say('Bob')
  context = { ...context, creator: 'bob' }
  // The view is empty as soon as the creator differs, before any line or sync arrives.
  expect(names()).toEqual([])
  await expect(crowd.get('ann')).rejects.toThrow('Your creator profile changed.')
  // Back before anything was written: the list that was left is the one that is read.
  context = { ...context, creator: 'ann' }
  await say('Eve')
  expect(crowd.view().players).toMatchObject([{ character: 'owl' }])
  // No time was advanced since Bob wrote, so his entry got here through the change of creator and
  // not through the delayed save.
  expect(saved('ann').map(({ key }) => key)).toEqual(['twitch:Eve', 'twitch:Bob'])
  expect(saved('bob')).toEqual([])
  // Plays the quit: the memory is handed over and written at once, then a new crowd reads it back.
  const left = crowd.memoryForQuit()!
  files.saveMemoryNow(left.creator, left.viewers)
  crowd = start()
  await say('Eve')
  expect(crowd.view().players).toMatchObject([{ character: 'owl' }])
})

test('a file that can’t be read now is neither replaced nor taken for an empty one', async () => {
  const read = vi.spyOn(stored, 'read')
  // Without `damaged`, `loadMemory` throws instead of going on with an empty list. Settings are
  // reported absent, so they fall back to the usual ones and only the looks fail.
  read.mockImplementation(async (path) =>
    path === tavrinMemoryPath('/data', 'ann')
      ? { state: 'unreadable', value: undefined }
      : { state: 'absent', value: 0 },
  )
  await say('Eve', '!tavrin owl')
  await expect(crowd.get('ann')).rejects.toThrow('could not be read now')
  expect(crowd.memoryForQuit()).toBeUndefined()
  // Longer than the five seconds after which a look is saved, so a planned write would have
  // happened by now.
  await vi.advanceTimersByTimeAsync(6000)
  expect(stored.writes).toBe(0)
  // With reading restored, the next line makes the crowd load again; the earlier failure isn't
  // final.
  read.mockRestore()
  await say('Eve')
  expect(names()).toEqual(['Eve'])
})

test('settings change only from what the creator has seen', async () => {
  const { revision } = await crowd.get('ann')
  // Holds on to the first revision. The first change is accepted and brings a new one, so using
  // this object again stands for a window that is out of date.
  const change = { creatorId: 'ann', action: 'settings', revision } as const
  const next = await crowd.action({ ...change, settings: { maximum: 3 } })
  expect(next.settings.maximum).toBe(3)
  await expect(crowd.action({ ...change, settings: { maximum: 4 } })).rejects.toThrow('Settings changed elsewhere.')
  await expect(crowd.action({ creatorId: 'ann', action: 'remove', slot: 2.5 })).rejects.toThrow('valid tavrin action')
  crowd = start()
  expect(await crowd.get('ann')).toMatchObject({ settings: { maximum: 3 }, revision: next.revision })
  // Broken JSON in the settings must end in an error and leave the text as it is, so the creator
  // can still rescue it.
  stored.texts.set('/data/viewer-tavrins-ann.json', '{"settings"')
  crowd = start()
  await expect(crowd.get('ann')).rejects.toThrow('Saved tavrin settings could not be read.')
  expect(stored.texts.get('/data/viewer-tavrins-ann.json')).toBe('{"settings"')
})

test('looks travel to another computer, where newer ones stay', async () => {
  await say('Eve', '!tavrin owl')
  await say('Bob')
  // The round trip through JSON gives the import what it would get from a real file.
  const download = JSON.parse(JSON.stringify(await crowd.exportViewers('ann')))
  expect(names()).toEqual(['Eve', 'Bob'])
  // Both viewers are known already, so none is added and the total stays at two.
  expect(await crowd.importViewers('ann', download)).toEqual({ added: 0, total: 2 })

  stored = new MemoryFiles()
  files = new CrowdFiles(stored, '/data')
  crowd = start()
  // Makes Eve's cat younger than the owl in the download. The import then adds only Bob and keeps
  // the cat.
  await vi.advanceTimersByTimeAsync(1000)
  await say('Eve', '!tavrin cat')
  expect(await crowd.importViewers('ann', download)).toEqual({ added: 1, total: 2 })
  expect(saved('ann').map(({ character }) => character)).toContain('cat')
  await expect(crowd.importViewers('ann', { ...download, version: '1' })).rejects.toThrow(
    'not a Viewer Tavrins download',
  )
})

test('a chat that isn’t read or was replaced brings nobody', async () => {
  const onPage = { platform: 'tiktok', source: 'direct-tiktok' } as const
  // Kick isn't among the chats being read. Tim's line lacks the source that direct TikTok reading
  // calls for, while Tom's has it.
  await say('Kay', 'hi', { platform: 'kick' })
  await say('Tim', 'hi', { platform: 'tiktok' })
  await say('Tom', 'hi', onPage)
  await say('Eve')
  expect(names()).toEqual(['Tom', 'Eve'])
  // Tom came through the source that was just replaced, so he leaves the view at once. Eve, from
  // Twitch, isn't affected.
  context = { ...context, tikTokSource: 'tikfinity' }
  expect(names()).toEqual(['Eve'])
  context = { ...context, streamId: '' }
  expect(names()).toEqual(['Eve'])
})

test('an answer that is on its way holds up nobody, and is sent once', async () => {
  // Keeps the answer pending until the test decides, so the state in between can be looked at.
  const answer = Promise.withResolvers<void>()
  send = () => answer.promise
  await say('Eve', '!tavrin help')
  await say('Bob')
  // Asking for help doesn't put Eve on stage, and Bob's line is handled although her answer is
  // still open.
  expect(names()).toEqual(['Bob'])
  expect((await crowd.get('ann')).helpDelivery).toBe('Sending tavrin help to Twitch chat…')
  answer.reject(new Error('secret'))
  // Advancing by nothing lets the rejected promise run its handlers before the sentence is read.
  await vi.advanceTimersByTimeAsync(0)
  const { helpDelivery } = await crowd.get('ann')
  expect(helpDelivery).toContain('could not be confirmed')
  // The reason for a failure stays out of the sentence that the creator sees.
  expect(helpDelivery).not.toContain('secret')
  expect(replies).toHaveLength(1)
  context = { ...context, streamId: 'two' }
  // A new stream drops the sentence, which spoke of the previous one.
  expect((await crowd.get('ann')).helpDelivery).toBeUndefined()
})
