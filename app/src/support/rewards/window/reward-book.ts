import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { inTurn } from '../../../base/core/in-turn.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'
import type { rewardsBridge } from '../bridge.ts'
import { type ChannelPointCard, channelPointCards, type RecentRedemption, rememberRedemption } from '../reward-cards.ts'
import {
  type ChannelPointAlertList,
  type ChannelPointAlertSetting,
  type RewardCatalog,
  type RewardKey,
  rewardKey,
} from '../reward-records.ts'

export type RewardsBridge = BridgeOf<typeof rewardsBridge>

const notLoaded = 'Could not load channel points alerts. Check your connection, then choose Load platform rewards.'
const noCatalog = 'Could not load your Twitch rewards. Your saved alerts are shown.'

const without = (alerts: readonly ChannelPointAlertSetting[], reward: RewardKey) =>
  alerts.filter((known) => rewardKey(known) !== rewardKey(reward))

/** The creator's rewards and their alerts. What the service answers is laid over it in the order of the questions. */
export class RewardBook {
  readonly changed = new Listeners<void>()
  readonly #bridge: RewardsBridge
  #creator = ''
  #list: ChannelPointAlertList | undefined
  #catalog: RewardCatalog | undefined
  #recent: readonly RecentRedemption[] = []
  #cards: readonly ChannelPointCard[] = []
  #loading = false
  #trouble = ''
  #catalogNote = ''
  /** Made anew for another creator, so that a late answer knows that nobody waits for it. */
  #requests = inTurn()

  constructor(bridge: RewardsBridge) {
    this.#bridge = bridge
  }

  /** Empty while the computer isn't connected. */
  get creator(): string {
    return this.#creator
  }

  /** Nothing until it was read. */
  get list(): ChannelPointAlertList | undefined {
    return this.#list
  }

  get cards(): readonly ChannelPointCard[] {
    return this.#cards
  }

  get loading(): boolean {
    return this.#loading
  }

  /** Why the last load failed, or empty. */
  get trouble(): string {
    return this.#trouble
  }

  /** What the creator should know of Twitch's own list, or empty. */
  get catalogNote(): string {
    return this.#catalogNote
  }

  /** Twitch would list the rewards if the creator allowed it. */
  get needsPermission(): boolean {
    return this.#catalog?.state === 'missing_permission' || this.#catalog?.state === 'not_connected'
  }

  showCreator(creator: string): void {
    if (creator === this.#creator) return
    this.#creator = creator
    this.#requests = inTurn()
    this.#list = undefined
    this.#catalog = undefined
    this.#recent = []
    this.#loading = false
    this.#trouble = ''
    this.#catalogNote = ''
    this.#tell()
  }

  /** Never fails: `trouble` and `catalogNote` say what didn't arrive. */
  async load(): Promise<void> {
    if (!this.#creator || this.#loading) return
    const mine = this.#requests
    this.#loading = true
    this.#tell()
    const [list, catalog] = await Promise.allSettled([
      this.#ask(this.#bridge.channelPointAlerts, (answer) => answer),
      this.#bridge.nativeRewardCatalog('twitch'),
    ])
    if (mine !== this.#requests) return
    this.#loading = false
    this.#trouble = list.status === 'rejected' ? friendlyBridgeError(list.reason, notLoaded) : ''
    if (catalog.status === 'fulfilled') {
      this.#catalog = catalog.value
      this.#catalogNote = catalog.value.state === 'available' ? '' : catalog.value.detail
    } else {
      this.#catalog = undefined
      this.#catalogNote = friendlyBridgeError(catalog.reason, noCatalog)
    }
    this.#tell()
  }

  save(alert: ChannelPointAlertSetting): Promise<ChannelPointAlertSetting> {
    return this.#ask(
      () => this.#bridge.saveChannelPointAlert(alert),
      (kept, list) => list && { ...list, alerts: [...without(list.alerts, alert), kept] },
    )
  }

  async reset({ provider, rewardId }: RewardKey): Promise<void> {
    await this.#ask(
      () => this.#bridge.resetChannelPointAlert({ provider, rewardId }),
      (_, list) => list && { ...list, alerts: without(list.alerts, { provider, rewardId }) },
    )
  }

  showOnStream(wanted: boolean): Promise<boolean> {
    return this.#ask(
      () => this.#bridge.setChannelPointsShowOnStream(wanted),
      (showOnStream, list) => list && { ...list, showOnStream },
    )
  }

  /** Answers whether a reward came to light that wasn't known before. */
  noteRedemption(event: AlertEvent): boolean {
    if (event.eventType !== 'Channel Points') return false
    const recent = rememberRedemption(this.#recent, event)
    if (recent === this.#recent) return false
    const known = this.#cards.length
    this.#recent = recent
    this.#tell()
    return this.#cards.length > known
  }

  /** One request after the other, each laid over what the one before it left. */
  #ask<Answer>(
    ask: () => Promise<Answer>,
    take: (answer: Answer, list: ChannelPointAlertList | undefined) => ChannelPointAlertList | undefined,
  ): Promise<Answer> {
    const mine = this.#requests
    return mine(async () => {
      if (mine !== this.#requests) throw new Error('Creator changed. Choose Load platform rewards for this account.')
      const answer = await ask()
      if (mine !== this.#requests) return answer
      this.#list = take(answer, this.#list)
      this.#tell()
      return answer
    })
  }

  #tell(): void {
    const { rewards, state } = this.#catalog ?? {}
    const twitchCatalog = state === 'available' ? rewards : undefined
    this.#cards = this.#list ? channelPointCards({ twitchCatalog, saved: this.#list.alerts, recent: this.#recent }) : []
    void this.changed.tell()
  }
}
