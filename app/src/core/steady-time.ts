/**
 * Now, in epoch milliseconds that only ever go forward while the app runs: computers set their clock in the middle of a
 * stream. For what is counted down or kept for a while; `Date` is for moments that somebody reads.
 */
export function steadyNow(): number {
  return Math.round(performance.timeOrigin + performance.now())
}
