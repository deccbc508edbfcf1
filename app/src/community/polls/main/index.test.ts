/*
 * Runs the polls against fake chat readers and a fake service, with fake timers that let a
 * 15-second poll pass at once. `createPolls` records what goes to `chat/respond`, the platforms in
 * `posted` and the texts in `lines`; `open` tells of an opened report, and `onStream` reads what
 * pages would get. Tests swap the service's answers midway to show what a chat lost to another
 * computer does to the lines and the result.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { refuse } from '../../../base/account/main/fake-account.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { createFakeReaders, inTurn, line, page } from '../../../chat/chat-readers/main/fake-chat-readers.ts'
import type { StreamRecap } from '../../../evening/stream-reports/stream-recap.ts'
import { startRounds } from '../../rounds/main/index.ts'
import { pollsBridge } from '../bridge.ts'
import type { PollOnStream } from '../poll-on-stream.ts'
import { startPolls } from './index.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

async function createPolls() {
  const fake = await createFakeReaders()
  const { core, account, readers, service } = fake
  const posted: string[] = []
  const lines: string[] = []
  service['chat/respond'] = (({ platform, message }: { platform: string; message: string }) => {
    posted.push(platform)
    lines.push(message)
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
  // Youtube is not started, so a poll for it alone has no chat to hear votes from.
  for (const platform of ['twitch', 'kick'] as const) await readers.startTavrinChat(platform)
  const start = (platforms: string[]) => {
    const poll = { question: 'Which map?', options: ['Harbor', 'Desert'], platforms, duration: 15, allowChanges: true }
    return core.ask(pollsBridge.sharedPollAction, { creatorId: 'ada', action: 'start', ...poll } as never)
  }
  return { ...fake, posted, lines, open, start, onStream: () => onStream() }
}

test('only chats whose viewers may vote are called to vote, and the next evening begins without a result', async () => {
  const { core, posted, open, start, onStream } = await createPolls()
  await open('friday')
  const ask = async (platforms: string[]) => {
    const started = await start(platforms)
    // It runs already.
    expect(started?.chatStatus ?? '').not.toContain('Start Dazivo Dirududov')
    // Ten of the poll's 15 seconds: it is still open when `heard` is read, and the request below
    // closes it.
    await vi.advanceTimersByTimeAsync(10_000)
    const heard = onStream()?.heard
    await core.ask(pollsBridge.sharedPollAction, { creatorId: 'ada', action: 'close' })
    await vi.advanceTimersByTimeAsync(80_000)
    // Emptying the list lets the next poll count only its own lines.
    return [heard, ...posted.splice(0)]
  }
  // Kick gets the question and the result. Twitch is read as well, but its viewers may not vote in
  // this poll.
  expect(await ask(['kick'])).toEqual([true, 'kick', 'kick'])
  expect(await ask(['youtube'])).toEqual([false])

  const result = async () => (await core.ask(pollsBridge.sharedPoll, 'ada'))?.question
  // The report 'friday' was opened before, so its result stays; 'saturday' is another evening and
  // clears it.
  await open('friday')
  expect(await result()).toBe('Which map?')
  await open('saturday')
  expect(await result()).toBeUndefined()
})

test('a question that could not be asked before another computer took over gets no answer in chat', async () => {
  const { core, service, posted, start } = await createPolls()
  for (const platform of ['twitch', 'kick'] as const) service[`chat/${platform}/poll`] = refuse(503)
  await vi.advanceTimersByTimeAsync(40_000)
  await start(['twitch', 'kick'])
  await vi.advanceTimersByTimeAsync(1000)
  // Another reader now holds the chats, and no line had arrived there before. They don't count as
  // asked, so the result isn't posted either.
  for (const platform of ['twitch', 'kick'] as const) {
    service[`chat/${platform}/poll`] = refuse(409, 'The chat is active on another reader.')
  }
  await vi.advanceTimersByTimeAsync(120_000)
  expect((await core.ask(pollsBridge.sharedPoll, 'ada'))?.status).toBe('closed')
  expect(posted).toEqual([])
})

test.each([
  ['names no winner when another computer got some of the votes', ['twitch', 'kick'], 'unknown'],
  ['names the winner of those chats that this computer has read on', ['kick'], 'winner'],
])('%s, and tells the chats that were asked', async (_, platforms, kind) => {
  const { core, service, lines, posted, start } = await createPolls()
  await vi.advanceTimersByTimeAsync(1000)
  await start(platforms)
  // Kick delivers one vote while twitch goes to another reader. A poll on both may have missed
  // votes and names no winner; a poll on kick alone does.
  service['chat/kick/poll'] = inTurn(page([line('vote', { message: '!vote 1' })]))
  service['chat/twitch/poll'] = refuse(409, 'Twitch chat is active on another reader.')
  await vi.advanceTimersByTimeAsync(20_000)
  const poll = await core.ask(pollsBridge.sharedPoll, 'ada')
  expect(poll).toMatchObject({ status: 'closed', total: 1, result: { kind } })
  // Twice for each platform, once for the question and once for the result. Twitch gets the second
  // line although it was lost, because it had been asked.
  expect(posted.toSorted()).toEqual([...platforms, ...platforms].toSorted())
  expect(lines.at(-1)).toBe(poll!.result!.message)
})
