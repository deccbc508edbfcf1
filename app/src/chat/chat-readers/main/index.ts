import type { AccountSession } from '../../../base/account/main/index.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { Core } from '../../../base/core/main/index.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import { wait } from '../../../base/core/wait.ts'
import { ChatCommands } from '../../chat-rules/chat-commands.ts'
import { BetweenReaders } from '../between-readers.ts'
import { chatReadersBridge } from '../bridge.ts'
import type { ChatLine, ChatModerationEvent, TavrinChatMessage } from '../chat-message.ts'
import { canWriteTo } from '../chat-platforms.ts'
import { waitsForStream } from '../resting-readers.ts'
import { writtenAt } from '../written-at.ts'
import { ChatActions, chosenPlatform } from './chat-actions.ts'
import { ChatBotAccounts } from './chat-bot-accounts.ts'
import { ChatDelivery } from './chat-delivery.ts'
import type { ChatListener, ChatListenerName } from './chat-listeners.ts'
import { chatSender, type SendChat } from './chat-sender.ts'
import type { EveningRemovals } from './evening-removals.ts'
import { watchNewGrants } from './new-grants.ts'
import { MOST_DOUBTS, PollLoop, type TeamControlNews } from './poll-loop.ts'
import { ReaderHealth } from './reader-health.ts'
import { ReaderLifecycle } from './reader-lifecycle.ts'
import type { ReaderRun } from './reader-run.ts'
import { ReadingProgress } from './reading-progress.ts'
import { type ChatSpeaker, StreamChatAnnouncements } from './stream-chat-announcements.ts'
import type { TikTokReader, TikTokReaderLink } from './tiktok-reader.ts'

/** Milliseconds that the end of the app waits for lines on their way. */
const LAST_LINES = 5000

export type { ChatListenerName } from './chat-listeners.ts'
export { LONGEST_LINE, LONGEST_SHORT_LINE } from './chat-sender.ts'
export { enableChat } from './enable-chat.ts'
export type { TeamControlNews } from './poll-loop.ts'
export { type Announcement, type AnnouncementOutcome, deliverySentence } from './stream-chat-announcements.ts'
export type { TikTokReader } from './tiktok-reader.ts'

export interface ChatReaders {
  startTavrinChat(platform: PlatformId): Promise<void>
  /** Stops one reader, or all of them. */
  stopTavrinChat(platform?: PlatformId): Promise<void>
  /** The running readers in the order in which they started. */
  readonly activePlatforms: PlatformId[]
  /** The readers that the creator started and didn't stop, whether they run now or not. */
  readonly wantedPlatforms: PlatformId[]

  /**
   * Those whose chat this computer reads now, and so the chats in which it speaks: it answers, asks and reads aloud there.
   * The others are read by another computer of the creator's, which does the same.
   */
  readonly readPlatforms: PlatformId[]
  /** Those and the ones that this computer is about to read: their viewers can be invited to write. */
  readonly invitedPlatforms: PlatformId[]

  /** The chats that another computer took over from this one since a moment of `steadyNow`: lines may be missing here. */
  lostSince(moment: number): PlatformId[]
  /** Whether these chats were read up to a moment of `steadyNow`. One that can't be read at all isn't waited for. */
  hasRead(platforms: readonly PlatformId[], moment: number): boolean

  /** Lets a feature take part in chat. `chat-listeners.ts` says in which order features hear of a line. */
  listen(name: ChatListenerName, listener: ChatListener): void
  /** Who answers which command. A feature answers only those that this gives it. */
  readonly commands: ChatCommands
  readonly teamControl: Listeners<TeamControlNews>
  /** The creator connected this platform, for the first time or anew. */
  readonly granted: Listeners<PlatformId>
  /** Lets Direct TikTok read for the platform "tiktok". */
  joinTikTok(reader: TikTokReader): TikTokReaderLink
  /** Says which stream report is open: advertisers are remembered for one stream. */
  followReport(openReport: () => string): void
  /** The stream is over: neither its lines on the stream's pages nor its advertisers are remembered. */
  forgetStream(): void

