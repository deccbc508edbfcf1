/**
 * Milliseconds until the clock's next full second. What changes every second changes then: drawing the page once for
 * all of it takes as long as for one line.
 */
export function untilFullSecond(): number {
  return 1000 - (Date.now() % 1000)
}
