/*
 * Runs the queue as the app wires it up, from chat lines that are polled or delivered to the
 * answers and the stream's view. `openQueue` starts it on fake readers and catches the callbacks
 * it registers for the session and the overlay, so that a test can call them itself. Fake timers
 * drive the polling, the rest after a TikTok refusal and the time between two streams.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createFakeReaders, inTurn, line, page } from '../../../chat/chat-readers/main/fake-chat-readers.ts'
import { streamWords } from '../../../chat/chat-rules/stream-words.ts'
import { startRounds } from '../../rounds/main/index.ts'
import { gameQueueBridge } from '../bridge.ts'
import type { QueueOnStream } from '../game-queue.ts'
import { startGameQueue } from './index.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/** The open queue of a creator who lets it answer in chat. */
async function openQueue() {
  const fake = await createFakeReaders()
  const { core, account, readers } = fake
  let endStream = async (_creatorId: string) => {}
  let startStream = async (_creatorId: string) => {}
  // Rejects until `startGameQueue` has registered the real one, so a missing registration fails
  // the test.
  let onStream = async (): Promise<QueueOnStream> => Promise.reject()
  startGameQueue(core, {
    account,
    modules: { isSwitchedOff: () => false },
    chat: readers,
    widgets: {
      provideLive(_, read) {
        onStream = read as never
      },
    },
    giveaways: { provideQueue() {}, entryWord: async () => '' },
    rounds: startRounds(core),
    words: streamWords(account.profile),
    session: {
      atStart(_, part) {
        startStream = part as never
      },
      atEnd(_, part) {
        endStream = part as never
      },
    },
  })
  const act = (action: object) => core.ask(gameQueueBridge.gameQueueAction, { creatorId: 'ada', ...action } as never)
  await act({ action: 'settings', settings: { replies: true } })
  await act({ action: 'open' })
  return {
    ...fake,
    act,
    startStream: () => startStream('ada'),
    endStream: () => endStream('ada'),
    onStream: () => onStream(),
  }
}

test('a viewer joins from chat, and the answer to them is no line of chat that is read aloud', async () => {
  const { core, readers, service, act, endStream, onStream } = await openQueue()
  const replies: unknown[] = []
  service['chat/respond'] = ((asked: { message: string }) => {
    replies.push(asked.message)
    return { sent: true }
  }) as never
  // The queue is open, but no chat is being read yet, so the stream must not invite anyone to
  // join.
  expect((await onStream()).mode).toBe('paused')
  // The viewer is called "/Eve". The answer begins with the name, and a leading slash could make a
  // chat take the line for a command, so the posted name goes without it.
  const reply = 'Eve, you joined the game queue at #1.'
  const publishedAt = new Date().toISOString()
  // The first page has a bot and a viewer who both ask to join. The second brings the answer back
  // from the creator's own account, next to a stranger who posts the same words.
  service['chat/twitch/poll'] = inTurn(
    page([
      line('0', { authorId: 'bot', authorName: 'Nightbot', message: '!join', publishedAt }),
      line('1', { authorName: '/Eve', message: '!join', publishedAt }),
    ]),
    page([
      line('2', { authorName: 'Ada', message: reply, publishedAt, roles: ['broadcaster'] }),
      line('3', { authorName: 'Copycat', message: reply, publishedAt }),
    ]),
  ) as never
  await readers.startTavrinChat('twitch')
  await vi.advanceTimersByTimeAsync(15_000)
  expect(replies).toEqual([reply])
  expect((await onStream()).mode).toBe('open')
  // Only one player waits, so the bot's command was passed over.
  expect((await core.ask(gameQueueBridge.gameQueue, 'ada')).state!.waiting).toMatchObject([{ userId: 'viewer' }])
  const lines = core.pushed.filter(({ channel }) => channel.includes('chat')).map(({ value }) => value)
  // The creator's line is marked automatic, while the copied text from another author isn't: the
  // words alone don't decide.
  expect(lines).toMatchObject([
    { id: '0', automationCommand: undefined },
    { id: '1', automationCommand: true },
    { id: '2', automatic: true },
    { id: '3', automatic: undefined },
  ])

  await endStream()
  // An ended queue shows nobody, but the lineup is kept, as the next opening proves.
  expect(await onStream()).toMatchObject({ enabled: false, waiting: [] })
  await act({ action: 'open' })
  expect((await onStream()).waiting).toMatchObject([{ name: '/Eve' }])
})

// Nine minutes still count as a brief stop and eleven don't. In the third row only the pause
// matters, as one minute would be short enough.
test.each([
  ['is open again after a brief stop', 'open', 9, true],
  ['waits for its creator after a longer one', 'open', 11, false],
  ['stays closed when its creator had paused it', 'pause', 1, false],
])('a queue that the end of the stream closed %s', async (_, action, minutes, enabled) => {
  const { act, startStream, endStream, onStream } = await openQueue()
  await act({ action })
  // The first end has already made the queue inactive, so this one returns early and leaves the
  // note that it was open in place.
  await endStream()
  // An end that failed comes a second time.
  await endStream()
  expect((await onStream()).enabled).toBe(false)
  // A change of settings keeps that note too; opening or ending by the creator would clear it.
  await act({ action: 'settings', settings: { partySize: 2 } })
  await vi.advanceTimersByTimeAsync(minutes * 60_000)
  await startStream()
  expect((await onStream()).enabled).toBe(enabled)
})

test('viewers on TikTok are answered again once its page takes lines', async () => {
  const { core, readers } = await openQueue()
  const send = vi
    .fn(async (_line: string) => undefined)
    .mockRejectedValueOnce(new Error('The TikTok page did not answer.'))
  const link = readers.joinTikTok({
    switching: () => false,
    starting: () => false,
    async start() {},
    async stop() {},
    send,
  })
  link.setRunning(true)
  const asks = async (name: string) => {
    const asked = {
      platform: 'tiktok',
      source: 'direct-tiktok',
      message: '!join',
      publishedAt: new Date().toISOString(),
    }
    link.deliver({ ...asked, id: name, authorName: name, authorHandle: name } as never)
    // Ten seconds also clear the two-second gap between answers in one chat, so that limit can't
    // explain a missing answer.
    await vi.advanceTimersByTimeAsync(10_000)
  }
  await asks('eve')
  await asks('bo')
  // Eve's answer failed, and from then on TikTok counts as taking no lines, so bo's isn't even
  // tried.
  expect(send).toHaveBeenCalledOnce()
  // The creator is told of the refusal once, not for each viewer.
  expect(core.valuesOf(gameQueueBridge.onGameQueue).filter(({ error }) => error)).toHaveLength(1)
  // With the twenty seconds from before, ada asks about 320 seconds after the refusal, past the
  // rest of 300.
  await vi.advanceTimersByTimeAsync(300_000)
  await asks('ada')
  await asks('kim')
  // Each answer starts with the viewer's name and a comma. Bo's is missing, as an answer that was
  // skipped isn't sent later.
  expect(send.mock.calls.map(([line]) => line.split(',')[0])).toEqual(['eve', 'ada', 'kim'])
})
