import { isRecord, text } from '../../base/core/normalize.ts'
import type { AlertEvent } from '../../support/stream-events/alert-event.ts'

/** Whose words a platform has just taken away, by the names that the events of a stream have for viewers. */
export interface RemovedViewer {
  platform: string
  /** Banned or timed out; otherwise one message was removed. */
  banned: boolean
  /** That message. */
  words: string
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
const LONGEST_MESSAGE = 2000

const same = (one: string, other = '') => one !== '' && one.toLowerCase() === other.trim().toLowerCase()

const plain = (text: string) => text.normalize('NFKC').toLowerCase().replace(/\s+/g, ' ').trim()

/** Chat shows paid messages with the signs that paid for them ("Cheer100 hello"); events may come without. */
function repeats(message = '', words: string): boolean {
  const [said, removed] = [plain(message), plain(words)]
  return said !== '' && removed !== '' && (removed.includes(said) || said.includes(removed))
}

/** Whether a viewer who is banned or timed out caused the event. Nothing of it is shown or said any more. */
export function isTakenBack(viewer: RemovedViewer, event: AlertEvent): boolean {
  return viewer.banned && isFromRemovedViewer(viewer, event)
}

/** Whether the event carries the one message that was removed. What the viewer gave still counts. */
export function holdsRemovedWords(viewer: RemovedViewer, event: AlertEvent): boolean {
  return !viewer.banned && repeats(event.message, viewer.words) && isFromRemovedViewer(viewer, event)
}

/** Whether this viewer caused the event, before their words were removed. */
function isFromRemovedViewer(viewer: RemovedViewer, event: AlertEvent): boolean {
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
    words: text(value.words, LONGEST_MESSAGE),
    authorId: words('authorId'),
    account: words('account'),
    name: words('name'),
    removedAt: words('removedAt'),
  }
}
