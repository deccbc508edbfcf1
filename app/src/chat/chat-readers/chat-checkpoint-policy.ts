import { record, text, texts } from '../../base/core/normalize.ts'
import type { ChatDeliveryCheckpoint } from '../../base/core/saved-settings.ts'
import { REPLAY_WINDOW } from './chat-poll-policy.ts'

const LONGEST_ID = 200
const LONGEST_TOKEN = 500
const QUIET_SAVE_INTERVAL = 30_000

/** A checkpoint with all the fields that a reader needs. Fields of other releases stay in it. */
export interface DeliveryProgress extends ChatDeliveryCheckpoint {
  acknowledgedMessageIds: string[]
  youtubePageToken: string
}

export function normalizeDeliveryProgress(saved: unknown): DeliveryProgress {
  const fields = record(saved)
  const ids = fields.acknowledgedMessageIds
  return {
    ...fields,
    acknowledgedMessageIds: texts(Array.isArray(ids) ? ids.slice(-REPLAY_WINDOW) : [], REPLAY_WINDOW, LONGEST_ID),
    youtubePageToken: text(fields.youtubePageToken, LONGEST_TOKEN),
  }
}

export interface CheckpointChange {
  now: number
  /** When this platform's checkpoint was last written. */
  lastPersistedAt: number
  hasMessages: boolean
  pageTokenChanged: boolean
  /** The service restarted, or lost lines before anyone read them. */
  recoveryChanged: boolean
  maximumIntervalMs?: number
}

/** Progress is saved at once; a quiet reader doesn't rewrite the settings file with every poll. */
export function shouldPersistChatCheckpoint(change: CheckpointChange): boolean {
  if (change.hasMessages || change.pageTokenChanged || change.recoveryChanged) return true
  return change.now - change.lastPersistedAt >= (change.maximumIntervalMs ?? QUIET_SAVE_INTERVAL)
}
