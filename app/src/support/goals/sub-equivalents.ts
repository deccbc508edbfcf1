import { platformNames } from '../../base/core/platforms.ts'
import { holds, isFlag, listOf, oneOf, whole } from '../../base/core/saved-fields.ts'
import { countable } from '../support-feed/support-kinds.ts'
import type { Support } from '../support-feed/support-page.ts'

/** Less than one subscription, exactly: whole numbers as decimal text, in lowest terms. */
export interface SubFraction {
  numerator: string
  denominator: string
}

export const noFraction: Readonly<SubFraction> = { numerator: '0', denominator: '1' }

const NUMERATOR = /^(?:0|[1-9]\d{0,255})$/
const DENOMINATOR = /^[1-9]\d{0,255}$/
/** Progress whose exact form outgrows its field is cut to parts of this size. */
const SMALLEST_PART = 10n ** 12n
const LONGEST = 256

export function isSubFraction(value: unknown): value is SubFraction {
  const isText = (pattern: RegExp) => (text: unknown) => typeof text === 'string' && pattern.test(text)
  const checks = { numerator: isText(NUMERATOR), denominator: isText(DENOMINATOR) }
  return holds<SubFraction>(value, checks) && BigInt(value.numerator) < BigInt(value.denominator)
}

function divisor(one: bigint, other: bigint): bigint {
  let [larger, smaller] = [one, other]
  while (smaller > 0n) [larger, smaller] = [smaller, larger % smaller]
  return larger
}

/** Adds `units / per` of a subscription to what was carried so far. Nothing is ever rounded up. */
export function addEquivalent(
  carried: SubFraction | undefined,
  units: number,
  per: number,
): { whole: number; fraction: SubFraction } {
  const { numerator, denominator } = carried ?? noFraction
  const parts = BigInt(denominator) * BigInt(per)
  const sum = BigInt(numerator) * BigInt(per) + BigInt(units) * BigInt(denominator)
  const rest = sum % parts
  const common = divisor(parts, rest)
  const exact = { numerator: String(rest / common), denominator: String(parts / common) }
  const cut = { numerator: String((rest * SMALLEST_PART) / parts), denominator: String(SMALLEST_PART) }
  return { whole: Number(sum / parts), fraction: exact.denominator.length > LONGEST ? cut : exact }
}

/** For eyes and ears: cut to four decimals, so that it never reads as a whole subscription. */
export function equivalentProgress({ numerator, denominator }: SubFraction = noFraction): number {
  return Number((BigInt(numerator) * 10_000n) / BigInt(denominator)) / 10_000
}

/** Progress as people read and hear it: hundredths, cut. What floating point leaves over is no progress. */
export function hundredths(progress: number): number {
  return Math.floor(Math.round(progress * 1_000_000) / 10_000) / 100
}

/** What can be turned into subscriptions at a rate of the creator's. */
export const equivalentSources = [
  { platform: 'twitch', kind: 'bits', unit: 'Bits' },
  { platform: 'kick', kind: 'kicks', unit: 'KICKs' },
  { platform: 'tiktok', kind: 'coins', unit: 'coins' },
] as const

export type EquivalentSource = (typeof equivalentSources)[number]

export function sourceName({ platform, unit }: EquivalentSource): string {
  return `${platformNames[platform]} ${unit}`
}

export interface EquivalentRule {
  platform: EquivalentSource['platform']
  kind: EquivalentSource['kind']
  enabled: boolean
  unitsPerSub: number
}

const MOST_UNITS = 100_000_000

function isRule(value: unknown): value is EquivalentRule {
  const checks = {
    platform: oneOf(equivalentSources.map(({ platform }) => platform)),
    kind: oneOf(equivalentSources.map(({ kind }) => kind)),
    enabled: isFlag,
    unitsPerSub: whole(1, MOST_UNITS),
  }
  return (
    holds<EquivalentRule>(value, checks) &&
    equivalentSources.some(({ platform, kind }) => platform === value.platform && kind === value.kind)
  )
}

const isRules = listOf(equivalentSources.length, isRule, ({ platform }: EquivalentRule) => platform)

/** The rates as a creator saves them. */
export function equivalentRules(value: unknown): EquivalentRule[] {
  if (!isRules(value)) throw new Error('Enter a whole number from 1 to 100,000,000 for each rate that you use.')
  return (value as EquivalentRule[]).map(({ platform, kind, enabled, unitsPerSub }) => ({
    platform,
    kind,
    enabled,
    unitsPerSub,
  }))
}

/** Adds what the creator's rates make of support that is no subscription. */
export function convertSupport(
  rules: readonly EquivalentRule[] | undefined,
  platform: string,
  { kind, units, coins }: Support,
  carried: SubFraction | undefined,
): { whole: number; fraction: SubFraction | undefined } {
  const isGift = platform === 'tiktok' && kind === 'gift'
  const paid = isGift ? coins : units
  const rule = rules?.find((each) => each.platform === platform && each.kind === (isGift ? 'coins' : kind))
  if (!rule?.enabled || !countable(paid)) return { whole: 0, fraction: carried }
  return addEquivalent(carried, paid, rule.unitsPerSub)
}

const PRICE = /^(0|[1-9]\d{0,5})(?:\.(\d{1,2}))?$/

function cents(price: string): bigint {
  const found = PRICE.exec(price.trim())
  if (!found) throw new Error('Enter positive prices with up to two decimal places in the same currency.')
  return BigInt(found[1]!) * 100n + BigInt((found[2] ?? '').padEnd(2, '0'))
}

/** How many units are worth one subscription, by what a creator's viewers pay for both. */
export function calculateEquivalentUnits(subPrice: string, packagePrice: string, packageUnits: number): number {
  if (!countable(packageUnits)) throw new Error('Enter a whole-number package quantity.')
  const [sub, paid] = [cents(subPrice), cents(packagePrice)]
  if (sub === 0n || paid === 0n) throw new Error('Enter positive prices.')
  const units = (sub * BigInt(packageUnits) + paid - 1n) / paid
  if (units < 1n || units > MOST_UNITS) throw new Error('Calculated rate is outside the supported range.')
  return Number(units)
}
