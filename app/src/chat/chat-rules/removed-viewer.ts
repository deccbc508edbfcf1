import { isRecord, text } from '../../base/core/normalize.ts'
import type { AlertEvent } from '../../support/stream-events/alert-event.ts'

/** Whose words a platform has just taken away, by the names that the events of a stream have for viewers. */
export interface RemovedViewer {
  platform: string
  /** Banned or timed out; otherwise one message was removed. */
  banned: boolean
  /** Each may be empty. */
  authorId: string
  account: string
  name: string
  /** ISO time by this computer's clock. */
  removedAt: string
}

/** Platforms tell of support some seconds later than of removals. */
const LATER = 5000
const LONGEST = 200

const same = (one: string, other = '') => one !== '' && one.toLowerCase() === other.trim().toLowerCase()

/** Whether this viewer caused the event, before their words were removed. */
export function isFromRemovedViewer(viewer: RemovedViewer, event: AlertEvent): boolean {
  const { platform, senderName, senderUsername, viewerId, viewerLogin, viewerName, createdAt = '' } = event
  if (!same(viewer.platform, platform) || Date.parse(createdAt) > Date.parse(viewer.removedAt) + LATER) return false
  if (same(viewer.authorId, viewerId)) return true
  const account = senderUsername || viewerLogin
  // Several viewers can go by one name.
  return viewer.account && account ? same(viewer.account, account) : same(viewer.name, senderName || viewerName)
}

export function normalizeRemovedViewer(value: unknown): RemovedViewer | undefined {
  if (!isRecord(value)) return undefined
  const words = (name: keyof RemovedViewer) => text(value[name], LONGEST)
  return {
    platform: words('platform'),
    banned: value.banned === true,
    authorId: words('authorId'),
    account: words('account'),
    name: words('name'),
    removedAt: words('removedAt'),
  }
}
