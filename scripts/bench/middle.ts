/** The middle one of the measured values, which a single hiccup of the machine doesn't move. */
export function middle(values: readonly number[]): number {
  return values.toSorted((one, other) => one - other)[values.length >> 1]!
}
