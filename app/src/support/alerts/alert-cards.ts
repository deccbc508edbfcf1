import { counted } from '../../base/core/counted.ts'
import { isPlatform, type PlatformId, platformNames, supportedSourcePlatforms } from '../../base/core/platforms.ts'
import { type AlertFamily, giftedSubDetail } from './alert-family.ts'
import {
  generalAlertId,
  isGeneralAlert,
  type LocalAlertAsset,
  type LocalAlertConfig,
  type LocalAlertRule,
} from './local-alert-config.ts'

export const alertSectionTitles = {
  every: 'Every platform',
  platform: 'Platform-specific',
  other: 'Other built-in alerts',
  extra: 'Extra alerts',
} as const
export type AlertCardSection = keyof typeof alertSectionTitles

/** Which event an alert is for. */
export type AlertTarget = Pick<LocalAlertRule, 'platform' | 'eventType' | 'detail' | 'giftId'>

export interface PlatformOverride {
  platform: PlatformId
  /** The platform's own alert, if the creator made one. */
  rule?: LocalAlertRule | undefined
}

/** One alert that the creator can have, saved or not. */
export interface AlertCard extends AlertTarget {
  /** Unique within one list. */
  key: string
  section: AlertCardSection
  title: string
  /** Absent while the creator has changed nothing. */
  rule?: LocalAlertRule | undefined
  builtIn: boolean
  /** Set where each platform can have an alert of its own. */
  overrides?: PlatformOverride[]
  /** What it plays, in one line. */
  summary: string
}

interface BuiltInCard {
  eventType: AlertFamily
  title: string
  /** What is said of it until it has a sound or a picture. */
  fallback?: string
}

const everyPlatform: readonly (BuiltInCard & { platforms: readonly PlatformId[] })[] = [
  { eventType: 'follow', title: 'Follows', platforms: ['twitch', 'kick', 'tiktok', 'rumble'] },
  { eventType: 'subscription', title: 'Subscriptions', platforms: ['twitch', 'kick', 'tiktok', 'rumble'] },
  {
    eventType: 'gifted-sub',
    title: 'Gifted subs',
    platforms: ['twitch', 'kick'],
    fallback: 'Uses your gift alerts until you set it',
  },
  { eventType: 'raid', title: 'Raids', platforms: ['twitch', 'kick'] },
]

const platformSpecific: readonly { key: string; platform: PlatformId; title: string }[] = [
  { key: 'bits', platform: 'twitch', title: 'Bits' },
  { key: 'kicks', platform: 'kick', title: 'KICKs' },
  { key: 'superchat', platform: 'youtube', title: 'Super Chat' },
  { key: 'rants', platform: 'rumble', title: 'Rants' },
  { key: 'tiktok-gifts', platform: 'tiktok', title: 'TikTok gifts' },
]

const otherBuiltIn: readonly BuiltInCard[] = [
  { eventType: 'all', title: 'Default alert', fallback: 'Built-in look, no sound' },
  { eventType: 'gift', title: 'Gifts and support' },
  { eventType: 'membership', title: 'Memberships' },
  { eventType: 'shoutout', title: 'Creator shoutouts' },
  { eventType: 'purchase', title: 'Shop purchases' },
]

const giftNames: Readonly<Record<string, string>> = {
  twitch: 'Bits',
  kick: 'KICKs',
  youtube: 'Super Chat',
  rumble: 'Rant',
}

const familyNames: Readonly<Record<string, string>> = {
  follow: 'Follow',
  subscription: 'Subscription',
  raid: 'Raid',
  membership: 'Membership',
  shoutout: 'Creator shoutout',
  purchase: 'Shop purchase',
  'channel-points': 'Reward',
  all: 'Any event',
}

const nameKey = (detail: string) => detail.trim().toLowerCase()

/**
 * Whether two alerts are for the same event. Capitals and surrounding spaces don't tell them apart. A reward is known by
 * its id, as on stream: it can get another name, and another reward its name.
 */
