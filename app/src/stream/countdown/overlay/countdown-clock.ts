let known = ''
let ahead = 0

/**
 * Now, for the page's countdown to this end: by the computer's clock as it stood when the page first heard of it. Setting the
 * clock in the middle of a countdown neither ends nor lengthens it.
 */
export function countdownNow(endsAt: string): number {
  if (endsAt !== known) {
    known = endsAt
    ahead = Date.now() - performance.now()
  }
  return performance.now() + ahead
}
