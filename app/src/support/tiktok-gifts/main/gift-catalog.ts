import { createHash } from 'node:crypto'
import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import { type Core, CreatorRecord } from '../../../base/core/main/index.ts'
import { giftNameKey, type TikTokGiftCatalogEntry } from '../../../chat/tiktok/gift-pictures.ts'
import type { DirectGiftNotice, DirectGiftReceipt } from '../../../chat/tiktok/observations.ts'
import type { TikTokLive, TikTokScope } from '../../../chat/tiktok/tiktok-live.ts'
import {
  type DirectGiftCatalogState,
  directGiftCatalogChoices,
  giftCatalogError,
  mergeNativeGiftMetadata,
  mergeNativeReceiptValue,
  parseDirectGiftCatalog,
  parseNativeGifts,
} from '../gift-catalog.ts'
import { rememberTikTokGift } from '../gift-sightings.ts'

export const giftListChanged = 'Creator or TikTok connection changed. Reopen the gift list.'

/** A gift that is sent all evening is noted once a minute. */
const LEARN_AGAIN_MS = 60_000
const MOST_LEARNED = 500
/** TikTok changes its gifts every few days. */
const FRESH_MS = 12 * 60 * 60 * 1000

type Live = Pick<TikTokLive, 'scope' | 'giftList'>
type Edit = (catalog: DirectGiftCatalogState) => DirectGiftCatalogState

/** The gifts that can be sent on the creator's channel, as this computer knows them. Each channel has a file of its own. */
export class DirectGiftCatalog {
  readonly #core: Core
  readonly #live: Live
  readonly #records = new Map<string, CreatorRecord<DirectGiftCatalogState>>()
  readonly #choices = new WeakMap<DirectGiftCatalogState, TikTokGiftCatalogEntry[]>()
  /** When each name was noted last, on one channel. */
  readonly #learned = new Map<string, number>()

  constructor(core: Core, live: Live) {
    this.#core = core
    this.#live = live
  }

  /** The gifts of the creator who is connected. Before TikTok is set up, these are suggestions. */
  async choices(): Promise<TikTokGiftCatalogEntry[]> {
    const scope = this.#live.scope()
    const catalog = await this.#record(scope).load(scope.creatorId)
    if (channelOf(scope) !== channelOf(this.#live.scope())) return this.choices()
    const made = this.#choices.get(catalog) ?? directGiftCatalogChoices(catalog)
    this.#choices.set(catalog, made)
    return made
  }

  /** Takes in TikTok's newest list. Fails with a sentence for the creator, and then leaves the gifts as they are. */
  async refresh({ force = false } = {}): Promise<void> {
    const scope = this.#live.scope()
    if (!scope.connected) throw new Error(giftCatalogError('connection'))
    const account = this.#core.account.scope()
    const record = this.#record(scope)
    const { updatedAt } = await record.load(scope.creatorId)
    if (!force && Math.abs(Date.now() - Date.parse(updatedAt)) < FRESH_MS) return
    const answer = await this.#live.giftList()
    const now = this.#live.scope()
    const same = now.revision === scope.revision && now.generation === scope.generation
    if (!same || channelOf(now) !== channelOf(scope)) throw new Error(giftListChanged)
    if (!answer.ok) throw new Error(giftCatalogError(answer.code))
    const gifts = understood(() => parseNativeGifts(answer.gifts))
    const at = new Date().toISOString()
    await record.change((catalog) => understood(() => mergeNativeGiftMetadata(catalog, gifts, at)), account)
  }

  /** Notes the names and pictures of gifts on the page. A notice says nothing of their value. */
  async learn(notices: readonly DirectGiftNotice[], now = Date.now()): Promise<void> {
    const channel = channelOf(this.#live.scope())
    const fresh = notices.filter(({ giftName, observedAt }) => {
      const age = now - Date.parse(observedAt)
      const key = `${channel} ${giftNameKey(giftName)}`
      const learned = this.#learned.get(key)
      if (age < -2000 || age > 5000 || (learned !== undefined && Math.abs(now - learned) < LEARN_AGAIN_MS)) return false
      this.#learned.set(key, now)
      return true
    })
    forgetOldest(this.#learned, MOST_LEARNED)
    if (fresh.length === 0) return
    await this.#change((catalog) => {
      const observations = fresh.reduce(
        (seen, { giftName: name, imageUrl, observedAt: seenAt }) =>
          rememberTikTokGift(seen, { name, imageUrl, seenAt }),
        catalog.observations,
      )
      return { ...catalog, observations }
    })
  }

  /** Learns from a completed gift what one such gift is worth. */
  async learnReceipt(receipt: DirectGiftReceipt, now = Date.now()): Promise<void> {
    await this.#change((catalog) => mergeNativeReceiptValue(catalog, receipt, now))
  }

  /** Nearly every gift tells nothing new, and then the file isn't touched. */
  async #change(edit: Edit): Promise<void> {
    const scope = this.#live.scope()
    const account = this.#core.account.scope()
    if (!scope.handle) return
    const record = this.#record(scope)
    const known = await record.load(scope.creatorId)
    if (edit(known) !== known) await record.change(edit, account)
  }

  #record(scope: TikTokScope): CreatorRecord<DirectGiftCatalogState> {
    const channel = channelOf(scope)
    const known = this.#records.get(channel)
    if (known) return known
    const name = createHash('sha256').update(channel).digest('hex')
    const record = new CreatorRecord<DirectGiftCatalogState>(this.#core, {
      file: () => `tiktok-gifts/${name}.json`,
      normalize: parseDirectGiftCatalog,
      unreadable: 'Your TikTok gifts can’t be read now, so nothing was changed. Try again in a moment.',
      creatorChanged: giftListChanged,
      compact: true,
    })
    this.#records.set(channel, record)
    return record
  }
}

/** Names the creator and their channel, however they typed it. */
function channelOf({ creatorId, handle }: TikTokScope): string {
  return JSON.stringify([creatorId, handle.toLowerCase()])
}

function understood<Result>(read: () => Result): Result {
  try {
    return read()
  } catch (error) {
    throw new Error(giftCatalogError((error as Error).message))
  }
}
