/** Of its own width, in a second. Nobody under a game is in a hurry. */
const SPEED = 0.42
const NEAREST = 1.2
const FARTHEST = 5
const TRIES = 6
/** Who looks after the crowd looks so often. */
export const BEAT = 500
/** A walk ends so shortly before that look, together with others: each end by itself would cost the page a frame. */
const BEFORE_BEAT = 50

export interface Walk {
  from: number
  to: number
  /** In milliseconds, like all times here. */
  startsAt: number
  endsAt: number
  restsUntil: number
}

/** Where the crowd's members are and go. They take their time, stay off the edges and look for a free place. */
export class CrowdWalk {
  readonly #walks = new Map<number, Walk>()
  readonly #random: () => number
  #width = 0
  #size = 1

  constructor(random: () => number = Math.random) {
    this.#random = random
  }

  /** The stage's width and that of one member. */
  setRoom(width: number, size: number): void {
    this.#width = width
    this.#size = size
  }

  enter(slot: number, now: number): Walk {
    return this.#stand(
      slot,
      this.#freest(slot, () => this.#random() * this.#width),
      now,
    )
  }

  leave(slot: number): void {
    this.#walks.delete(slot)
  }

  at(slot: number, now: number): number {
    const walk = this.#walks.get(slot)
    if (!walk) return 0
    const { from, to, startsAt, endsAt } = walk
    const share = endsAt > startsAt ? Math.min(1, Math.max(0, (now - startsAt) / (endsAt - startsAt))) : 1
    return from + (to - from) * share
  }

  walks(slot: number, now: number): boolean {
    return now < (this.#walks.get(slot)?.endsAt ?? 0)
  }

  /** The member's next walk, once it has rested. */
  next(slot: number, now: number): Walk | undefined {
    if (now < (this.#walks.get(slot)?.restsUntil ?? 0)) return undefined
    const from = this.at(slot, now)
    const to = this.#freest(slot, () => {
      const far = (NEAREST + this.#random() * (FARTHEST - NEAREST)) * this.#size
      return this.#random() < 0.5 ? from - far : from + far
    })
    const beats = Math.ceil((Math.abs(to - from) / (SPEED * this.#size)) * (1000 / BEAT)) || 1
    const endsAt = now + beats * BEAT - BEFORE_BEAT
    return this.#keep(slot, { from, to, startsAt: now, endsAt, restsUntil: endsAt + this.#rest() })
  }

  /** It stands still where it is now. */
  stop(slot: number, now: number): Walk {
    return this.#stand(slot, this.at(slot, now), now)
  }

  #stand(slot: number, x: number, now: number): Walk {
    return this.#keep(slot, { from: x, to: x, startsAt: now, endsAt: now, restsUntil: now + this.#rest() })
  }

  #rest(): number {
    return 2000 + this.#random() * 6000
  }

  #keep(slot: number, walk: Walk): Walk {
    this.#walks.set(slot, walk)
    return walk
  }

  /** The one of a few places that is farthest from where the others are going. */
  #freest(slot: number, propose: () => number): number {
    const others = [...this.#walks].filter(([other]) => other !== slot).map(([, { to }]) => to)
    const edge = Math.min(this.#size * 0.6, this.#width / 2)
    let best = this.#width / 2
    let most = -1
    for (let attempt = 0; attempt < TRIES; attempt += 1) {
      const x = Math.min(this.#width - edge, Math.max(edge, propose()))
      const free = Math.min(this.#width, ...others.map((other) => Math.abs(other - x)))
      if (free <= most) continue
      best = x
      most = free
    }
    return best
  }
}
