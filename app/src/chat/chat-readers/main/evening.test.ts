/*
 * Plays an evening of chat in fake time against the real readers and checks that each line written
 * is either shown once and in order, or accounted for as lost. LiveChat stands in for the service:
 * a poll first lets the chat write itself up to the present, then answers with a page or a fault.
 * Whatever the window is pushed goes into a Tally, and the balance at the end compares both sides.
 * Faults stop for the last five minutes, so that the readers can catch up before anything is
 * counted.
 */
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'
import {
  addLine,
  addRemoval,
  type ChatFeed,
  holdReader,
  newChatFeed,
  pageAfter,
  startReader,
} from '@qiv/control-center/chat-feed'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { accountBridge } from '../../../base/account/bridge.ts'
import { startAccount } from '../../../base/account/main/index.ts'
import { dice } from '../../../base/core/fake-dice.ts'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import { ApiRequestError } from '../../../base/core/main/index.ts'
import type { ChatRemoval, ObservedPlatform, ServicePath } from '../../../base/core/service-contract.ts'
import { wait } from '../../../base/core/wait.ts'
import { chatReadersBridge } from '../bridge.ts'
import type { TavrinChatMessage } from '../chat-message.ts'
import { startChatReaders } from './index.ts'

/** For the whole evening: QIV_EVENING_HOURS=8 npx vitest run --project node evening */
const HOURS = Number(process.env.QIV_EVENING_HOURS ?? 0.5)
const LINES_AN_HOUR = 12_500
const MINUTE = 60_000
const polled = ['twitch', 'kick', 'youtube', 'rumble'] as const
/**
 * Strikes all polled platforms at once: the last 30 seconds of every 20 minutes, so from 19:30 to
 * 20:00 after a start on the full hour.
 */
const wholeOutage = { every: 20 * MINUTE, length: 30_000 }

/** What one platform wrote and what the window saw of it. Only numbers are kept, however long the evening. */
class Tally {
  written = 0
  shown = 0
  last = 0
  /** Lines that nobody can bring any more: the service let go of them before they were read. */
  readonly gone = new Set<number>()
  faults = 0

  see(number: number): void {
    // Numbers must rise, so a line shown twice and one shown late both count as a fault. A skipped
    // number is no fault here; the balance at the end finds it.
    if (number <= this.last) this.faults += 1
    this.last = number
    this.shown += 1
    // A line can be let go by the service while a reader already holds it. If it is shown after
    // all, it must not count on both sides.
    this.gone.delete(number)
  }
}

const numberOf = (id: string) => Number(id.split(':')[1])

/** A platform's chat on the service, which writes itself as time passes and answers badly now and then. */
class LiveChat {
  readonly tally = new Tally()
  readonly #platform: ObservedPlatform
  readonly #roll: () => number
  #feed: ChatFeed = newChatFeed()
  /** Readers begin with the chat of the moment, so the first line waits for them. */
  #next = Date.now() + MINUTE
  #instance = 1
  /**
   * Lines and removals share this one count. It goes on through a restart, unlike the feed, which
   * begins empty.
   */
  #position = Date.now()
  #previous: object = {}

  constructor(platform: ObservedPlatform, roll: () => number) {
    this.#platform = platform
    this.#roll = roll
  }

