export type InTurn = <Result>(work: () => Promise<Result>) => Promise<Result>

/** Runs one piece of work after another, in the order in which it was asked for. One that fails holds up none. */
export function inTurn(): InTurn {
  let last: Promise<unknown> = Promise.resolve()
  return (work) => {
    const result = last.then(work)
    last = result.catch(() => {})
    return result
  }
}
