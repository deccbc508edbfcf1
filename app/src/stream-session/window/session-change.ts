/*
 * Carries a stream session through its start and end. A start sets the shared state first, then
 * waits for the report and brings up the chat readers one after another; an end notes who was
 * reading, stops those readers together and closes the report last. Reader calls answer with a
 * status snapshot, which is applied to the shared status that later steps look at again. A reader
 * or report call that rejects is turned into a sentence for the note, so the steps after it still
 * run.
 */
import { availableChatPlatforms } from '../../chat-readers/chat-platforms.ts'
import { isCancelledStart } from '../../chat-readers/reader-sentences.ts'
import { friendlyBridgeError } from '../../core/bridge-error.ts'
import { type PlatformId, platformNames } from '../../core/platforms.ts'
import type { BridgeStatus } from '../../core/status.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import type { StreamReport } from '../stream-report.ts'
import type { StreamSessionActivity } from '../stream-session-activity.ts'
import type { SessionNote } from './session-note.ts'

const NOTHING_TO_READ = 'No chat is connected yet. Connect your platforms in Connection Center.'
const REPORT_NOT_STARTED = 'Your stream report could not be started. Everything else runs.'
const REPORT_KEPT = 'Your active report was kept. Retry End Dazivo Dirududov.'

export interface ReaderBridge {
  startChat(platform: PlatformId): Promise<BridgeStatus>
  stopChat(platform: PlatformId): Promise<BridgeStatus>
}

export interface SessionChangeParts {
  shell: Pick<Shell, 'status' | 'session'>
  bridge: ReaderBridge
  activity: StreamSessionActivity
  note: SessionNote
  report(): StreamReport | undefined
}

export interface SessionChange {
  startSession(): Promise<void>
  endSession(): Promise<void>
  /** Tries the readers again that could not start. */
  retryReaders(): Promise<void>
  /** Starts one platform's reader, or stops it. */
  read(platform: PlatformId, wanted: boolean): Promise<void>
  readerFailed(platform: PlatformId, error: unknown): void
}

/** What happens when a session starts and ends. A part that fails is told and never keeps the others from running. */
export function createSessionChange({ shell, bridge, activity, note, report }: SessionChangeParts): SessionChange {
  const { status, session } = shell

  async function read(platform: PlatformId, wanted: boolean): Promise<void> {
    // Remembered before the await: an answer that arrives after the account changed would
    // otherwise put the old creator's snapshot over the new one's status. A rejected call isn't
    // caught here, so callers deal with it.
    const owner = status.creator
    const snapshot = await (wanted ? bridge.startChat(platform) : bridge.stopChat(platform))
    if (status.creator === owner) status.applyStatusSnapshot(snapshot)
  }

  function readerFailed(platform: PlatformId, error: unknown): void {
    // A start that was cancelled is no failure, so nothing is said about it.
    if (isCancelledStart(error)) return
    const name = platformNames[platform]
    note.readerFailed(platform, friendlyBridgeError(error, `${name} chat could not start. Try again in a moment.`))
  }

  async function startReaders(platforms: readonly PlatformId[]): Promise<void> {
    const { creator } = status
    // One at a time, so that each snapshot is applied before the next platform is looked at.
    for (const platform of platforms) {
      // A sign-out in the meantime ends the session.
      if (status.creator !== creator || !session.streamAssistantRequested) return
      // Read afresh on each turn, since a reader may have come up during an earlier await. Without
      // a snapshot the platform is started anyway.
      if (status.current?.activePlatforms.includes(platform)) continue
      // Caught inside the loop: one platform's failure would otherwise keep the rest from
      // starting.
      await read(platform, true).catch((error) => readerFailed(platform, error))
    }
  }

  async function stopReader(platform: PlatformId): Promise<void> {
    try {
      await read(platform, false)
    } catch (error) {
      note.say(friendlyBridgeError(error, `${platformNames[platform]} chat could not be stopped. Try again.`))
    }
  }

  function readablePlatforms(): PlatformId[] {
    const { current } = status
    return current ? availableChatPlatforms(current.connectedPlatforms, current) : []
  }

  return {
    read,
    readerFailed,
    retryReaders: () => startReaders(note.failedReaders),
    async startSession() {
      activity.started()
      note.say('')
      // Has to come before startReaders, which returns without starting anything while the
      // assistant isn't requested.
      session.requestStreamAssistant(true)
      // Without a report the whole chain is skipped and the session goes on. With one, the readers
      // wait until its start has succeeded or failed.
      await report()
        ?.start()
        .catch((error) => note.say(friendlyBridgeError(error, REPORT_NOT_STARTED)))
      const platforms = readablePlatforms()
      if (platforms.length === 0) note.say(NOTHING_TO_READ, () => readablePlatforms().length === 0)
      await startReaders(platforms)
    },
    async endSession() {
      const reading = status.current?.activePlatforms ?? []
      // Before anything is awaited: snapshots list these readers until each has stopped.
      activity.ended(reading)
      note.say('')
      // A start that is still in its loop looks at this request before its next platform, and so
      // leaves off there.
      session.requestStreamAssistant(false)
      // stopReader catches a failed stop itself, so this waits for all of them, and the report
      // ends after the last has answered.
      await Promise.all(reading.map(stopReader))
      await report()
        ?.end()
        .catch((error) => note.say(friendlyBridgeError(error, REPORT_KEPT)))
    },
  }
}
