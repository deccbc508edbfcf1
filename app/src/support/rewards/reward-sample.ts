/*
 * Takes a reward card to the alert system in two ways: as the target under which its own sound and
 * picture are edited, and as a sample redemption to play. The sample fills the draft's words with
 * a made-up viewer, looks up the matching alert rule and its media, and lays the reward's
 * presentation over the result.
 */
import type { QuickTarget } from '../alerts/alert-draft.ts'
import { isGeneralAlert, type LocalAlertConfig, type LocalAlertRule } from '../alerts/local-alert-config.ts'
import { playedFields, rewardFields } from '../alerts/played-alert.ts'
import { resolveLocalAlertRule } from '../alerts/resolve-alert-rule.ts'
import type { AlertEvent } from '../stream-events/alert-event.ts'
import { channelPointLocalPresentation } from '../stream-events/reward-look.ts'
import { type ChannelPointCard, channelPointPreviewText } from './reward-cards.ts'
import { type ChannelPointAlertSetting, providerNames } from './reward-records.ts'

const VIEWER = 'NightOwl99'
const USUAL_COST = 500

/** The alert with the creator's own sound and picture for one reward. */
export function rewardTarget({ key, provider, rewardId, title }: ChannelPointCard): QuickTarget {
  return {
    platform: provider,
    eventType: 'channel-points',
    detail: title,
    key: `reward:${key}`,
    title: `Sound and picture of ${title}`,
    eyebrow: providerNames[provider].toUpperCase(),
    ruleId: '',
    giftId: rewardId,
    builtIn: false,
  }
}

/** A redemption as the stream would play it with this draft, saved or not. */
export function rewardSample(
  { provider, rewardId, title, cost, image }: ChannelPointCard,
  draft: ChannelPointAlertSetting,
  { rules, assets }: Pick<LocalAlertConfig, 'rules' | 'assets'>,
) {
  // A card with cost 0 uses 500 here, so that {cost} in the template doesn't show a zero.
  const event: AlertEvent = {
    platform: providerNames[provider],
    eventType: 'Channel Points',
    title: channelPointPreviewText(draft.template, { viewer: VIEWER, reward: title, cost: cost || USUAL_COST }),
    senderName: VIEWER,
    giftId: rewardId,
    giftName: title,
    ...(image && { profileImageUrl: image }),
  }
  const find = (id: string | undefined) => assets.find((asset) => asset.id === id)
  const mediaOf = (rule: LocalAlertRule | undefined) => ({
    sound: find(rule?.soundAssetId),
    visual: find(rule?.visualAssetId),
  })
  const rule = resolveLocalAlertRule(event, rules)
  // Resolved again without the general alerts, because only a rule made for this event counts as
  // specificRule; the first lookup may have found a general one.
  const specific = resolveLocalAlertRule(
    event,
    rules.filter((known) => !isGeneralAlert(known)),
  )
  const own = mediaOf(specific)
  // Sound and picture count as available only if the asset still exists. A rule that names a
  // deleted asset gives specificRule true but soundAvailable false.
  const presentation = channelPointLocalPresentation(event, [{ ...draft }], {
    specificRule: specific !== undefined,
    soundAvailable: own.sound !== undefined,
    visualAvailable: own.visual !== undefined,
  })
  // Later spreads win: the reward's fields replace those of the played rule, which replace those
  // of the event.
  return { ...event, ...playedFields(event, rule, mediaOf(rule)), ...rewardFields(event, presentation) }
}
