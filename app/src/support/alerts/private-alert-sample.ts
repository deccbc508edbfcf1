import { isPlatform, type PlatformId, platformNames } from '../../base/core/platforms.ts'
import { type AlertEvent, CONTROL_PLATFORM } from '../stream-events/alert-event.ts'
import type { AlertTarget } from './alert-cards.ts'
import { giftedSubDetail, tiktokGiftTitle } from './alert-family.ts'
import { isGeneralAlert, type LocalAlertConfig, type LocalAlertRule } from './local-alert-config.ts'
import { playedFields } from './played-alert.ts'
import { resolveLocalAlertRule } from './resolve-alert-rule.ts'

const VIEWER = 'Sample viewer'

type Sample = Pick<AlertEvent, 'platform' | 'eventType' | 'title' | 'giftName' | 'rewardGame'>

export interface SampleOptions {
  /** Makes it a gift of that size. */
  amount?: number | undefined
  /** For an alert of every platform. */
  platform?: PlatformId
}

const samples: Readonly<Record<string, Sample>> = {
  follow: { eventType: 'Follow', title: `${VIEWER} followed` },
  subscription: { eventType: 'Subscription', title: `${VIEWER} subscribed` },
  'gifted-sub': { eventType: 'Gift', title: `${VIEWER} gifted 5 subscriptions`, giftName: giftedSubDetail },
  raid: { eventType: 'Raid', title: `${VIEWER} is raiding with 25 viewers` },
  membership: { platform: 'youtube', eventType: 'Membership', title: `${VIEWER} became a member` },
  shoutout: { eventType: 'Creator Shoutout', title: `Go and see ${VIEWER}.` },
  purchase: { platform: 'Your shop', eventType: 'Purchase', title: `${VIEWER} bought a mug` },
  all: { eventType: 'Event', title: `${VIEWER} is here` },
  'points-wheel': {
    platform: CONTROL_PLATFORM,
    eventType: 'Points Wheel',
    title: 'Points Wheel',
    rewardGame: { kind: 'wheel', labels: ['Sample prize', 'Another prize'], selectedIndex: 0 },
  },
}

const gifts: Readonly<Record<string, { title(amount: number): string; usual: number; giftName?: string }>> = {
  twitch: { title: (bits) => `${VIEWER} cheered ${bits} Bits`, usual: 100, giftName: 'Bits' },
  kick: { title: (kicks) => `${VIEWER} sent ${kicks} KICKs`, usual: 100, giftName: 'Kicks' },
  youtube: { title: (dollars) => `${VIEWER} sent a $${dollars}.00 Super Chat`, usual: 5 },
  rumble: { title: (dollars) => `${VIEWER} sent a $${dollars}.00 Rant`, usual: 5 },
  tiktok: { title: () => tiktokGiftTitle('Rose'), usual: 1, giftName: 'Rose' },
}

/** An amount goes into the event only when it was asked for: without one, no size of the alert's plays. */
function giftSample(platform: string, detail: string, amount: number | undefined): AlertEvent {
  const { title, usual, giftName } = gifts[platform] ?? gifts.twitch!
  if (detail) {
    // What is paid in money comes one at a time, and "100 Bits" says by itself how many.
    const count = giftName ? '5' : 'a'
    const given = /^\d/.test(detail) ? detail : `${count} ${detail}`
    const words = platform === 'tiktok' ? tiktokGiftTitle(detail) : `${VIEWER} sent ${given}`
    return { eventType: 'Gift', title: words, giftName: detail }
  }
  const kind = platform === 'rumble' ? 'rant' : 'super-chat'
  return {
    eventType: 'Gift',
    title: title(amount ?? usual),
    ...(giftName && { giftName }),
    ...(amount && { giftQuantity: amount, giftCoins: 1, support: { kind, currency: 'USD', valueCents: amount * 100 } }),
  }
}

function redemptionSample(reward: string): AlertEvent {
  return { eventType: 'Channel Points', title: `${VIEWER} redeemed ${reward || 'a reward'}` }
}

function sampleEvent(
  { platform: own, eventType, detail }: AlertTarget,
  { amount, platform: sampled = 'twitch' }: SampleOptions = {},
): AlertEvent {
  const platform = isPlatform(own) ? own : sampled
  const giftedSubs = eventType === 'gift' && detail === giftedSubDetail
  const sample = giftedSubs ? samples['gifted-sub'] : samples[eventType]
  const others = eventType === 'channel-points' ? redemptionSample(detail) : giftSample(platform, detail, amount)
  const event = sample ?? others
  // What is no gift is told apart by a name in its title: most often that of a viewer.
  const senderName = sample && detail && !giftedSubs ? detail : VIEWER
  return {
    senderName,
    message: 'Private sample · no real event',
    platform: platformNames[platform],
    ...event,
    title: event.title?.replace(VIEWER, () => senderName),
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
  return {
    alert: { ...event, ...playedFields(event, rule, { sound, visual }) },
    guidance: notes.filter(Boolean).join(' '),
  }
}