  /** The newest lines for the stream's chat widget, at most 12, the oldest first. */
  recentLines(): readonly TavrinChatMessage[]
  /** The stream's chat widget begins anew. */
  forgetLines(): void
  applyChatModeration(events: readonly ChatModerationEvent[]): void
  /** Whom platforms have removed this evening. `StreamWords` judges with it. */
  readonly removed: EveningRemovals
  isBot(name: string): boolean
  readonly send: SendChat
  readonly announcements: StreamChatAnnouncements
}

export function startChatReaders(core: Core, account: AccountSession): ChatReaders {
  const health = new ReaderHealth()
  const delivery = new ChatDelivery(core)
  const progress = new ReadingProgress(core)
  const bots = new ChatBotAccounts(core)
  const teamControl = new Listeners<TeamControlNews>()
  const granted = new Listeners<PlatformId>()
  const loop = new PollLoop({
    core,
    profile: account.profile,
    delivery,
    progress,
    health,
    teamControl,
    inForce: (run) => readers.inForce(run),
    answered: () => bots.refreshServiceChatBots(),
    // So that the whole window says it now, and not with the next regular check-in.
    inDoubt: () => void account.look(),
  })
  const readers = new ReaderLifecycle({
    core,
    profile: account.profile,
    delivery,
    progress,
    health,
    begin(run) {
      bots.refreshServiceChatBots()
      void loop.pollTavrinChat(run)
    },
  })
  const send = chatSender(core, () => readers.tiktok)
  const announcements = new StreamChatAnnouncements({
    creator: () => core.account.creatorId,
    activePlatforms: () => readers.activePlatforms,
    speakerIn,
    waitsForStream: (platform) => waitsForStream(health.snapshot()[platform]),
    send,
  })
  announcements.posting.add((line) => delivery.automatic.posting(line))

  function ours(platforms: readonly PlatformId[]): PlatformId[] {
    const standby = readers.standbyPlatforms
    return platforms.filter((platform) => !standby.includes(platform))
  }

  async function speakerIn(platform: PlatformId): Promise<ChatSpeaker> {
    if (!readers.activePlatforms.includes(platform)) {
      // TikTok's lines leave through its reader.
      if (!canWriteTo(platform) || platform === 'tiktok') return 'none'
      return (await loop.isFree(platform)) ? 'this one' : 'another'
    }
    // TikTok's chat goes with the others.
    const isSure = await loop.makeSure(readers.held.filter((run) => run.platform === platform || platform === 'tiktok'))
    if (!ours(readers.activePlatforms).includes(platform)) return 'another'
    return isSure ? 'this one' : 'unknown'
  }

  const unanswered = new BetweenReaders<ChatLine>()
  /** TikTok's viewers wrote while nobody answered: their votes and commands count, as after a reload of the page. */
  core.status.changed.add(({ answeredSince }) => {
    for (const line of unanswered.take(answeredSince)) {
      delivery.deliverUnread({ ...line, catchUp: true }, account.profile.inForce)
    }
  })

  /** Lets the readers ask at once whose trouble may have ended just now. Some pause for a minute by themselves. */
  function askNow(mayWorkAgain: (run: ReaderRun) => boolean): void {
    for (const platform of readers.wantedPlatforms) {
      const run = readers.runOf(platform)
      if (!run || !mayWorkAgain(run)) continue
      if (readers.inForce(run)) loop.askNow(run)
      else readers.startMissing([platform])
    }
  }
  granted.add((platform) => askNow((run) => run.platform === platform && run.authorizationFailures > 0))
  watchNewGrants(core, account, granted)
  const askWithAccess = () => askNow((run) => run.authorizationFailures > 0)
  account.sessionChanged.add(askWithAccess)
  let known = true
  core.status.changed.add(({ paired }) => {
    // The service had refused this computer for a while, and with it every reader.
    if (paired && !known) askWithAccess()
    known = paired
  })
  // The others ask again soon, and a poll that fails alone must not be repeated with every check-in that it causes.
  account.checkedIn.add(() => askNow((run) => run.outage && run.failures > MOST_DOUBTS))
  // The old key still works while the creator leaves, so the service hears that this computer stopped reading.
  account.leaving.add(() => readers.leaveCreator())
  account.stays.add(() => readers.comeBack())
  account.changed.add(() => {
    unanswered.forget()
    readers.forgetCreator()
    delivery.authors.forget()
    return delivery.removed.restore()
  })
  account.roleChanged.add((role) => readers.followRole(role))
  account.profile.refreshed.add(({ chatReaderEnabled }) => {
    // Nothing new would take the place of the last lines, and they would stand on the stream all evening.
    if (chatReaderEnabled === false) delivery.recent.forgetLines()
  })
  core.quit.beforeQuitSave('chat position', {
    needed: () => progress.unsaved || announcements.busy || readers.held.length > 0,
    async save() {
      // A line that was just asked for is still posted, unless the service is away.
      await Promise.race([announcements.finish(), wait(LAST_LINES)])
      await readers.handOver()
      // A full disk costs a few repeated lines, which is no reason to keep the app open.
      await progress.save().catch(() => {})
    },
  })
  core.quit.onQuit('chat', () => readers.release())
  core.status.provide({
    activePlatforms: () => readers.activePlatforms,
    wantedPlatforms: () => readers.wantedPlatforms,
    standbyPlatforms: () => readers.standbyPlatforms,
    answeredSince: () => readers.answeredSince,
    chatReaderRunning: () => readers.activePlatforms.includes('tiktok'),
    readerHealth: () => health.snapshot(),
  })

  core.bridge.handle(chatReadersBridge.startChat, async (platform) => {
    await readers.startTavrinChat(chosenPlatform(platform))
    return core.status.status()
  })
  core.bridge.handle(chatReadersBridge.stopChat, async (platform) => {
    await readers.stopTavrinChat(chosenPlatform(platform))
    return core.status.status()
  })
  core.bridge.on(chatReadersBridge.setCreatorChatBots, (creatorId, names) => bots.setCreatorChatBots(creatorId, names))
  new ChatActions({ core, account, delivery, send }).handle()

  return {
    startTavrinChat: (platform) => readers.startTavrinChat(platform),
    stopTavrinChat: (platform) => readers.stopTavrinChat(platform),
    get activePlatforms() {
      return readers.activePlatforms
    },
    get wantedPlatforms() {
      return readers.wantedPlatforms
    },
    get readPlatforms() {
      return ours(readers.activePlatforms)
    },
    get invitedPlatforms() {
      return ours(readers.wantedPlatforms)
    },
    lostSince: (moment) => readers.lostSince(moment),
    hasRead: (platforms, moment) =>
      platforms.every((platform) => (readers.runOf(platform)?.readTo ?? moment) >= moment),
    listen: (name, listener) => delivery.listeners.set(name, listener),
    commands: new ChatCommands(),
    teamControl,
    granted,
    joinTikTok(reader) {
      readers.tiktok = reader
      return {
        setRunning: (running) => readers.setTikTokRunning(running),
        setHealth: (state, detail, reason) => health.set('tiktok', state, detail, { reason }),
        deliver(read) {
          const isElsewhere = readers.standbyPlatforms.includes('tiktok')
          if (isElsewhere) unanswered.keep(read, writtenAt(read, core.serviceClock))
          const line = isElsewhere ? { ...read, automatic: true, greeted: true } : read
          const { inForce, tavrinProfile } = account.profile
          if (tavrinProfile.chatReaderEnabled === false) {
            delivery.deliverUnread(line, inForce)
            return
          }
          delivery.deliverOnce(line, inForce)
          health.messageArrived('tiktok')
        },
      }
    },
    followReport(openReport) {
      delivery.openReport = openReport
    },
    forgetStream: () => delivery.forgetStream(),
    recentLines: () => delivery.recent.lines(),
    forgetLines: () => delivery.recent.forgetLines(),
    applyChatModeration: (events) => delivery.applyChatModeration(events),
    removed: delivery.removed,
    isBot: (name) => bots.isBot(name),
    send,
    announcements,
  }
}
