import type { GiveawayRevealStyle } from '../giveaway-reveal.ts'
import type { Reveal, RevealEvent } from './reveal-event.ts'
import { playShuffle, playSimple, playVault } from './reveal-shows.ts'
import { SurvivorShow } from './survivor-show.ts'

type Show = (event: RevealEvent, host: HTMLElement, seed: string) => Reveal

const playSurvivor: Show = (event, host, seed) => new SurvivorShow(event, host, seed)

const shows: Readonly<Record<Exclude<GiveawayRevealStyle, 'wheel'>, Show>> = {
  shuffle: playShuffle,
  vault: playVault,
  simple: playSimple,
  standing: playSurvivor,
  standingQuick: playSurvivor,
}

/** Plays any reveal but the wheel, in the place of whatever the host showed. Chance only says how it looks. */
export function startAlternativeReveal(event: RevealEvent, host: HTMLElement): Reveal {
  const { revealStyle = 'simple', showSeed = crypto.randomUUID() } = event
  const show = revealStyle === 'wheel' ? playSimple : shows[revealStyle]
  return show(event, host, showSeed)
}
