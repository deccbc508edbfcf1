import { fairPick } from './fair-pick.ts'
import { type GiveawayRevealStyle, isSoleSurvivor, standingQuickSpinSeconds } from './giveaway-reveal.ts'
import { LocalWheelEventBuffer } from './local-wheel-events.ts'
import type { LocalWheelEvent } from './wheel-event.ts'
import { calculateWheelLabelLayouts, wheelLandingRotation } from './wheel-geometry.ts'

const viewers = ['SampleViewer', 'WistoCrew', 'CommunityHero', 'PixelPal', 'KindStreamer', 'LuckyLlama']
const winner = 'CommunityHero'

/** A draw that never took place, for the creator's eyes alone. */
export function revealSample(revealStyle: GiveawayRevealStyle, now = Date.now()): LocalWheelEvent {
  const survivor = isSoleSurvivor(revealStyle)
  const entrants = survivor || revealStyle === 'wheel' ? viewers : viewers.slice(0, 3)
  const targetRotationDegrees = wheelLandingRotation(entrants, winner, fairPick)
  return {
    revealStyle,
    ...(survivor && { standingSpinSeconds: revealStyle === 'standingQuick' ? standingQuickSpinSeconds : 6 }),
    id: 0,
    entrants,
    winner,
    targetRotationDegrees,
    spinDurationSeconds: survivor ? 20 : 6,
    labelLayouts: calculateWheelLabelLayouts(entrants.length, targetRotationDegrees),
    createdAt: now,
  }
}

/** How many viewers a private test can pretend to have. */
export const crowdSizes = [10, 25, 50, 100] as const

/** The draw of a giveaway that nobody entered, with the times that a real one would have. */
export function crowdDraw(revealStyle: GiveawayRevealStyle, size: number, spinSeconds?: number): LocalWheelEvent {
  const entrants = Array.from({ length: size }, (_, place) => {
    const round = Math.floor(place / viewers.length)
    return `${viewers[place % viewers.length]}${round > 0 ? round + 1 : ''}`
  })
  const publication = { entrants, winner: entrants[fairPick(size)]!, revealStyle, ...(spinSeconds && { spinSeconds }) }
  return new LocalWheelEventBuffer().publish(publication)
}
