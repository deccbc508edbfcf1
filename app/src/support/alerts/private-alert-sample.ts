import { isPlatform, type PlatformId, platformNames } from '../../base/core/platforms.ts'
import { type AlertEvent, CONTROL_PLATFORM } from '../stream-events/alert-event.ts'
import type { AlertTarget } from './alert-cards.ts'
import { giftedSubDetail } from './alert-family.ts'
import { isGeneralAlert, type LocalAlertConfig, type LocalAlertRule } from './local-alert-config.ts'
import { playedFields } from './played-alert.ts'
import { resolveLocalAlertRule } from './resolve-alert-rule.ts'

const VIEWER = 'Sample viewer'

type Sample = Pick<AlertEvent, 'platform' | 'eventType' | 'giftName' | 'rewardGame'>

export interface SampleOptions {
  /** Makes it a gift of that size. */
  amount?: number | undefined
  /** For an alert of every platform. */
  platform?: PlatformId
}

const samples: Readonly<Record<string, Sample>> = {
  follow: { eventType: 'Follow' },
  subscription: { eventType: 'Subscription' },
  'gifted-sub': { eventType: 'Gift', giftName: giftedSubDetail },
  raid: { eventType: 'Raid' },
  membership: { platform: 'youtube', eventType: 'Membership' },
  shoutout: { eventType: 'Creator Shoutout' },
  purchase: { platform: 'Your shop', eventType: 'Purchase' },
  all: { eventType: 'Event' },
  'points-wheel': {
    platform: CONTROL_PLATFORM,
    eventType: 'Points Wheel',
    rewardGame: { kind: 'wheel', labels: ['Sample prize', 'Another prize'], selectedIndex: 0 },
  },
}

const usualGifts: Readonly<Record<string, string>> = { twitch: 'Bits', kick: 'Kicks', tiktok: 'Rose' }

/** An amount goes into the event only when it was asked for: without one, no size of the alert's plays. */
function giftSample(platform: string, detail: string, amount: number | undefined): AlertEvent {
  const giftName = detail || usualGifts[platform]
  const gift = { eventType: 'Gift', ...(giftName && { giftName }) }
  if (!amount || detail) return gift
  const kind = platform === 'rumble' ? 'rant' : 'super-chat'
  return { ...gift, giftQuantity: amount, giftCoins: 1, support: { kind, currency: 'USD', valueCents: amount * 100 } }
}

function sampleEvent(
  { platform: own, eventType, detail }: AlertTarget,
  { amount, platform: sampled = 'twitch' }: SampleOptions = {},
): AlertEvent {
  const platform = isPlatform(own) ? own : sampled
  const giftedSubs = eventType === 'gift' && detail === giftedSubDetail
  const sample = giftedSubs ? samples['gifted-sub'] : samples[eventType]
  const redeemed = { eventType: 'Channel Points', ...(detail && { giftName: detail }) }
  const others = eventType === 'channel-points' ? redeemed : giftSample(platform, detail, amount)
  return {
    // What is no gift is told apart by a name, most often that of a viewer.
    senderName: (sample && detail) || VIEWER,
    message: 'Private sample · no real event',
    platform: platformNames[platform],
    ...(sample ?? others),
  }
}

/** Those from which the alert takes what it lacks, and none that would play in its place. */
function moreGeneral(rule: LocalAlertRule, rules: readonly LocalAlertRule[]): LocalAlertRule[] {
  return rules.filter(
    (other) => other.id !== rule.id && !other.detail && (isGeneralAlert(other) || !isGeneralAlert(rule)),
  )
}

/** An alert with all that it takes from more general ones, as the stream plays it. */
export function playedRule(
  rule: LocalAlertRule,
  rules: readonly LocalAlertRule[],
  options?: SampleOptions,
): LocalAlertRule {
  return resolveLocalAlertRule(sampleEvent(rule, options), [rule, ...moreGeneral(rule, rules)]) ?? rule
}

/** An alert as the stream would play it for this rule, saved or not, with what the creator should know of it. */
export function privateAlertSample(
  draft: LocalAlertRule,
  { rules, assets }: Pick<LocalAlertConfig, 'rules' | 'assets'>,
  options?: SampleOptions,
) {
  const event = sampleEvent(draft, options)
  const rule = playedRule(draft, rules, options)
  const { soundAssetId, visualAssetId, volume, videoSoundEnabled, useTikTokGiftImage } = rule
  const sound = assets.find(({ id, kind }) => id === soundAssetId && kind === 'sound')
  const visual = assets.find(({ id, kind }) => id === visualAssetId && kind === 'visual')
  const notes = [
    'Illustrative sample only; provider event access and live delivery are not tested.',
    draft.platform !== 'all' &&
      'This saved rule uses its own platform; the sample selector applies to all-platform rules.',
    visualAssetId &&
      !visual &&
      'Saved visual is missing from the media library. Text fallback is used; choose the media again in the alert settings.',
    soundAssetId &&
      !sound &&
      'Saved sound is missing from the media library. Choose the sound again in the alert settings.',
    useTikTokGiftImage &&
      'Private samples use your saved visual or text; received TikTok gift artwork is not simulated.',
    volume === 0
      ? 'This alert is muted (volume 0).'
      : !sound && !videoSoundEnabled && 'No sound selected. This is a visual-only sample.',
    visual?.mimeType.startsWith('video/') && !videoSoundEnabled && 'Video sound is off.',
    'Your broadcasting software may capture preview audio; check its audio mix.',
  ]
  const { senderName: _nobody, ...shown } = event
  return {
    alert: { ...shown, title: `${VIEWER} · ${event.eventType}`, ...playedFields(event, rule, { sound, visual }) },
    guidance: notes.filter(Boolean).join(' '),
  }
}
