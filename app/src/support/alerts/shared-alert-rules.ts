import { list, record, text } from '../../base/core/normalize.ts'
import type { AlertTrigger } from '../../base/core/service-contract.ts'
import { giftNameKey } from '../../chat/tiktok/gift-pictures.ts'
import { isGeneralAlert, type LocalAlertRule } from './local-alert-config.ts'

/** What the service keeps of an alert: which event it is for. Its sound, picture and timing never leave the computer. */
export type SharedAlertRule = Pick<AlertTrigger, 'id' | 'platform' | 'eventType' | 'detail'>

const MOST_SHARED_RULES = 1000

export function normalizeSharedAlertRule(value: unknown): SharedAlertRule | undefined {
  const { id, platform, eventType, detail } = record(value)
  if (typeof id !== 'string' || !id) return undefined
  return {
    id: text(id, 100),
    platform: text(platform, 30) || 'all',
    eventType: text(eventType, 50) || 'all',
    detail: text(detail, 100),
  }
}

export function normalizeSharedAlertRules(value: unknown): SharedAlertRule[] {
  return list(value, MOST_SHARED_RULES, normalizeSharedAlertRule)
}

/** Only an alert for one platform and one event is known to the service; general ones are this computer's own. */
export function isIndividualTrigger({ id, platform, eventType }: SharedAlertRule): boolean {
  return !isGeneralAlert({ id }) && platform !== 'all' && eventType !== 'all'
}

/** What the service has to hear of a rule. */
export function alertTriggerOf({ id, platform, eventType, detail }: SharedAlertRule): AlertTrigger {
  return { id, platform, eventType, detail, sound: 'chime', graphicStyle: 'classic' }
}

/** Whether a rule is for the very event that both the computer and the service already know it for. */
export function unchangedConfirmedAlertTrigger(
  rule: SharedAlertRule,
  stored: readonly SharedAlertRule[],
  confirmed: readonly SharedAlertRule[],
): boolean {
  const same = (known: SharedAlertRule) =>
    known.id === rule.id &&
    known.platform === rule.platform &&
    known.eventType === rule.eventType &&
    known.detail === rule.detail
  return stored.some(same) && confirmed.some(same)
}

/** The rule for the event that the service names; everything that plays stays the computer's. */
function withSharedTrigger(rule: LocalAlertRule, { platform, eventType, detail }: SharedAlertRule): LocalAlertRule {
  const { giftId, ...others } = rule
  // The service may know the gift as the creator typed it, and the computer as TikTok writes it.
  const sameGift = giftNameKey(rule.detail) === giftNameKey(detail) && giftId !== undefined
  return { ...others, platform, eventType, detail, ...(sameGift && { giftId }) }
}

/** The rules that alerts are played by, each for the event that the service last confirmed. */
export function activeLocalSharedAlerts(
  rules: readonly LocalAlertRule[],
  confirmed: readonly SharedAlertRule[],
): LocalAlertRule[] {
  const triggers = new Map(confirmed.map((trigger) => [trigger.id, trigger]))
  return rules.map((rule) => {
    const trigger = triggers.get(rule.id)
    return trigger ? withSharedTrigger(rule, trigger) : rule
  })
}
