import { Writable } from 'node:stream'

export interface FakePipe extends Writable {
  /** What it has taken, in order. */
  taken: Buffer[]
  mostAtOnce: number
}

/**
 * An encoder's pipe. `takes` tells how many milliseconds it needs for each write, counted from 0. With `onTaken`, it keeps
 * nothing.
 */
export function fakePipe(takes: (write: number) => number = () => 0, onTaken?: (bytes: Buffer) => void): FakePipe {
  let pending = 0
  let writes = 0
  const pipe = new Writable({
    write(bytes: Buffer, _, done) {
      pending += 1
      pipe.mostAtOnce = Math.max(pipe.mostAtOnce, pending)
      if (onTaken) onTaken(bytes)
      else pipe.taken.push(Buffer.from(bytes))
      const time = takes(writes)
      writes += 1
      const take = () => {
        pending -= 1
        done()
      }
      if (time > 0) setTimeout(take, time)
      else take()
    },
  }) as FakePipe
  return Object.assign(pipe, { taken: [], mostAtOnce: 0 })
}
