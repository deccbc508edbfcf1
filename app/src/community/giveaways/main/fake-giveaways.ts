/*
 * Starts the real giveaways on a fake account and answers their service calls in the same process
 * from the control center's round rules. Service calls change one shared round, which the helpers
 * for entering, banning and claiming change too. Chat lines, submitted rows, alerts and stream
 * starts reach the giveaways through listeners that they register while starting. What they post
 * is collected in a list, and overlay routes are called directly. Passing an earlier instance
 * carries over its saved files, its round and its removed viewers, so a restart can be played
 * through.
 */
import * as round from '@qiv/control-center/stream/giveaway-round'
import { accountBridge } from '../../../base/account/bridge.ts'
import { createFakeAccount, type FakeAccount, refuse, type Service } from '../../../base/account/main/fake-account.ts'
import { coreBridge } from '../../../base/core/bridge.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { OverlayRequest } from '../../../base/core/main/index.ts'
import type { UnknownRecord } from '../../../base/core/normalize.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { GiveawayStartRequest, ServiceRequest } from '../../../base/core/service-contract.ts'
import type { TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import type { ChatListener } from '../../../chat/chat-readers/main/chat-listeners.ts'
import { StreamChatAnnouncements } from '../../../chat/chat-readers/main/stream-chat-announcements.ts'
import { ChatCommands } from '../../../chat/chat-rules/chat-commands.ts'
import { RemovedViewers } from '../../../chat/chat-rules/removed-viewers.ts'
import { streamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { SubmittedRow } from '../../../chat/tiktok/tiktok-live.ts'
import { startStreamRecap } from '../../../evening/stream-reports/recap-session.ts'
import type { StreamRecap } from '../../../evening/stream-reports/stream-recap.ts'
import { startRounds } from '../../rounds/main/index.ts'
import { type GiveawayStart, giveawaysBridge } from '../bridge.ts'
import type { GiveawayDisplay } from '../giveaway-display-state.ts'
import type { WheelEventPage } from '../wheel-event.ts'
import { type Giveaways, startGiveaways } from './index.ts'

/** The control center's own giveaway, by its own rules. It outlives the app. */
export interface FakeRound {
  now: round.Round | undefined
  /**
   * Handed over with each draw rather than at the start, so a change between two draws counts from
   * the next one.
   */
  claimNeeded: boolean
  /**
   * Read when a giveaway starts, like the settings below. Changing it while a round is open has no
   * effect until the next start.
   */
  autoReroll: boolean
  maximumWins: number
  entryMode: 'chat' | 'manual'
  spinDurationSeconds: number
}

/**
 * The keys include the query, because the address is split into path and query only when it is
 * asked for.
 */
interface OverlayAnswers {
  '/wheel-events?after=0': WheelEventPage
  '/giveaway-display-state': GiveawayDisplay
  '/claim-state': UnknownRecord
}

export interface FakeGiveaways extends FakeAccount {
  giveaways: Giveaways
  round: FakeRound
  /** The creator has the feature switched on. */
  enabled: boolean
  readonly commands: ChatCommands
  /** The chats that are being read. */
  chats: readonly PlatformId[]
  /** How a platform answers a line. */
  chatAnswer: { sent: boolean; handedOff: boolean }
  /** What was posted into the live chat. */
  posted: string[]
  readonly removed: RemovedViewers
  /** A moderator of the chat bans somebody, and the service hears of it, too. */
  ban(name: string): void
  chatStatus(): string
  open(more?: GiveawayStart): Promise<string>
  enter(...names: string[]): void
  spin(): Promise<{ winner: string; entrantCount: number }>
  /** Whether the line is taken for an entry, which nobody reads aloud. */
  isEntry(message: string): boolean
  /** The winner writes in chat. The service marks the line when it claims. `read`: this computer reads that chat. */
  winnerWrites(read?: boolean): void
  /** A line of a chat that this computer reads. */
  write(line: Partial<TavrinChatMessage>): void
  submit(row: SubmittedRow): void
  hear(answer: UnknownRecord): void
  show<Address extends keyof OverlayAnswers>(address: Address): Promise<OverlayAnswers[Address]>
  post(draw: object): Promise<UnknownRecord>
  become(creatorId: string): Promise<void>
  startStream(): void
  endStream(): void
}

/**
 * Giveaways of "ann", whose time is the test's. `before`: an app that has ended, whose files and service go on;
 * `streamGoesOn`: its stream, too.
 */
export async function createFakeGiveaways(before?: FakeGiveaways, streamGoesOn = true): Promise<FakeGiveaways> {
  const fake = await createFakeAccount({ creatorId: 'ann' })
  const { core, account, service } = fake
  // The saved texts must be in place before the giveaways start below, or they would find nothing
  // to go on with.
  for (const [path, body] of before?.core.files.texts ?? []) core.files.texts.set(path, body)
  // The same object as before, not a copy: what either app does to the round shows in both. The
  // defaults count only without an earlier app.
  const held: FakeRound = before?.round ?? {
    now: undefined,
    claimNeeded: true,
    autoReroll: false,
    maximumWins: 3,
    entryMode: 'chat',
    spinDurationSeconds: 6,
  }
  const removed = new RemovedViewers()
  removed.replace(before?.removed.list ?? [])
  const posted: string[] = []
  const submitted = new Listeners<SubmittedRow>()
  const heard = new Listeners<{ creatorId: string; answer: UnknownRecord }>()
  const listeners: ChatListener[] = []

  Object.assign(service, {
    'giveaways/start'(asked: GiveawayStartRequest) {
      // Takes out what is no setting of a giveaway. Later spreads win: claimSeconds is 30 unless
      // the request names another, and a request for one win beats the 3 held here.
      const { now, claimNeeded: _, ...setup } = held
      held.now = round.openRound(now, { claimSeconds: 30, ...setup, ...asked })
      return { giveaway: { ...held.now.giveaway } }
    },
    'giveaways/state': () => round.roundState(held.now, true),
    'giveaways/draw'() {
      try {
        // Numbers the draw by those before it: after two draws this passes 3, and without a round
        // it passes 1.
        return round.drawWinner(held.now, (held.now?.draws.length ?? 0) + 1, held.claimNeeded)
      } catch (error) {
        // What the rules throw becomes a refusal with status 409, as the service would answer. The
        // function that refuse returns is called at once.
        return refuse(409, (error as Error).message)()
      }
    },
    'giveaways/reveal': ({ giveawayId, drawId, revealSeconds }: ServiceRequest<'giveaways/reveal'>) =>
      round.holdBack(held.now, giveawayId, drawId, revealSeconds),
    'giveaways/won': ({ giveawayId, drawId }: ServiceRequest<'giveaways/won'>) =>
      round.settleAsWon(held.now, giveawayId, drawId),
    'giveaways/resume': () => round.resume(held.now),
  } as Service)

  const announcements = new StreamChatAnnouncements({
    creator: () => core.account.creatorId,
    // Read at each call, so a test can change the chats midway. The object is only built further
    // down, so calling this before then would throw.
    activePlatforms: () => all.chats,
    speakerIn: async () => 'this one',
    waitsForStream: () => false,
    async send({ message }) {
      // Recorded before the answer is given, so a line is listed even when chatAnswer says it was
      // not sent.
      posted.push(message)
      return { ...all.chatAnswer, messageId: '' }
    },
  })
  // Calls the route's handler without a network. For "/wheel-events?after=0" it looks up
  // "/wheel-events" and passes after=0 as the query; the host only makes the address parseable.
  // The body is cloned, so a handler cannot change the caller's object.
  async function ask(method: string, address: string, body?: object): Promise<never> {
    const { pathname, searchParams: query } = new URL(address, 'http://127.0.0.1')
    const found = core.server.find(method, pathname)
    if (!found || 'allow' in found) throw new Error(`There is no route "${pathname}".`)
    const request = { query, record: async () => structuredClone(body) } as unknown as OverlayRequest
    return JSON.parse(String((await found.route.handler(request)).body)) as never
  }

  const commands = new ChatCommands()
  // Do nothing until the giveaways register with the session below. One function is kept for each,
  // so a second registration would replace the first.
  let startStream = () => {}
  let endStream = () => {}
  let open: StreamRecap | undefined
  const all: FakeGiveaways = {
    ...fake,
    commands,
    round: held,
    enabled: true,
    chats: ['twitch'],
    chatAnswer: { sent: true, handedOff: false },
    posted,
    removed,
    giveaways: startGiveaways(core, {
      account,
      rounds: startRounds(core),
      words: streamWords(account.profile, removed),
      modules: { moduleEnabledLocal: () => all.enabled, isSwitchedOff: () => !all.enabled },
      chat: {
        announcements,
        commands,
        listen: (_, listener) => void listeners.push(listener),
      },
      live: { submitted },
      alerts: { heard },
      session: {
        atStart(_, part) {
          // The creator is looked up when the stream starts, so after a change of creator the new
          // one is passed.
          startStream = () => void part(core.account.creatorId)
        },
        atEnd(_, part) {
          endStream = () => void part(core.account.creatorId)
        },
      },
      reports: {
        // A getter, since the recap is replaced with each stream and a plain value would stay
        // undefined.
        get open() {
          return open
        },
        goesOn: async () => streamGoesOn,
      },
    }),
    ban(name) {
      // The key must be built as in enter, or the viewer would stay in the round.
      round.remove(held.now, `twitch:${name}`)
      const removedAt = new Date().toISOString()
      removed.add({ platform: 'twitch', banned: true, words: '', authorId: name, account: name, name, removedAt })
    },
    startStream() {
      // The outer function, not this method. The giveaways hear of the start before the recap is
      // open, and of the end while it still is.
      startStream()
      open = startStreamRecap({})
    },
    endStream() {
      endStream()
      open = undefined
    },
    chatStatus: () => announcements.status('giveaways'),
    open: async (more) =>
      (await core.ask(giveawaysBridge.startGiveaway, { prizeName: 'a mug', keyword: '!mug', ...more })).message,
    enter(...names) {
      for (const name of names) round.enter(held.now, { key: `twitch:${name}`, name })
    },
    spin: () => core.ask(giveawaysBridge.spinGiveaway),
    // A listener without owns claims no line.
    isEntry: (message) => listeners.some((listener) => listener.owns?.({ message } as TavrinChatMessage)),
    winnerWrites(read = true) {
      // Needs a round with at least one draw, and throws otherwise.
      const { winner } = held.now!.draws.at(-1)!
      // The claim is made even when this computer doesn't read the chat; then only the line is
      // left out, and the app has to learn of it from the service.
      if (!round.claim(held.now, winner) || !read) return
      all.write({ message: 'hi', giveawayWinner: winner.name, publishedAt: new Date().toISOString() })
    },
    write(line) {
      for (const listener of listeners) listener.line?.(line as TavrinChatMessage)
    },
    submit: (row) => void submitted.tell(row),
    hear: (answer) => void heard.tell({ creatorId: core.account.creatorId, answer }),
    show: (address) => ask('GET', address),
    post: (draw) => ask('POST', '/wheel-event', draw),
    async become(creatorId) {
      // The answer must be set before pairing asks for it. The creator then changes by way of the
      // account, as in the app.
      service['/api/bridge/pair'] = () => ({ creatorId, deviceToken: `qivd_${creatorId}` })
      await core.ask(accountBridge.pairComputer, '12345678', 'Desk')
    },
  }
  // Comes after the giveaways have started, so what they tie to a listening page is already in
  // place.
  core.notify(coreBridge.pageListens)
  return all
}
