/*
 * Lays the timer's nested settings out as one flat record and builds the nested shape again from
 * it. Prices become plain fields, and each rule becomes a field under a joined key such as
 * "tiktok:subscription", which both directions make with the same helper.
 */
import type { PlatformId } from '../../base/core/platforms.ts'
import { type SupportKind, subathonCapabilities } from '../support-feed/support-kinds.ts'
import { type PriceKey, type SubValues, subValueFields } from '../support-feed/support-value.ts'
import type { TimerRule, TimerSettings } from './timer-settings.ts'

export type RuleKey = `${PlatformId}:${SupportKind}`

export interface RuleEdit {
  enabled: boolean
  seconds: number
}

/** The timer's settings as one flat record, with a field for each thing that the creator can change. */
export type TimerForm = Pick<TimerSettings, 'initialMinutes' | 'maximumMinutes'> &
  Pick<SubValues, 'enabled' | 'secondsPerCent' | PriceKey> &
  Record<RuleKey, RuleEdit>

/** The platforms as the form has them, with what each can send. */
export const ruleGroups = (['twitch', 'kick', 'youtube', 'tiktok', 'rumble'] as const).map((platform) => ({
  platform,
  kinds: subathonCapabilities[platform],
}))

const ruleKey = ({ platform, kind }: Pick<TimerRule, 'platform' | 'kind'>): RuleKey => `${platform}:${kind}`

export function timerForm({ initialMinutes, maximumMinutes, values, rules }: TimerSettings): TimerForm {
  // The version stays out of the form, and settingsOfForm writes its own when it builds the values
  // again.
  const { version: _version, ...table } = values
  const edits = rules.map((rule) => [ruleKey(rule), { enabled: rule.enabled, seconds: rule.seconds }])
  return { initialMinutes, maximumMinutes, ...table, ...(Object.fromEntries(edits) as Record<RuleKey, RuleEdit>) }
}

export function settingsOfForm(form: TimerForm): TimerSettings {
  const { initialMinutes, maximumMinutes, enabled, secondsPerCent } = form
  const prices = Object.fromEntries(subValueFields.map(({ key }) => [key, form[key]])) as Record<PriceKey, number>
  // Rules come out in the order of ruleGroups, whatever order timerForm was given. Each platform
  // and kind needs its entry in the form: a missing one spreads to nothing and leaves a rule
  // without enabled or seconds.
  const rules = ruleGroups.flatMap(({ platform, kinds }) =>
    kinds.map((kind) => ({ platform, kind, per: 1, ...form[ruleKey({ platform, kind })] })),
  )
  return { initialMinutes, maximumMinutes, values: { version: 2, enabled, secondsPerCent, ...prices }, rules }
}
