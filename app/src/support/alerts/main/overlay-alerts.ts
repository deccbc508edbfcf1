/*
 * Turns a stream event into the alert that a browser source plays, together with a receipt of what
 * was configured and what was found. The creator's rule is resolved first, then its media and the
 * picture of a gift, and last a channel point reward's own look. Missing media doesn't stop the
 * alert; the receipt records it instead. Alert and receipt carry the same audit id, by which later
 * delivery reports find their trail.
 */
import { randomUUID } from 'node:crypto'
import type { UnknownRecord } from '../../../base/core/normalize.ts'
import {
  isTikTokGift,
  listedGiftCoins,
  resolveTikTokGiftImage,
  type TikTokGiftCatalogEntry,
  tikTokGiftImageUrl,
} from '../../../chat/tiktok/gift-pictures.ts'
import { auditIdOf } from '../../reliability-center/alert-delivery.ts'
import type { AlertReceipt } from '../../reliability-center/local-alert-reliability.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'
import { channelPointLocalPresentation, type RewardPresentation } from '../../stream-events/reward-look.ts'
import { isGeneralAlert, type LocalAlertAsset, type LocalAlertRule } from '../local-alert-config.ts'
import type { OverlayAlert } from '../overlay-alert.ts'
import { playedFields, rewardFields } from '../played-alert.ts'
import { resolveLocalAlertRule } from '../resolve-alert-rule.ts'
import { availableMedia } from './alert-media.ts'

/** What decides how an event looks and sounds: the creator's choices, and the pictures of gifts. */
export interface AlertChoices {
  rules: readonly LocalAlertRule[]
  assets: readonly LocalAlertAsset[]
  assetFolder: string
  gifts: readonly TikTokGiftCatalogEntry[]
  rewardLooks: readonly UnknownRecord[]
}

export interface PlayableAlert {
  alert: OverlayAlert
  receipt: AlertReceipt
}

/** Gives an event everything that a browser source needs to play it, and says what was found of it. */
export async function overlayAlertOf(event: AlertEvent, choices: AlertChoices): Promise<PlayableAlert> {
  const rule = resolveLocalAlertRule(event, choices.rules, choices.gifts)
  // A general gift alert can have this setting too, and plays for every platform.
  const showsGift = rule?.useTikTokGiftImage === true && isTikTokGift(event)
  const giftPicture = showsGift ? giftPictureOf(event, choices.gifts) : ''
  const media = await mediaOf(rule, choices)
  // Event 5 becomes 'alert-5'. An event without an id gets a random one, so that two of them don't
  // share a trail.
  const alertAuditId = auditIdOf(event.id ?? randomUUID())
  const presentation = await rewardPresentation(event, rule, choices)
  // False for other events and 0 for a gift without a known worth are both left out by the spread
  // below, so `listedCoins` is there only with a real number.
  const listedCoins = isTikTokGift(event) && listedGiftCoins(event, choices.gifts)
  // Later spreads win: the played fields replace those of the event, and the reward's fields
  // replace both.
  return {
    alert: {
      ...event,
      ...(listedCoins && { listedCoins }),
      alertAuditId,
      ...playedFields(event, rule, { ...media, giftPicture }),
      ...rewardFields(event, presentation),
    },
    receipt: {
      id: alertAuditId,
      platform: event.platform,
      type: event.eventType,
      ...(event.createdAt && { occurredAt: event.createdAt }),
      ruleMatched: rule !== undefined,
      soundConfigured: Boolean(rule?.soundAssetId),
      soundAvailable: media.sound !== undefined,
      visualConfigured: Boolean(rule?.visualAssetId) || showsGift,
      visualAvailable: media.visual !== undefined || giftPicture !== '',
    },
  }
}

function giftPictureOf(event: AlertEvent, gifts: readonly TikTokGiftCatalogEntry[]): string {
  // Only an event that was observed directly may bring its own picture. With none that passes, the
  // list of gifts is asked, as for the others.
  const observed = event.source === 'direct-tiktok' ? tikTokGiftImageUrl(event.giftImageUrl) : ''
  return observed || resolveTikTokGiftImage(event, gifts)
}

function mediaOf(rule: LocalAlertRule | undefined, { assets, assetFolder }: AlertChoices) {
  return availableMedia(assets, assetFolder, { sound: rule?.soundAssetId, visual: rule?.visualAssetId })
}

/** A reward's own sound and look give way only to media that the creator chose for this very reward. */
async function rewardPresentation(
  event: AlertEvent,
  rule: LocalAlertRule | undefined,
  choices: AlertChoices,
): Promise<RewardPresentation> {
  if (event.eventType !== 'Channel Points') return {}
  // A general match leaves this undefined, so its media doesn't count and the reward's own sound
  // may play. Otherwise the rule is resolved again without the general ones.
  const specific =
    rule && !isGeneralAlert(rule)
      ? resolveLocalAlertRule(
          event,
          choices.rules.filter((known) => !isGeneralAlert(known)),
          choices.gifts,
        )
      : undefined
  const { sound, visual } = await mediaOf(specific, choices)
  return channelPointLocalPresentation(event, choices.rewardLooks, {
    specificRule: specific !== undefined,
    soundAvailable: sound !== undefined,
    visualAvailable: visual !== undefined,
  })
}
