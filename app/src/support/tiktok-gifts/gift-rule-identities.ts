import { giftNameKey } from '../../chat/tiktok/gift-pictures.ts'
import type { LocalAlertRule } from '../alerts/local-alert-config.ts'
import { giftId, giftName, type TikTokGiftObservation } from './gift-sightings.ts'

/** Alerts that know a gift by its name alone, with the id that it turned out to have. The same list when none did. */
export function reconcileTikTokGiftRuleIdentities(
  rules: readonly LocalAlertRule[],
  observation: Pick<TikTokGiftObservation, 'name' | 'giftId'>,
): readonly LocalAlertRule[] {
  const detail = giftName(observation.name)
  const id = giftId(observation.giftId)
  const isMeant = (rule: LocalAlertRule) =>
    rule.platform.toLowerCase() === 'tiktok' &&
    rule.eventType.toLowerCase() === 'gift' &&
    !rule.giftId &&
    giftNameKey(rule.detail) === giftNameKey(detail)
  if (!detail || !id || !rules.some(isMeant)) return rules
  return rules.map((rule) => (isMeant(rule) ? { ...rule, detail, giftId: id } : rule))
}
