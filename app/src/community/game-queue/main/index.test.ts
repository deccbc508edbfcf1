import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createFakeReaders, inTurn, line, page } from '../../../chat/chat-readers/main/fake-chat-readers.ts'
import { startRounds } from '../../rounds/main/index.ts'
import { gameQueueBridge } from '../bridge.ts'
import type { QueueOnStream } from '../game-queue.ts'
import { startGameQueue } from './index.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

test('a viewer joins from chat, and the answer to them is no line of chat that is read aloud', async () => {
  const fake = await createFakeReaders()
  const { core, account, readers, service } = fake
  const replies: unknown[] = []
  let endStream = async (_creatorId: string) => {}
  let onStream = async (): Promise<QueueOnStream> => Promise.reject()
  service['chat/respond'] = ((asked: { message: string }) => {
    replies.push(asked.message)
    return { sent: true }
  }) as never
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
    session: {
      atEnd(_, part) {
        endStream = part as never
      },
    },
  })
  const act = (action: object) => core.ask(gameQueueBridge.gameQueueAction, { creatorId: 'ada', ...action } as never)
  await act({ action: 'settings', settings: { replies: true } })
  await act({ action: 'open' })
  expect((await onStream()).mode).toBe('paused')
  const reply = 'Eve, you joined the game queue at #1.'
  const publishedAt = new Date().toISOString()
  service['chat/twitch/poll'] = inTurn(
    page([line('1', { authorName: '/Eve', message: '!join', publishedAt })]),
    page([line('2', { authorName: 'Ada', message: reply, publishedAt })]),
  ) as never
  await readers.startTavrinChat('twitch')
  await vi.advanceTimersByTimeAsync(15_000)
  expect(replies).toEqual([reply])
  expect((await onStream()).mode).toBe('open')
  expect((await core.ask(gameQueueBridge.gameQueue, 'ada')).state!.waiting).toMatchObject([{ userId: 'viewer' }])
  const lines = core.pushed.filter(({ channel }) => channel.includes('chat')).map(({ value }) => value)
  expect(lines).toMatchObject([
    { id: '1', automationCommand: true },
    { id: '2', automatic: true },
  ])

  await endStream('ada')
  expect(await onStream()).toMatchObject({ enabled: false, waiting: [] })
  await act({ action: 'open' })
  expect((await onStream()).waiting).toMatchObject([{ name: '/Eve' }])
})
