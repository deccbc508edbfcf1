import { boundedNumber, isRecord, record } from '../../base/core/normalize.ts'
import type { PlatformId } from '../../base/core/platforms.ts'
import { type SupportKind, subathonCapabilities, supportKinds } from '../support-feed/support-kinds.ts'
import { type SubValues, subValues } from '../support-feed/support-value.ts'

/** What one kind of support adds on one platform. */
export interface TimerRule {
  platform: PlatformId
  kind: SupportKind
  /** The seconds are for so many units. */
  per: number
  enabled: boolean
  seconds: number
}

export interface TimerSettings {
  initialMinutes: number
  maximumMinutes: number
  values: SubValues
  /** One for every platform and kind, always in the same order. */
  rules: TimerRule[]
}

export interface TimerOutput {
  /** "shared": on the project's "Alerts & Giveaways" page. "separate": on a browser source of its own. */
  source: 'shared' | 'separate'
  visible: boolean
}

/** Seven days. */
export const LONGEST_TIMER = 10_080
export const LONGEST_RULE = 86_400
const USUAL_MAXIMUM = 1_440
const USUAL_START = 60

const pairs = (Object.keys(subathonCapabilities) as PlatformId[]).flatMap((platform) =>
  subathonCapabilities[platform].map((kind) => ({ platform, kind })),
)

function ruleOf({ platform, kind }: (typeof pairs)[number], saved: readonly unknown[]): TimerRule {
  const { per, seconds: usual } = supportKinds[kind]
  const rule = record(saved.find((each) => isRecord(each) && each.platform === platform && each.kind === kind))
  const seconds = boundedNumber(rule.seconds, 0, LONGEST_RULE, usual)
  // Older files name the seconds for a hundred Bits or KICKs.
  const forHundred = (kind === 'bits' || kind === 'kicks') && rule.per === 100
  return { platform, kind, per, enabled: rule.enabled === true, seconds: forHundred ? seconds / 100 : seconds }
}

export function timerSettings(value?: unknown): TimerSettings {
  const { initialMinutes, maximumMinutes, values, rules } = record(value)
  const most = boundedNumber(maximumMinutes, 1, LONGEST_TIMER, USUAL_MAXIMUM)
  return {
    initialMinutes: boundedNumber(initialMinutes, 1, most, Math.min(USUAL_START, most)),
    maximumMinutes: most,
    values: subValues(values),
    rules: pairs.map((pair) => ruleOf(pair, Array.isArray(rules) ? rules : [])),
  }
}

/** TikTok's page tells of gifts alone, so nothing ever comes of this rule. */
export function neverComes({ platform, kind }: Pick<TimerRule, 'platform' | 'kind'>): boolean {
  return platform === 'tiktok' && kind === 'subscription'
}

/** The same rules switched on, each with the seconds that it has. */
export function allRulesOn(rules: readonly TimerRule[]): TimerRule[] {
  return rules.map((rule) => ({ ...rule, enabled: !neverComes(rule) }))
}

export function timerOutput(value: unknown): TimerOutput {
  const { source, visible } = record(value)
  return { source: source === 'separate' ? 'separate' : 'shared', visible: visible !== false }
}

export const minutesInMs = (minutes: number) => Math.round(minutes * 60_000)
