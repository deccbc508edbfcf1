import { keepNewest } from '../../../base/core/forget-oldest.ts'
import { record, text } from '../../../base/core/normalize.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import { Starts } from '../../../base/core/starts.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import { canWriteTo } from '../../../chat/chat-readers/chat-platforms.ts'
import { chatViewer } from '../../../chat/chat-readers/chat-viewer.ts'
import { commandWord } from '../../../chat/chat-rules/chat-commands.ts'
import type { Viewer } from '../../../chat/chat-rules/viewer.ts'
import { LeftOpen } from '../../../evening/stream-reports/left-open.ts'
import type { QueueView } from '../bridge.ts'
import {
  type GameQueueState,
  newGameQueue,
  publicGameQueue,
  type QueueOnStream,
  queueCommands,
  queueSentences,
  queueSettings,
  queueViewer,
} from '../game-queue.ts'
import type { QueueAction } from '../queue-actions.ts'
import { commandText, participantOf, type QueueMessage } from '../queue-commands.ts'
import type { GameQueueStore } from './game-queue-store.ts'

export interface QueueContext {
  /** Empty without a creator. */
  creatorId: string
  /** Whose chat is being read. */
  readers: ReadonlySet<PlatformId>
  /** TikTok's chat takes lines from here. */
  tikTokReplies: boolean
}

export interface GameQueueHost {
  context(): QueueContext
  /** Whether the creator has the queue switched on. */
  enabled?(): boolean
  store(): GameQueueStore
  overlayUrl(): string
  publish(view: QueueView): void
  /** The giveaway that runs, if any. */
  giveaway(): Promise<{ status: string; keyword: string } | undefined>
  /** Throws when another feature answers one of these words. */
  requireFree(words: readonly string[]): void
  sendReply(platform: PlatformId, reply: string, viewer: Viewer): Promise<unknown>
  /** Banned or timed out. */
  isRemoved(viewer: Viewer): boolean
  /** The viewer's name as it may stand on stream. */
  nameOf(viewer: Viewer): string
  now?(): number
}

const texts = {
  another: 'Your creator profile changed. Reopen the game queue controls.',
  off: 'Viewer Game Queue is disabled. Enable it in queue settings first.',
  wentOff: 'Viewer Game Queue is disabled.',
  giveaway: 'A giveaway uses this queue command. Change the queue commands or close that giveaway first.',
  failed:
    'A queue update or chat reply could not complete. Check the lineup; failed replies are not retried automatically.',
}

/** What can be done while the queue is switched off. */
const alwaysAllowed: readonly QueueAction['action'][] = ['settings', 'end', 'close', 'complete', 'remove']
/** What leaves viewers no way to join. */
const closing: readonly QueueAction['action'][] = ['pause', 'close', 'end']
/** What needs a queue that was opened since the app started. */
const needsOpening: readonly QueueAction['action'][] = ['pause', 'next', 'call', 'close']

const PER_VIEWER_MS = 10_000
const PER_PLATFORM_MS = 2000
const MOST_REPLIES = 2000
const LONGEST_REPLY = 200

/**
 * The queue of the creator in force. One that was found on disk stands still until the creator opens it: nobody should
 * be called up by a stream of last week.
 */
export class GameQueueModule {
  readonly #host: GameQueueHost
  readonly #openings = new Starts()
  #creatorId = ''
  /** Another one for each creator, so that work of an earlier one is dropped. */
  #visit = {}
  /** This run has read or changed the creator's queue. */
  #touched = false
  /** The creator has opened it in this run, and it hasn't ended since. */
  #activated = false
  /** The end of the stream has closed the open queue, and its creator has neither opened nor ended it since. */
  readonly #leftOpen = new LeftOpen<true>()
  #state: GameQueueState | undefined
  /** When a viewer or a chat was answered last. */
  #replies = new Map<string, number>()

  constructor(host: GameQueueHost) {
    this.#host = host
  }

  /** The words that viewers can use now. */
  get commands(): readonly string[] {
    return this.#enabled && this.#state?.enabled ? queueCommands(this.#state.settings) : []
  }

  async get(creatorId: string): Promise<QueueView> {
    const check = this.#enter(creatorId)
    this.#touched = true
    const state = await this.#host.store().get(creatorId)
    check()
    return this.#accept(state)
  }

