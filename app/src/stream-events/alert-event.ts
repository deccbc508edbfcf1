import { isRecord, text, type UnknownRecord, upright } from '../core/normalize.ts'
import type { ArcadeGame, RewardGame, Support } from '../core/service-contract.ts'

/** What a supporter paid for. */
type AlertSupport = Partial<Support>

/**
 * One thing that happened on a stream and can become an alert: a row of the service's feed, a channel point redemption,
 * a notice read from a TikTok LIVE page or a test. Every field may be missing; fields that aren't listed travel along.
 */
export interface AlertEvent extends UnknownRecord {
  /**
   * Above 0: the service's number. Below 0: a redemption read for the window. A text begins with "test-" or
   * "direct-page-".
   */
  id?: number | string
  /** "Twitch", "QIV Control" or a shop's id; tests and TikTok notices write the platform in lower case. */
  platform?: string
  /** Display words such as "Incoming Raid"; tests carry a family such as "raid". */
  eventType?: string
  title?: string
  message?: string
  /** ISO time. */
  createdAt?: string
  giftName?: string
  giftQuantity?: number
  /** Of one gift. */
  giftCoins?: number
  /** On a redemption the reward's id. */
  giftId?: string
  giftImageUrl?: string
  support?: AlertSupport
  /** "direct-tiktok" on a notice read from the page of a LIVE, which proves neither amounts nor who sent it. */
  source?: string
  senderName?: string
  senderUsername?: string
  /** On a redemption the reward's icon. */
  profileImageUrl?: string
  channelUrl?: string
  /** The creator has this reward's messages read aloud. */
  readAloud?: boolean
  viewerName?: string
  viewerId?: string
  viewerLogin?: string
  rewardId?: string
  rewardTitle?: string
  /** The revision of the alerts switch when a notice was taken in. */
  alertModuleRevision?: string
  rewardGame?: RewardGame
  arcadeGame?: ArcadeGame
}

const textFields = [
  'platform',
  'eventType',
  'title',
  'message',
  'createdAt',
  'giftName',
  'giftId',
  'giftImageUrl',
  'source',
  'senderName',
  'senderUsername',
  'profileImageUrl',
  'channelUrl',
  'viewerName',
  'viewerId',
  'viewerLogin',
  'rewardId',
  'rewardTitle',
  'alertModuleRevision',
]
/** No platform lets anybody write more, and the voice would read it to its end. */
const LONGEST_TEXT = 2000
const numberFields = ['giftQuantity', 'giftCoins']
const recordFields = ['support', 'rewardGame', 'arcadeGame']

function normalizeSupport(value: UnknownRecord): UnknownRecord {
  const support = { ...value }
  for (const field of ['kind', 'currency']) if (typeof support[field] !== 'string') delete support[field]
  for (const field of ['units', 'coins', 'tier', 'valueCents'])
    if (!Number.isFinite(support[field])) delete support[field]
  return support
}

/** Leaves out the fields that can't be what they should; nothing for what is no record. */
export function normalizeAlertEvent(value: unknown): AlertEvent | undefined {
  if (!isRecord(value)) return undefined
  const event = { ...value }
  if (typeof event.id !== 'string' && !Number.isSafeInteger(event.id)) delete event.id
  if (typeof event.readAloud !== 'boolean') delete event.readAloud
  // Some services write a gift's id as a number, and counts as text.
  if (Number.isSafeInteger(event.giftId)) event.giftId = String(event.giftId)
  for (const field of numberFields)
    if (typeof event[field] === 'string') event[field] = Number(event[field] || Number.NaN)
  for (const field of textFields) {
    if (typeof event[field] === 'string') event[field] = text(upright(event[field]), LONGEST_TEXT)
    else delete event[field]
  }
  for (const field of numberFields) if (!Number.isFinite(event[field])) delete event[field]
  for (const field of recordFields) if (!isRecord(event[field])) delete event[field]
  if (isRecord(event.support)) event.support = normalizeSupport(event.support)
  return event
}
