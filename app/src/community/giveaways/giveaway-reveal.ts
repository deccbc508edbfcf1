/** How a drawn winner is shown on stream. */
export const giveawayRevealStyles = ['wheel', 'shuffle', 'vault', 'simple', 'standing', 'standingQuick'] as const
export type GiveawayRevealStyle = (typeof giveawayRevealStyles)[number]

const INTRO_SECONDS = 2
const OUTRO_SECONDS = 2
export const standingFinalSpinSeconds = 30
export const standingQuickSpinSeconds = 1.5
/** Four hours. */
export const standingMaximumSeconds = 14_400
const SHORTEST_REVEAL = 6
/** How long a spin can take, in seconds, as the service offers it. */
export const spinTimes = [6, 10, 15, 20] as const
const survivorSpinTimes: readonly number[] = [standingQuickSpinSeconds, ...spinTimes]

export function validReveal(value: unknown): GiveawayRevealStyle {
  const style = giveawayRevealStyles.find((each) => each === value)
  if (!style) throw new Error('Choose wheel, name shuffle, prize vault, simple reveal or a Sole Survivor style.')
  return style
}

/** An elimination: a spin for each entry, and the last name left wins without a claim. */
export function isSoleSurvivor(style: unknown): boolean {
  return style === 'standing' || style === 'standingQuick'
}

export function standingSpinSeconds(value: unknown): number {
  const seconds = Number(value)
  return survivorSpinTimes.includes(seconds) ? seconds : SHORTEST_REVEAL
}

/** How long a whole elimination takes. */
export function standingRevealSeconds(sliceCount: unknown, spinSeconds: unknown): number {
  const slices = Math.floor(Number(sliceCount)) || 0
  const spins = Math.max(0, slices - 1)
  const spinning = spins > 0 ? standingSpinSeconds(spinSeconds) * (spins - 1) + standingFinalSpinSeconds : 0
  const seconds = Math.ceil(INTRO_SECONDS + spinning + OUTRO_SECONDS)
  return Math.min(standingMaximumSeconds, Math.max(SHORTEST_REVEAL, seconds))
}