  async action(creatorId: string, action: QueueAction): Promise<QueueView> {
    const check = this.#enter(creatorId)
    this.#touched = true
    if (action.action === 'open' || action.action === 'end') this.#leftOpen.forget()
    if (closing.includes(action.action)) this.#openings.stop()
    const { signal } = this.#openings
    const store = this.#host.store()
    this.#requireOn(action, texts.off)
    if (!this.#activated && needsOpening.includes(action.action)) throw new Error(queueSentences.openFirst)
    if (action.action === 'open') await this.dropRemoved()
    const saved = await store.get(creatorId)
    check()
    await this.#keepCommandsApart(action, saved)
    check()
    if (action.action === 'open') signal.throwIfAborted()
    // It was left running; what viewers typed since then is not for this opening.
    if (action.action === 'open' && !this.#activated && saved.enabled) {
      await store.action(creatorId, { action: 'end' }, check)
    }
    const next = await store.action(creatorId, action, () => {
      check()
      this.#requireOn(action, texts.wentOff)
    })
    check()
    if (action.action === 'open') this.#activated = true
    const view = this.#accept(next)
    this.#host.publish(view)
    return view
  }

  /** Whether the line is a command that this queue takes now. */
  ownsCommand(message: QueueMessage): boolean {
    const state = this.#state
    if (!this.#enabled || !state?.enabled || !state.settings.platforms.includes(message.platform)) return false
    return this.#host.context().readers.has(message.platform) && this.commands.includes(commandText(message))
  }

  async chat(message: QueueMessage): Promise<void> {
    const { creatorId } = this.#host.context()
    this.follow()
    if (!creatorId || !this.ownsCommand(message)) return
    const check = this.#enter(creatorId)
    try {
      const { handled, changed, reply, state } = await this.#host.store().command(creatorId, message, () => {
        check()
        if (!this.#enabled) throw new Error('Queue disabled.')
      })
      check()
      if (!handled) return
      const view = this.#accept(state)
      if (changed) this.#host.publish(view)
      if (reply && state.settings.replies) await this.#reply(message, reply)
    } catch {
      if (!isCurrent(check)) return
      this.#host.publish({ creatorId, error: texts.failed })
    }
  }

  /** The stream is over: nobody of tonight waits on the next one, unless its creator opens the queue again. */
  async streamEnded(creatorId: string): Promise<void> {
    this.#openings.stop()
    if (!this.#activated || creatorId !== this.#creatorId) return
    const wasOpen = this.#state?.mode === 'open'
    await this.action(creatorId, { action: 'end' })
    if (wasOpen) this.#leftOpen.leave(true)
  }

  /** Viewers can join again when the stream goes on. */
  async streamStarted(creatorId: string): Promise<void> {
    const wasOpen = this.#leftOpen.take()
    if (wasOpen && this.#enabled && creatorId === this.#creatorId) await this.action(creatorId, { action: 'open' })
  }

  /** Whom a platform has banned or timed out leaves the queue. */
  async dropRemoved(): Promise<void> {
    const { creatorId } = this.#host.context()
    if (!creatorId) return
    const { waiting, called } = await this.#host.store().get(creatorId)
    const gone = [...waiting, ...called].filter((player) => this.#host.isRemoved(queueViewer(player)))
    for (const { key } of gone) await this.action(creatorId, { action: 'remove', key })
  }

  /** What the stream shows. */
  async publicView(): Promise<QueueOnStream> {
    const { creatorId } = this.#host.context()
    this.follow()
    const empty = () => publicGameQueue(newGameQueue('empty', new Date().toISOString()))
    if (!creatorId) return empty()
    const check = this.#enter(creatorId)
    this.#touched = true
    const state = this.#state ?? (await this.#host.store().get(creatorId))
    if (!isCurrent(check)) return empty()
    if (!this.#state) this.#accept(state)
    const enabled = this.#enabled && this.#state!.enabled
    return publicGameQueue({ ...this.#state!, enabled }, this.#host.nameOf)
  }

  get #enabled(): boolean {
    return this.#host.enabled?.() ?? true
  }

  /** Notices that another creator is in force. The queue of the one before ends. */
  follow(): void {
    const { creatorId } = this.#host.context()
    if (creatorId === this.#creatorId) return
    const [before, touched] = [this.#creatorId, this.#touched]
    this.#creatorId = creatorId
    this.#visit = {}
    this.#touched = false
    this.#activated = false
    this.#leftOpen.forget()
    this.#state = undefined
    this.#replies = new Map()
    if (before && touched)
      void this.#host
        .store()
        .action(before, { action: 'end' })
        .catch(() => {})
  }

  /** Answers what throws once another creator is in force. */
  #enter(creatorId: string): () => void {
    this.follow()
    const visit = this.#visit
    const check = () => {
      const { creatorId: current } = this.#host.context()
      if (!creatorId || creatorId !== current || visit !== this.#visit) throw new Error(texts.another)
    }
    check()
    return check
  }

  #accept(state: GameQueueState): QueueView {
    if (!state.enabled) this.#activated = false
    this.#state = this.#activated ? state : { ...state, enabled: false, mode: 'closed' }
    return {
      creatorId: this.#creatorId,
      // The window has no use for the long list of commands that were read.
      state: { ...structuredClone(this.#state), seen: [] },
      overlayUrl: this.#host.overlayUrl(),
    }
  }

  #requireOn({ action }: QueueAction, sentence: string): void {
    if (!this.#enabled && !alwaysAllowed.includes(action)) throw new Error(sentence)
  }

  /** One line of chat must not both enter a giveaway and join the queue. */
  async #keepCommandsApart(action: QueueAction, saved: GameQueueState): Promise<void> {
    const changes = action.action === 'settings'
    if (action.action !== 'open' && !(changes && saved.enabled)) return
    const giveaway = await this.#host.giveaway()
    const settings = changes ? queueSettings({ ...saved.settings, ...record(action.settings) }) : saved.settings
    const commands = queueCommands(settings)
    if (giveaway?.status === 'collecting' && commands.includes(commandWord(giveaway.keyword))) {
      throw new Error(texts.giveaway)
    }
    this.#host.requireFree(commands)
  }

  async #reply(message: QueueMessage, reply: string): Promise<void> {
    const { platform } = message
    if (!canWriteTo(platform) || (platform === 'tiktok' && !this.#host.context().tikTokReplies)) return
    const now = this.#host.now?.() ?? steadyNow()
    const viewer = `${platform}:${participantOf(message) || 'unknown'}`
    const since = (key: string) => now - (this.#replies.get(key) ?? Number.NEGATIVE_INFINITY)
    if (since(viewer) < PER_VIEWER_MS || since(platform) < PER_PLATFORM_MS) return
    for (const key of [viewer, platform]) keepNewest(this.#replies, key, now, MOST_REPLIES)
    await this.#host.sendReply(platform, text(reply, LONGEST_REPLY), chatViewer(message))
  }
}

function isCurrent(check: () => void): boolean {
  try {
    check()
    return true
  } catch {
    return false
  }
}
