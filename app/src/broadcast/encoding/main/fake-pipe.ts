import { Writable } from 'node:stream'

export interface FakePipe extends Writable {
  /** What it has taken, in order. */
  taken: Buffer[]
  mostAtOnce: number
}

/** An encoder's pipe. `takes` tells how many milliseconds it needs for each write, counted from 0. */
export function fakePipe(takes: (write: number) => number = () => 0): FakePipe {
  let pending = 0
  const pipe = new Writable({
    write(bytes: Buffer, _, done) {
      pending += 1
      pipe.mostAtOnce = Math.max(pipe.mostAtOnce, pending)
      pipe.taken.push(Buffer.from(bytes))
      const time = takes(pipe.taken.length - 1)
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
