/*
 * Puts the length of an elimination into words: how long each spin takes, and an estimate for the
 * whole reveal. `soleSurvivorSummary` settles the spin time first and bases both sentences on it.
 */
import {
  type GiveawayRevealStyle,
  standingFinalSpinSeconds,
  standingQuickSpinSeconds,
  standingRevealSeconds,
  standingSpinSeconds,
} from './giveaway-reveal.ts'

const EXAMPLE = 50

/** "4 min 32 s"; never in hours. */
export function soleSurvivorLength(seconds: number): string {
  // Rounding comes before the split into minutes: 59.6 becomes 60 and reads "1 min", not "60 s".
  // Anything below zero counts as 0.
  const whole = Math.max(0, Math.round(seconds))
  const minutes = Math.floor(whole / 60)
  const left = whole % 60
  if (minutes === 0) return `${whole} s`
  return left === 0 ? `${minutes} min` : `${minutes} min ${left} s`
}

/** How fast an elimination goes, and how long it takes with the entries that there are now. */
export function soleSurvivorSummary(
  style: GiveawayRevealStyle,
  entries: number,
  spinSeconds: unknown,
): { speed: string; estimate: string } {
  const quick = style === 'standingQuick'
  // The quick style has a fixed spin time and ignores the giveaway's own setting.
  const spin = quick ? standingQuickSpinSeconds : standingSpinSeconds(spinSeconds)
  const lengthWith = (slices: number) => soleSurvivorLength(standingRevealSeconds(slices, spin))
  const last = `The final spin takes ${standingFinalSpinSeconds} seconds.`
  return {
    speed: quick
      ? `Each spin takes ${spin} seconds. ${last}`
      : `Each spin uses your giveaway spin time (${spin} seconds). ${last}`,
    estimate:
      entries > 1
        ? `With ${entries} entries now, the reveal takes about ${lengthWith(entries)}.`
        : `For example, ${EXAMPLE} entries take about ${lengthWith(EXAMPLE)}. The estimate updates once people enter.`,
  }
}
