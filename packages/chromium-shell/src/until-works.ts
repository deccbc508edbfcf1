import { setTimeout as wait } from 'node:timers/promises'

const PATIENCE = 90_000

/** Tries something again and again until it gives a result. Whoever waits for a whole app waits for a busy machine. */
export async function untilWorks<Result>(
  what: string,
  attempt: () => Promise<Result | undefined>,
  pause = 50,
): Promise<Result> {
  let cause: unknown
  for (const end = Date.now() + PATIENCE; Date.now() < end; await wait(pause)) {
    try {
      const result = await attempt()
      if (result !== undefined) return result
    } catch (error) {
      cause = error
    }
  }
  throw new Error(`${what} did not come in time.`, { cause })
}