  async poll({ readerId, pageToken }: { readerId: string; pageToken: string }, calm: boolean): Promise<object> {
    // Comes before any fault, so chat goes on during an outage. As nothing else writes, no line is
    // left unread merely because it was written after the last poll.
    this.#write()
    if (!calm) {
      if (Date.now() % wholeOutage.every > wholeOutage.every - wholeOutage.length) throw new ApiRequestError(503, {})
      if (this.#roll() < 0.03) return this.#fail(readerId, pageToken)
    }
    if (!holdReader(this.#feed, readerId, Date.now()))
      throw new ApiRequestError(409, { error: 'Chat is active on another reader.' })
    return this.#page(readerId, pageToken)
  }

  #page(readerId: string, pageToken: string): object {
    // A reader this feed doesn't know starts at the present position. That is also the case after
    // a restart, since the new feed knows nobody.
    if (!this.#feed.starts.has(readerId)) startReader(this.#feed, readerId, this.#position)
    const { messages, removals, token } = pageAfter(this.#feed, readerId, pageToken, this.#position)
    const { gapVersion } = this.#feed
    const page = {
      messages,
      moderationEvents: removals,
      nextPageToken: token,
      serverInstanceId: `${this.#instance}`,
      gapVersion,
    }
    this.#previous = page
    return page
  }

  async #fail(readerId: string, pageToken: string): Promise<object> {
    // Kept as functions so that only the chosen fault runs; some of them change the feed. A
    // refusal throws, which this async method turns into a rejected poll.
    const faults: (() => object | Promise<object>)[] = [
      () => refusal(500),
      () => refusal(502),
      () => refusal(401, 'QIV Tavrin is not paired.'),
      () => refusal(401, 'Twitch authorization was revoked. Reconnect Twitch.'),
      () => refusal(409, 'YouTube live chat has ended.'),
      () => refusal(429, 'Too many requests.', 20_000),
      () => Promise.reject(new TypeError('fetch failed')),
      // A hotel's sign-in page, an empty body, a damaged record.
      () => ({}),
      () => ({ messages: 'none' }),
      () => ({ ...this.#page(readerId, pageToken), moderationEvents: 5, nextPageToken: null }),
      () => this.#previous,
      () => ({ ...this.#page(readerId, pageToken), nextPageToken: pageToken }),
      () => wait(9000).then(() => this.#page(readerId, pageToken)),
      // Read on the service, lost on the way.
      () => {
        // The page is made and thrown away, so the reader has to get these lines by asking again
        // with its old token.
        this.#page(readerId, pageToken)
        return wait(15_000).then(() => Promise.reject(new DOMException('Too late.', 'TimeoutError')))
      },
      () => this.#restart(),
      () => {
        this.#feed.reader = { id: 'another computer', until: Date.now() + 25_000 }
        return refusal(409, 'Twitch chat is active on another reader.')
      },
    ]
    return faults[Math.floor(this.#roll() * faults.length)]!()
  }

  /** Whatever nobody had read by then is lost with the service's memory. */
  #restart(): never {
    for (const { entry } of this.#feed.lines) this.#letGo(entry.id)
    this.#feed = newChatFeed()
    this.#instance += 1
    return refusal(503)
  }

  #write(): void {
    // The mean gap on one platform: 3,600,000 ms × 5 / 12,500 = 1440 ms, with TikTok as the fifth.
    // Each step below is twice that times a roll, so chat comes in bursts and lulls around this
    // mean.
    const pause = (60 * MINUTE * (polled.length + 1)) / LINES_AN_HOUR
    for (; this.#next <= Date.now(); this.#next += 2 * pause * this.#roll()) {
      const number = ++this.tally.written
      const publishedAt = new Date(this.#next).toISOString()
      const id = `${this.#platform}:${number}`
      const oldest = this.#feed.lines[0]
      addLine(this.#feed, ++this.#position, {
        id,
        authorId: `${number % 500}`,
        authorName: `Viewer ${number % 500}`,
        roles: [],
        message: `Line ${number} of this evening`,
        publishedAt,
      })
      // A changed first line means that the feed dropped its oldest to make room. It counts as
      // gone unless it was shown.
      if (oldest && this.#feed.lines[0] !== oldest) this.#letGo(oldest.entry.id)
      if (number % 200 === 0) this.#remove(`${this.#platform}:${number - 1}`)
    }
  }

  #remove(messageId: string): void {
    // Looked up before the removal is added, which may take the line out of the feed. A line no
    // longer held was settled when it left.
    const held = this.#feed.lines.some(({ entry }) => entry.id === messageId)
    const removal: ChatRemoval = {
      id: `removal of ${messageId}`,
      platform: this.#platform,
      kind: 'message',
      messageId,
      occurredAt: new Date(this.#next).toISOString(),
    }
    addRemoval(this.#feed, ++this.#position, removal)
    if (held) this.#letGo(messageId)
  }

  #letGo(id: string): void {
    // Lines are shown in rising order, so a number up to the last one shown is no longer awaited.
    // Were it added here, a shown line would be counted twice.
    if (numberOf(id) > this.tally.last) this.tally.gone.add(numberOf(id))
  }
}

function refusal(status: number, error?: string, retryAfterMillis?: number): never {
  throw new ApiRequestError(status, { error, retryAfterMillis })
}

setFlagsFromString('--expose-gc')
/**
 * The flag only reaches contexts created after it is set, hence the new one. Without a collection
 * first, the heap figure would include garbage and the comparison would mean little.
 */
const collectGarbage: () => void = runInNewContext('gc')

/** Megabytes that are really in use. */
function memory(): number {
  collectGarbage()
  return process.memoryUsage().heapUsed / 1024 ** 2
}

beforeEach(() => void vi.useFakeTimers({ now: Date.UTC(2026, 0, 1, 19) }))
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

test(`holds through ${HOURS} hours of chat on five platforms and a service that fails in every way`, async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const roll = dice(20)
  const chats = new Map(polled.map((platform) => [platform, new LiveChat(platform, dice(platform.length * 7))]))
  const tiktok = new Tally()
  let calm = false

  const core = await createFakeCore({
    saved: { creatorId: 'ada', desktopReaderId: 'reader', tiktokSource: 'direct' },
    service(path: ServicePath, request) {
      const platform = polled.find((name) => path === `chat/${name}/poll`)
      if (platform) return chats.get(platform)!.poll(request as never, calm)
      if (path === 'chat/enable') return { profile: { chatReaderEnabled: true } }
      return path === '/api/bridge/pair' ? { creatorId: 'ada', deviceToken: `qivd_${roll()}` } : {}
    },
    onPush(channel, value) {
      const failing = !calm && roll() < 0.0005
      if (channel === chatReadersBridge.onChatMessage.channel) {
        const { id, platform } = value as TavrinChatMessage
        const tally = platform === 'tiktok' ? tiktok : chats.get(platform)!.tally
        // A failed push leaves no mark for a polled platform: its reader must deliver the line
        // again, or the balance fails. A direct TikTok line can't be read twice, so it is gone at
        // once.
        if (!failing) tally.see(numberOf(id))
        else if (platform === 'tiktok') tally.gone.add(numberOf(id))
      }
      if (failing) throw new Error('Object has been destroyed')
    },
  })
  const account = startAccount(core)
  const readers = startChatReaders(core, account)
  const link = readers.joinTikTok({
    switching: () => false,
    starting: () => false,
    start: async () => link.setRunning(true),
    async stop() {},
    async send() {},
  })
  for (const platform of [...polled, 'tiktok'] as const) await readers.startTavrinChat(platform)

  const end = Date.now() + HOURS * 60 * MINUTE
  const pause = (60 * MINUTE * (polled.length + 1)) / LINES_AN_HOUR
  let memoryAtFirst = 0
  for (let minute = 0; Date.now() < end; minute += 1) {
    // The baseline is taken once the buffers have had ten minutes to fill. A run of ten minutes or
    // less never gets here, and the memory check would then compare with zero.
    if (minute === 10) memoryAtFirst = memory()
    // At 1440 ms a line this makes 42 lines a minute, all delivered before the clock moves on.
    for (let read = 0; read < MINUTE; read += pause) {
      const id = `tiktok:${++tiktok.written}`
      link.deliver({ id, platform: 'tiktok', authorName: 'viewer', message: 'Hello', source: 'direct-tiktok' })
    }
    if (minute % 20 === 14) await core.ask(accountBridge.pairComputer, '12345678', 'Desk')
    const settings = core.settings.configPath()
    // The settings file is broken for the whole of minutes 9, 19, 29 and so on. Minute 19 also
    // holds the outage, so both troubles meet.
    if (minute % 10 === 9) core.files.broken.add(settings)
    await vi.advanceTimersByTimeAsync(MINUTE)
    core.files.broken.delete(settings)
  }
  calm = true
  await vi.advanceTimersByTimeAsync(5 * MINUTE)

  const states = core.status.status()
  expect(states.activePlatforms).toEqual(['twitch', 'kick', 'youtube', 'rumble', 'tiktok'])
  for (const [platform, { tally }] of chats) {
    expect(states.readerHealth[platform]?.state).toMatch(/^(?:waiting|receiving)$/)
    // Shows that the faults really reached each reader: half an hour needs more than 10 failed
    // polls.
    expect(states.readerHealth[platform]?.diagnostics?.failedPolls).toBeGreaterThan(HOURS * 20)
    // Twice or out of order, of those that came at all, and without a trace.
    expect([tally.faults, tally.written - tally.shown - tally.gone.size]).toEqual([0, 0])
    // Keeps the balance honest, since it would also hold if nearly everything were written off as
    // gone. Half an hour brings about 1250 lines a platform, of which some 25 may go.
    expect(tally.gone.size / tally.written).toBeLessThan(0.02)
  }
  expect([tiktok.faults, tiktok.written - tiktok.shown - tiktok.gone.size]).toEqual([0, 0])
  expect(memory() - memoryAtFirst).toBeLessThan(4)
  // One waiting timer for each polled platform, its next poll. More would mean that timeouts or
  // second polling loops pile up over the evening.
  expect(vi.getTimerCount()).toBe(polled.length)
  expect(readers.recentLines().length).toBeLessThanOrEqual(12)
  // Delivery progress is part of the saved record, so remembered ids must stay bounded however
  // many lines went by.
  expect(JSON.stringify(core.settings.saved).length).toBeLessThan(30_000)
}, 600_000)
