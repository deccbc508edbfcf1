import { isRecord, type Known, numberFromText, text, type UnknownRecord, upright } from '../../base/core/normalize.ts'
import type { ArcadeGame, RewardGame, Support } from '../../base/core/service-contract.ts'

/** The platform of what the service sends for its own points and games. */
export const CONTROL_PLATFORM = 'QIV Control'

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
  /** What one such gift costs by the creator's gift list. It decides which gifts come first, and nobody is told. */
  listedCoins?: number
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
  /** On a purchase the shop's order. */
  orderId?: string
  /** The revision of the alerts switch when a notice was taken in. */
  alertModuleRevision?: string
  /** The revision of the charity switch when a donation to the creator's fundraiser was taken in. */
  charityModuleRevision?: string
  rewardGame?: RewardGame
  arcadeGame?: ArcadeGame
}

/** No platform lets anybody write more, and the voice would read it to its end. */
const LONGEST_TEXT = 2000

/** What a field can use of a value; nothing leaves the field out. */
type Reader<Value> = (value: unknown) => Value | undefined
type Readers<Fields> = { [Field in keyof Known<Fields>]-?: Reader<Fields[Field]> }

const words: Reader<string> = (value) => (typeof value === 'string' ? text(upright(value), LONGEST_TEXT) : undefined)
const amount: Reader<number> = (value) => (Number.isFinite(value) ? (value as number) : undefined)
const asItCame = <Value>(value: unknown) => (isRecord(value) ? (value as Value) : undefined)

const count: Reader<number> = (value) => amount(numberFromText(value))

const supportReaders: Readers<AlertSupport> = {
  kind: (value) => (typeof value === 'string' ? (value as Support['kind']) : undefined),
  units: amount,
  coins: amount,
  tier: (value) => amount(value) as Support['tier'],
  valueCents: amount,
  currency: (value) => (typeof value === 'string' ? value : undefined),
}

const readers: Readers<AlertEvent> = {
  id: (value) => (typeof value === 'string' || Number.isSafeInteger(value) ? (value as string | number) : undefined),
  platform: words,
  eventType: words,
  title: words,
  message: words,
  createdAt: words,
  giftName: words,
  giftQuantity: count,
  giftCoins: count,
  listedCoins: count,
  giftId: (value) => words(Number.isSafeInteger(value) ? String(value) : value),
  giftImageUrl: words,
  support: (value) => (isRecord(value) ? usable(value, supportReaders) : undefined),
  source: words,
  senderName: words,
  senderUsername: words,
  profileImageUrl: words,
  channelUrl: words,
  readAloud: (value) => (typeof value === 'boolean' ? value : undefined),
  viewerName: words,
  viewerId: words,
  viewerLogin: words,
  rewardId: words,
  rewardTitle: words,
  orderId: words,
  alertModuleRevision: words,
  charityModuleRevision: words,
  rewardGame: asItCame,
  arcadeGame: asItCame,
}

/** The record with each field of the table as its reader takes it. Other fields stay as they are. */
function usable(value: UnknownRecord, table: Readonly<Record<string, Reader<unknown>>>): UnknownRecord {
  const result = { ...value }
  for (const [field, read] of Object.entries(table)) {
    const taken = read(value[field])
    if (taken === undefined) delete result[field]
    else result[field] = taken
  }
  return result
}

/** Leaves out the fields that can't be what they should; nothing for what is no record. */
export function normalizeAlertEvent(value: unknown): AlertEvent | undefined {
  return isRecord(value) ? usable(value, readers) : undefined
}
