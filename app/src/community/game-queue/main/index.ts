import { join } from 'node:path'
import type { AccountSession } from '../../../base/account/main/index.ts'
import { type Core, json } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import { overlayPage } from '../../../base/overlay-server/main/index.ts'
import type { TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import { chatViewer, type ViewerJudge, wordsByServiceTime } from '../../../chat/chat-readers/chat-viewer.ts'
import type { ChatReaders } from '../../../chat/chat-readers/main/index.ts'
import { writtenAt } from '../../../chat/chat-readers/written-at.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { StreamSessionHost } from '../../../evening/stream-session/main/index.ts'
import type { OverlayWidgets } from '../../../stream/overlay-widgets/main/index.ts'
import type { Giveaways } from '../../giveaways/main/index.ts'
import type { Rounds } from '../../rounds/main/index.ts'
import { gameQueueBridge } from '../bridge.ts'
import type { QueueOnStream } from '../game-queue.ts'
import type { QueueAction } from '../queue-actions.ts'
import { QUEUE_PAGE, QUEUE_STATE, STREAM_QUEUE } from '../queue-on-stream.ts'
import { GameQueueModule } from './game-queue-module.ts'
import { GameQueueStore } from './game-queue-store.ts'

export interface GameQueueOptions {
  account: Pick<AccountSession, 'changed'>
  modules: Pick<WidgetModules, 'isSwitchedOff'>
  chat: Pick<ChatReaders, 'listen' | 'commands' | 'readPlatforms' | 'invitedPlatforms' | 'announcements' | 'isBot'>
  widgets: Pick<OverlayWidgets, 'provideLive'>
  giveaways: Pick<Giveaways, 'provideQueue' | 'entryWord'>
  rounds: Pick<Rounds, 'provide'>
  session: Pick<StreamSessionHost, 'atStart' | 'atEnd'>
  words: ViewerJudge & Pick<StreamWords, 'posted'>
}

const FEATURE = 'queue'
const page = { title: 'Viewer queue', script: 'game-queue-page', data: null }
/** A platform's clock and ours may differ by less. Whoever is quick to join must not be dropped for it. */
const CLOCKS_MS = 5000
/** TikTok's page takes lines only under conditions of its own, and for a while none at all when it is opened anew. */
const TIKTOK_REST_MS = 300_000

/** Lets viewers of all platforms line up to play with the creator. */
export function startGameQueue(core: Core, options: GameQueueOptions): void {
  const { account, modules, chat, widgets, giveaways, rounds, session, words } = options
  const { bridge, server, profile } = core
  const { commands } = chat
  const shown = wordsByServiceTime(words, core.serviceClock)
  const now = () => new Date(core.serviceClock.now() - CLOCKS_MS).toISOString()
  const store = new GameQueueStore(core.files, join(profile.userData, 'game-queue'), now)
  /** After a refusal the next viewers aren't answered there until then; 0 while it takes lines. */
  let tikTokRestsUntil = 0

  const queue = new GameQueueModule({
    context: () => ({
      creatorId: core.account.creatorId,
      readers: new Set(chat.readPlatforms),
      tikTokReplies: steadyNow() >= tikTokRestsUntil,
    }),
    enabled: () => !modules.isSwitchedOff(FEATURE),
    store: () => store,
    overlayUrl: () => `${core.overlayOrigin}${QUEUE_PAGE}`,
    publish(view) {
      if (bridge.open) bridge.push(gameQueueBridge.onGameQueue, view)
      round.changed()
    },
    async giveaway() {
      const keyword = await giveaways.entryWord()
      return keyword ? { status: 'collecting', keyword } : undefined
    },
    isRemoved: shown.isRemoved,
    nameOf: shown.name,
    requireFree: (words) => commands.requireFree('game queue', words),
    async sendReply(platform, message, viewer) {
      // So posted, it isn't read aloud when it comes back with the chat.
      const creator = core.account.creatorId
      const line = { creator, id: 'queue-reply', message, names: [viewer], platforms: [platform] }
      const [outcome] = await chat.announcements.publish(line)
      const sent = outcome?.status === 'sent'
      // The creator hears of it once, however long it lasts.
      const isNews = platform !== 'tiktok' || tikTokRestsUntil === 0
      if (platform === 'tiktok') tikTokRestsUntil = sent ? 0 : steadyNow() + TIKTOK_REST_MS
      if (!sent && isNews) throw new Error('The reply was not confirmed.')
    },
  })
  /** Once the creator has stopped reading chat, nobody is invited to write there. */
  async function onStream(): Promise<QueueOnStream> {
    const view = await queue.publicView()
    return {
      ...view,
      ...(view.mode === 'open' && chat.invitedPlatforms.length === 0 && { mode: 'paused' }),
    }
  }
  account.changed.add(() => {
    tikTokRestsUntil = 0
    queue.follow()
  })
  session.atEnd('games', (creatorId) => queue.streamEnded(creatorId))
  session.atStart('games', (creatorId) => queue.streamStarted(creatorId))
  const round = rounds.provide(FEATURE, () => (queue.commands.length > 0 ? { title: 'Viewer queue' } : undefined))

  commands.provide('game queue', () => queue.commands)
  const isOurs = ({ message, authorName }: TavrinChatMessage) =>
    commands.ownerOf(message) === 'game queue' && !chat.isBot(authorName)
  chat.listen('game queue', {
    owns: (message) => isOurs(message) && queue.ownsCommand(message),
    line(line) {
      if (!isOurs(line)) return undefined
      return queue.chat({
        ...line,
        publishedAt: writtenAt(line, core.serviceClock),
        postedName: words.posted(chatViewer(line)),
      })
    },
    removal: ({ viewer }) => (viewer?.banned ? queue.dropRemoved() : undefined),
  })
  // A queue that can't be read takes no commands, and is no reason against a giveaway.
  giveaways.provideQueue((creatorId) => store.get(creatorId).catch(() => undefined))
  widgets.provideLive(STREAM_QUEUE, onStream)
  server.get(QUEUE_PAGE, () => overlayPage(page))
  server.get(QUEUE_STATE, async () => json(await onStream()))

  bridge.handle(gameQueueBridge.gameQueue, (creatorId) => queue.get(creatorId))
  bridge.handle(gameQueueBridge.gameQueueAction, (input) => {
    const { creatorId, ...action } = record(input)
    return queue.action(String(creatorId ?? ''), action as QueueAction)
  })
}