export function sameTarget(one: AlertTarget, other: AlertTarget): boolean {
  if (one.platform !== other.platform || one.eventType !== other.eventType) return false
  if (one.eventType === 'channel-points' && one.giftId && other.giftId) return one.giftId === other.giftId
  return nameKey(one.detail) === nameKey(other.detail)
}

/** The event of a platform's own alert within an every-platform card. */
export function platformTarget(eventType: string, platform: string): AlertTarget {
  if (eventType === 'gifted-sub') return { platform, eventType: 'gift', detail: giftedSubDetail }
  return { platform, eventType, detail: '' }
}

/** Whether a rule is the platform's own alert for that kind of event. */
export function platformOverrideMatches(rule: LocalAlertRule, eventType: string, platform: string): boolean {
  return !isGeneralAlert(rule) && !rule.giftId && sameTarget(rule, platformTarget(eventType, platform))
}

type Assets = readonly LocalAlertAsset[]

function mediaName(assets: Assets, id: string): string {
  return assets.find((asset) => asset.id === id)?.name ?? 'missing file'
}

/** What an alert plays, in one line. */
export function mediaSummary(rule: LocalAlertRule | undefined, assets: Assets, fallback: string): string {
  const { soundAssetId, visualAssetId, useTikTokGiftImage } = rule ?? {}
  if (!soundAssetId && !visualAssetId && !useTikTokGiftImage) return fallback
  const sound = soundAssetId ? `Sound: ${mediaName(assets, soundAssetId)}` : 'No sound'
  const picture = visualAssetId ? `Picture: ${mediaName(assets, visualAssetId)}` : 'No picture'
  return `${sound} · ${useTikTokGiftImage ? 'TikTok gift image' : picture}`
}

function rangeWords({ giftRanges = [] }: Partial<LocalAlertRule> = {}): string {
  return giftRanges.length > 0 ? ` ${counted(giftRanges.length, 'size range')}.` : ''
}

function kindName(eventType: string, platform: string): string {
  if (eventType === 'gift') return giftNames[platform] ?? 'Gift'
  return familyNames[eventType] ?? eventType
}

/** Every alert that the creator can have: the built-in ones, saved or not, and those that they added. */
export function alertCards(
  { rules, assets }: Pick<LocalAlertConfig, 'rules' | 'assets'>,
  { tiktokDirect = false }: { tiktokDirect?: boolean } = {},
): AlertCard[] {
  const claimed = new Set<LocalAlertRule>()
  const general = (eventType: string) => rules.find(({ id }) => id === generalAlertId(eventType))
  function own(eventType: string, platform: string): LocalAlertRule | undefined {
    const rule = rules.find((known) => platformOverrideMatches(known, eventType, platform))
    if (rule) claimed.add(rule)
    return rule
  }

  function builtIn(section: 'every' | 'other', { eventType, title, fallback }: BuiltInCard): AlertCard {
    const rule = general(eventType)
    return {
      key: `${section}:${eventType}`,
      section,
      title,
      platform: 'all',
      eventType,
      detail: '',
      rule,
      builtIn: true,
      summary: `${mediaSummary(rule, assets, fallback ?? 'Uses the default alert')}.`,
    }
  }

  const every = everyPlatform.map((kind): AlertCard => {
    const { eventType, platforms } = kind
    const overrides = platforms.map((platform) => ({ platform, rule: own(eventType, platform) }))
    const names = overrides.filter((override) => override.rule).map(({ platform }) => platformNames[platform])
    const also = names.length > 0 ? ` Own alert on ${names.join(', ')}.` : ''
    const card = builtIn('every', kind)
    return { ...card, overrides, summary: card.summary + also }
  })

  const single = platformSpecific.map(({ key, platform, title }): AlertCard => {
    const rule = own('gift', platform)
    const noSizes = platform === 'tiktok' && tiktokDirect
    const sizes = noSizes ? ' Direct TikTok sends no coin amounts, so size ranges are off.' : rangeWords(rule)
    return {
      key: `platform:${key}`,
      section: 'platform',
      title,
      platform,
      eventType: 'gift',
      detail: '',
      rule,
      builtIn: true,
      summary: `${mediaSummary(rule, assets, 'Uses Gifts and support')}.${sizes}`,
    }
  })

  const other = otherBuiltIn.map((kind) => builtIn('other', kind))

  const extra = rules
    .filter((rule) => !isGeneralAlert(rule) && !claimed.has(rule))
    .map((rule): AlertCard => {
      const { id, eventType, detail } = rule
      const platform = isPlatform(rule.platform) ? rule.platform : 'all'
      const title = [kindName(eventType, platform), detail].filter(Boolean).join(' · ')
      return {
        key: `extra:${id}`,
        section: 'extra',
        title,
        platform,
        eventType,
        detail,
        rule,
        builtIn: false,
        summary: `${mediaSummary(rule, assets, 'No sound or picture yet')}.`,
      }
    })

  return [...every, ...single, ...other, ...extra]
}

