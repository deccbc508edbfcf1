import type { AlertFamily } from './alert-family.ts'
import type { AlertRuleInput, TestAlertRequest } from './bridge.ts'
import { DEFAULT_SECONDS, DEFAULT_VOLUME, type LocalAlertConfig, type LocalAlertRule } from './local-alert-config.ts'

/** One kind of event whose general alert the creator sets up, for all platforms at once. */
export interface GeneralAlertKind {
  family: AlertFamily
  name: string
  help: string
}

/** In the order in which the Alerts page lists them. */
export const generalAlertKinds: readonly GeneralAlertKind[] = [
  { family: 'all', name: 'Default alert', help: 'Plays for every event that has no sound or picture of its own.' },
  { family: 'follow', name: 'Follows', help: 'Someone follows you on Twitch, Kick or TikTok.' },
  { family: 'subscription', name: 'Subscriptions', help: 'New subscriptions and renewals.' },
  { family: 'gifted-sub', name: 'Gifted subs', help: 'Someone gives subscriptions to your viewers.' },
  { family: 'membership', name: 'Memberships', help: 'New and gifted YouTube memberships.' },
  { family: 'gift', name: 'Gifts and support', help: 'Bits, KICKs, Super Chats, Rants and TikTok gifts.' },
  { family: 'raid', name: 'Raids', help: 'Another streamer brings their viewers.' },
  { family: 'shoutout', name: 'Creator shoutouts', help: 'You send your viewers to another creator.' },
  { family: 'purchase', name: 'Shop purchases', help: 'Someone buys from your shop.' },
]

const ruleId = (family: AlertFamily) => `general-${family}`

function generalRule({ rules }: LocalAlertConfig, family: AlertFamily): LocalAlertRule | undefined {
  return rules.find(({ id }) => id === ruleId(family))
}

/** What plays for the kind until it has an alert of its own. */
function borrowedRule(config: LocalAlertConfig, family: AlertFamily): LocalAlertRule | undefined {
  return (family === 'gifted-sub' && generalRule(config, 'gift')) || generalRule(config, 'all')
}

/** The kind's general alert as it stands, or as it starts: as loud and as long as what played in its place. */
export function generalRuleInput(config: LocalAlertConfig, family: AlertFamily): AlertRuleInput {
  const { volume = DEFAULT_VOLUME, durationSeconds = DEFAULT_SECONDS } = borrowedRule(config, family) ?? {}
  return {
    volume,
    durationSeconds,
    ...generalRule(config, family),
    id: ruleId(family),
    platform: 'all',
    eventType: family,
    detail: '',
  }
}

function mediaName({ assets }: LocalAlertConfig, id: string | undefined): string {
  return id ? (assets.find((asset) => asset.id === id)?.name ?? 'missing file') : ''
}

/** What a kind plays, in one line. */
export function alertSummary(config: LocalAlertConfig, family: AlertFamily): string {
  const rule = generalRule(config, family)
  const media = [mediaName(config, rule?.soundAssetId), mediaName(config, rule?.visualAssetId)].filter(Boolean)
  if (media.length > 0) return media.join(' · ')
  if (family === 'all') return 'Standard look, no sound'
  return family === 'gifted-sub' ? 'Uses your gift alerts' : 'Uses the default alert'
}

/** An event that has no alert of its own in any configuration. */
const UNKNOWN_EVENT = 'event'

/** The default alert is tried with an event that falls back on it. Gifted subs fall back on the gift alert first. */
export function testOf(config: LocalAlertConfig | undefined, family: AlertFamily): TestAlertRequest {
  if (family !== 'all') return { platform: 'twitch', eventType: family }
  const borrowing = generalAlertKinds.find(
    (kind) => !['all', 'gifted-sub'].includes(kind.family) && !(config && generalRule(config, kind.family)),
  )
  return { platform: 'twitch', eventType: borrowing?.family ?? UNKNOWN_EVENT }
}
