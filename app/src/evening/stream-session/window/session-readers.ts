import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { isCancelledStart } from '../../../base/core/cancelled-start.ts'
import { type PlatformId, platformNames } from '../../../base/core/platforms.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import { wait } from '../../../base/core/wait.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { platformsSetUp } from '../../../chat/chat-readers/chat-platforms.ts'
import type { SessionNote } from './session-note.ts'

const NOTHING_TO_READ = 'No chat is connected yet. Connect your platforms in Connection Center.'
/** A platform that takes longer to answer doesn't hold up the next ones. */
const PATIENCE = 1000

export interface ReaderBridge {
  startChat(platform: PlatformId): Promise<BridgeStatus>
  stopChat(platform: PlatformId): Promise<BridgeStatus>
}

export interface SessionReadersOptions {
  shell: Pick<Shell, 'status' | 'session'>
  bridge: ReaderBridge
  note: SessionNote
}

export interface SessionReaders {
  /** The chats that this computer could read and doesn't. */
  unread(): PlatformId[]
  /** Starts the reader of every platform that this computer can read. */
  startAll(): Promise<void>
  /** Starts those whose platform was linked since, or whose link only now is known: the service may answer late. */
  startLinkedSince(): Promise<void>
  stopAll(): Promise<void>
  /** The session is to end: whatever is still being started isn't waited for. */
  stopWaiting(): void
  /** It didn't end after all: starts those that weren't waited for. */
  goOn(): Promise<void>
  /** Starts one platform's reader, or stops it. */
  read(platform: PlatformId, wanted: boolean): Promise<void>
  readerFailed(platform: PlatformId, error: unknown): void
}

/** The chat readers of a session. One that can't start is told, and the main process tries it again. */
export function createSessionReaders({ shell, bridge, note }: SessionReadersOptions): SessionReaders {
  const { status, session } = shell
  let ending = false
  let endAsked = Promise.withResolvers<void>()
  /** Unknown in a window that was loaded anew. */
  let linkedBefore: readonly PlatformId[] | undefined

  async function read(platform: PlatformId, wanted: boolean): Promise<void> {
    const owner = status.creator
    const snapshot = await (wanted ? bridge.startChat(platform) : bridge.stopChat(platform))
    if (status.creator === owner) status.applyStatusSnapshot(snapshot)
  }

  function readerFailed(platform: PlatformId, error: unknown): void {
    if (isCancelledStart(error)) return
    const name = platformNames[platform]
    note.readerFailed(platform, friendlyBridgeError(error, `${name} chat could not start. Try again in a moment.`))
  }

  async function stop(platform: PlatformId): Promise<void> {
    try {
      await read(platform, false)
    } catch (error) {
      note.add(friendlyBridgeError(error, `${platformNames[platform]} chat could not be stopped. Try again.`))
    }
  }

  function readablePlatforms(): PlatformId[] {
    const { current } = status
    return current ? platformsSetUp(current) : []
  }

  async function start(platforms: readonly PlatformId[]): Promise<void> {
    const { creator } = status
    for (const platform of platforms) {
      // A sign-out in the meantime ends the session.
      if (ending || status.creator !== creator || !session.streamAssistantRequested) return
      if (status.current?.activePlatforms.includes(platform)) continue
      const started = read(platform, true).catch((error) => readerFailed(platform, error))
      await Promise.race([started, endAsked.promise, wait(PATIENCE)])
    }
  }

  function waitAgain(): void {
    ending = false
    endAsked = Promise.withResolvers()
  }

  return {
    unread: () => readablePlatforms().filter((platform) => !status.current?.wantedPlatforms.includes(platform)),
    read,
    readerFailed,
    async startAll() {
      const platforms = readablePlatforms()
      // A service that doesn't answer can't tell which are connected.
      if (platforms.length === 0 && status.current?.serverOnline)
        note.add(NOTHING_TO_READ, () => readablePlatforms().length === 0)
      linkedBefore = platforms
      await start(platforms)
    },
    async startLinkedSince() {
      const linked = status.current?.connectedPlatforms ?? []
      const before = linkedBefore ?? linked
      linkedBefore = [...new Set([...before, ...linked])]
      // TikTok is read once its channel is saved, for which its start-up has rules of its own.
      await start(linked.filter((platform) => platform !== 'tiktok' && !before.includes(platform)))
    },
    async stopAll() {
      waitAgain()
      await Promise.all((status.current?.wantedPlatforms ?? []).map(stop))
    },
    stopWaiting() {
      ending = true
      endAsked.resolve()
    },
    async goOn() {
      if (!ending) return
      waitAgain()
      await start(linkedBefore ?? [])
    },
  }
}
