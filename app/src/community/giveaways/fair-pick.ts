/** Answers a whole number from 0 up to, but not including, `count`. */
export type Pick = (count: number) => number

const NUMBERS = 2 ** 32

/** Every number is equally likely, as long as all those of 32 bits are that `draw` answers. */
export function pickFrom(draw: () => number): Pick {
  return (count) => {
    let drawn: number
    // Beyond the last whole multiple of `count`, the lower numbers would come up more often.
    const fair = NUMBERS - (NUMBERS % count)
    do drawn = draw()
    while (drawn >= fair)
    return drawn % count
  }
}

/** Nobody can foresee it. It works in pages and in the main process. */
export const fairPick: Pick = pickFrom(() => crypto.getRandomValues(new Uint32Array(1))[0]!)
