/** Answers a whole number from 0 up to, but not including, `count`. */
export type Pick = (count: number) => number

const NUMBERS = 2 ** 32

/** Every number is equally likely, and nobody can foresee it. It works in pages and in the main process. */
export const fairPick: Pick = (count) => {
  const drawn = new Uint32Array(1)
  // Beyond the last whole multiple of `count`, the lower numbers would come up more often.
  const fair = NUMBERS - (NUMBERS % count)
  do crypto.getRandomValues(drawn)
  while (drawn[0]! >= fair)
  return drawn[0]! % count
}
