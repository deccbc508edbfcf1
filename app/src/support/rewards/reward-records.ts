/*
 * Turns untyped answers from the service into reward alerts, catalogs and mappings, and defines
 * the key that identifies a reward on both platforms. A normalizer for a single record answers
 * undefined when the fields that identify it are unusable; the normalizers for whole lists pass it
 * to list together with a cap of 500. Alerts and mappings share one check of platform and reward
 * id.
 */
import { flag, isRecord, list, listed, personName, record, text, wholeNumber } from '../../base/core/normalize.ts'
import type {
  CatalogReward,
  ChannelPointAlertSetting,
  ChannelPointLook,
  ChannelPointProvider,
  ChannelPointSound,
  RewardCatalog,
  RewardMapping,
} from '../../base/core/service-contract.ts'
import { isRewardId } from '../stream-events/reward-id.ts'

export type {
  CatalogReward,
  ChannelPointAlertSetting,
  ChannelPointLook,
  ChannelPointProvider,
  ChannelPointSound,
  RewardCatalog,
  RewardMapping,
}

/** What a platform calls one of its channel point rewards. */
export type RewardKey = Pick<ChannelPointAlertSetting, 'provider' | 'rewardId'>

/**
 * The order matters: reward cards are sorted by a platform's position here. It is also the set of
 * platforms that rewardKeyOf accepts.
 */
export const rewardProviders = ['twitch', 'kick'] as const

export const providerNames: Readonly<Record<ChannelPointProvider, 'Twitch' | 'Kick'>> = {
  twitch: 'Twitch',
  kick: 'Kick',
}

/**
 * The platform is part of the key because two platforms may use the same id: "twitch:42" and
 * "kick:42" are different rewards.
 */
export const rewardKey = ({ provider, rewardId }: RewardKey): string => `${provider}:${rewardId}`

export interface ChannelPointAlertList {
  /** The rewards that have an alert of their own. */
  alerts: ChannelPointAlertSetting[]
  /** Otherwise redemptions only show in the creator's activity feed. */
  showOnStream: boolean
  /** How many rewards may have one. */
  limit: number
}

const LIMIT = 100
const MOST_REWARDS = 500
const LONGEST_TITLE = 80

function rewardKeyOf({ provider, rewardId }: Record<string, unknown>): RewardKey | undefined {
  const known = rewardProviders.find((name) => name === provider)
  return known && isRewardId(rewardId) ? { provider: known, rewardId } : undefined
}

/** Fields and choices of a newer service stay as they came, so that a save sends them back. */
export function normalizeRewardAlert(value: unknown): ChannelPointAlertSetting | undefined {
  const key = isRecord(value) && rewardKeyOf(value)
  if (!key) return undefined
  // The spread order matters: the raw fields come first, so the checked ones below replace them.
  // Sound and look are only cast, so at run time they may hold strings outside their types, and
  // code that reads them has to cope.
  return {
    ...value,
    ...key,
    rewardTitle: personName(value.rewardTitle, LONGEST_TITLE),
    enabled: flag(value.enabled, true),
    template: text(value.template, 1000),
    readAloud: flag(value.readAloud),
    sound: (text(value.sound, 40) || 'silent') as ChannelPointSound,
    graphicStyle: (text(value.graphicStyle, 40) || 'classic') as ChannelPointLook,
    imageUrl: text(value.imageUrl, 2000),
  }
}

export function normalizeRewardAlerts(value: unknown): ChannelPointAlertList {
  const { alerts, showOnStream, limit } = record(value)
  // Only a literal true shows redemptions on stream. A limit of 0 turns into 100 through the last
  // fallback.
  return {
    alerts: list(alerts, MOST_REWARDS, normalizeRewardAlert),
    showOnStream: showOnStream === true,
    limit: wholeNumber(limit, 0, MOST_REWARDS, LIMIT) || LIMIT,
  }
}

function normalizeReward(value: unknown): CatalogReward | undefined {
  const { id, title, cost, enabled, paused, image } = record(value)
  const name = personName(title, 200)
  if (!isRewardId(id) || !name) return undefined
  // A cost that is negative, fractional or not a number becomes 0, which the cards read as
  // unknown. The image is left out unless it is a string, and its address is not checked until the
  // card is built.
  return {
    id,
    title: name,
    cost: Number.isSafeInteger(cost) && (cost as number) > 0 ? (cost as number) : 0,
    enabled: flag(enabled, true),
    paused: flag(paused),
    ...(typeof image === 'string' && { image }),
  }
}

/** Nothing when it isn't a list of this platform's rewards. */
export function normalizeRewardCatalog(value: unknown, provider: ChannelPointProvider): RewardCatalog | undefined {
  const answer = record(value)
  // An answer for the other platform is refused whole, so its rewards can't end up under the wrong
  // provider.
  if (answer.provider !== provider || !Array.isArray(answer.rewards)) return undefined
  const states = ['available', 'not_connected', 'missing_permission', 'unavailable'] as const
  // liveExecutionEnabled is false whatever the answer says.
  return {
    provider,
    state: listed(answer.state, states, 'unavailable'),
    detail: text(answer.detail, 300),
    rewards: list(answer.rewards, MOST_REWARDS, normalizeReward),
    liveExecutionEnabled: false,
  }
}

export function normalizeRewardMapping(value: unknown): RewardMapping | undefined {
  const setup = record(value)
  const key = rewardKeyOf(setup)
  if (!key) return undefined
  // Unlike normalizeRewardAlert, this copies no unknown fields, so they are lost if the mapping is
  // sent back.
  return {
    ...key,
    action: listed(setup.action, ['alert', 'speech'], 'alert'),
    text: text(setup.text, 1000),
    enabled: flag(setup.enabled),
  }
}

export function normalizeRewardMappings(value: unknown): RewardMapping[] {
  return list(value, MOST_REWARDS, normalizeRewardMapping)
}