export interface AlertChoice {
  /** What the choice is called in a form. */
  value: string
  label: string
  eventType: AlertFamily
  /** The choice is one named gift, so it can't have another name. */
  detail?: string
}

const follow: AlertChoice = { value: 'follow', label: 'Follow', eventType: 'follow' }
const subscription: AlertChoice = { value: 'subscription', label: 'Subscription', eventType: 'subscription' }
const giftedSubs: AlertChoice = {
  value: 'gifted-sub',
  label: 'Gifted subs',
  eventType: 'gift',
  detail: giftedSubDetail,
}
const raid: AlertChoice = { value: 'raid', label: 'Raid', eventType: 'raid' }
const gift = (label: string): AlertChoice => ({ value: 'gift', label, eventType: 'gift' })

/** For which events a creator can add an alert, platform by platform. */
export const addAlertEvents: Readonly<Record<PlatformId, readonly AlertChoice[]>> = {
  twitch: [follow, subscription, giftedSubs, gift('Bits'), raid],
  kick: [follow, subscription, giftedSubs, gift('KICKs'), raid],
  youtube: [{ value: 'membership', label: 'Membership', eventType: 'membership' }, gift('Super Chat')],
  tiktok: [follow, subscription, gift('Gift')],
  rumble: [follow, subscription, gift('Rant')],
}

const rewarding: readonly PlatformId[] = ['twitch', 'kick']

/** What an alert with a name can be for; on every platform only with one. */
export function namedAlertEvents(): {
  platform: string
  label: string
  events: { eventType: string; label: string }[]
}[] {
  const own = supportedSourcePlatforms.map((platform) => ({
    platform,
    label: platformNames[platform],
    events: [
      ...addAlertEvents[platform].filter(({ detail }) => !detail),
      ...(rewarding.includes(platform) ? [{ eventType: 'channel-points', label: 'Channel point reward' }] : []),
      { eventType: 'all', label: 'Any event' },
    ],
  }))
  const shared = ['follow', 'subscription', 'raid', 'gift', 'membership', 'shoutout', 'purchase', 'all']
  const events = shared.map((eventType) => ({ eventType, label: kindName(eventType, 'all') }))
  return [...own, { platform: 'all', label: 'Every platform', events }]
}

const LONGEST_NAME = 100

/** The event that was chosen; nothing for one that isn't offered. */
export function newAlertTrigger(platform: string, eventValue: string, name: string): AlertTarget | undefined {
  if (!isPlatform(platform)) return undefined
  const choice = addAlertEvents[platform].find(({ value }) => value === eventValue)
  if (!choice) return undefined
  const written = name
    .replace(/[\u0000-\u001f\u007f]+/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, LONGEST_NAME)
  return { platform, eventType: choice.eventType, detail: choice.detail ?? written }
}

export const alreadyHave = 'You already have this alert. Choose Edit on its card to change it.'

/** Why an alert can't be added, as a sentence; empty when it can. */
export function newAlertDuplicate(rules: readonly LocalAlertRule[], trigger: AlertTarget): string {
  return rules.some((rule) => !isGeneralAlert(rule) && sameTarget(rule, trigger)) ? alreadyHave : ''
}
