import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { createFakeReaders } from '../../../chat/chat-readers/main/fake-chat-readers.ts'
import type { StreamRecap } from '../../../evening/stream-reports/stream-recap.ts'
import { startRounds } from '../../rounds/main/index.ts'
import { pollsBridge } from '../bridge.ts'
import type { PollOnStream } from '../poll-on-stream.ts'
import { startPolls } from './index.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

test('only chats whose viewers may vote are called to vote, and the next evening begins without a result', async () => {
  const { core, account, readers, service } = await createFakeReaders()
  const posted: string[] = []
  service['chat/respond'] = (({ platform }: { platform: string }) => {
    posted.push(platform)
    return { sent: true }
  }) as never
  const opened = new Listeners<StreamRecap>()
  const open = (id: string) => opened.tell({ id } as StreamRecap)
  let onStream = (): PollOnStream | null => null
  startPolls(core, {
    account,
    modules: { changing: { add() {} } as never, isSwitchedOff: () => false },
    chat: readers,
    widgets: {
      provideLive(_, read) {
        onStream = read as never
      },
    },
    rounds: startRounds(core),
    session: { atEnd() {} },
    reports: { opened },
  })
  await open('friday')
  for (const platform of ['twitch', 'kick'] as const) await readers.startTavrinChat(platform)
  const ask = async (platforms: string[]) => {
    const poll = { question: 'Which map?', options: ['Harbor', 'Desert'], platforms, duration: 15, allowChanges: true }
    const started = await core.ask(pollsBridge.sharedPollAction, {
      creatorId: 'ada',
      action: 'start',
      ...poll,
    } as never)
    // It runs already.
    expect(started?.chatStatus ?? '').not.toContain('Start Dazivo Dirududov')
    await vi.advanceTimersByTimeAsync(10_000)
    const heard = onStream()?.heard
    await core.ask(pollsBridge.sharedPollAction, { creatorId: 'ada', action: 'close' })
    await vi.advanceTimersByTimeAsync(80_000)
    return [heard, ...posted.splice(0)]
  }
  expect(await ask(['kick'])).toEqual([true, 'kick', 'kick'])
  expect(await ask(['youtube'])).toEqual([false])

  const result = async () => (await core.ask(pollsBridge.sharedPoll, 'ada'))?.question
  await open('friday')
  expect(await result()).toBe('Which map?')
  await open('saturday')
  expect(await result()).toBeUndefined()
})
