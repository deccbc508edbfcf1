/**
 * Now, in epoch milliseconds that only ever go forward while the app runs: computers set their clock in the middle of a
 * stream. For what is counted down or kept for a while; `Date` is for moments that somebody reads.
 */
export function steadyNow(): number {
  return Math.round(performance.timeOrigin + performance.now())
}

/** Smaller differences are the clocks' own unevenness. */
const LEAST_DIFFERENCE = 50
let ahead = 0

/** A steady moment as this computer's clock has it now, for a page that counts by that clock. */
export function onTheClock(steady: number): number {
  const now = Date.now() - steadyNow()
  if (Math.abs(now - ahead) >= LEAST_DIFFERENCE) ahead = now
  return steady + ahead
}
