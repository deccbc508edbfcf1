/** A quarter of a second, in frames. When more comes at once, the page was busy, and what is too late is left out. */
const MOST_QUEUED = 12_000
const LARGEST_BLOCK = 16_384
/** The clocks of two sound cards differ a little. Between these many waiting frames, a program is played as it comes. */
const FEW = 960
const MANY = 6000
/** Nobody hears it, and it makes up for more than any two clocks differ. */
const SLOWER = 0.998
const FASTER = 1.002

/** Plays the sound of another program without ever running away from it, however long a stream lasts. */
export class ProgramPlayer {
  /** One frame more on either side, since a sound between two frames is drawn from its neighbours. */
  readonly #ring = new Float32Array((MOST_QUEUED + 4) * 2)
  /** The place of the next frame. */
  #next = 0
  #queued = 0
  /** How far the sound is past that frame. */
  #past = 0

  /** False for what can't be played. */
  add(block: unknown): boolean {
    if (!(block instanceof ArrayBuffer)) return false
    const { byteLength } = block
    const frames = byteLength / 8
    if (!Number.isInteger(frames) || frames < 1 || byteLength > LARGEST_BLOCK) return false
    const samples = new Float32Array(block)
    if (!samples.every(Number.isFinite)) return false
    if (this.#queued + frames > MOST_QUEUED) this.#skip(this.#queued - MANY)
    for (let place = 0; place < samples.length; place += 1)
      this.#ring[(this.#next * 2 + this.#queued * 2 + place) % this.#ring.length] = samples[place]!
    this.#queued += frames
    return true
  }

  reset(): void {
    this.#queued = 0
    this.#past = 0
  }

  /** Fills what there is sound for. */
  play([left, right]: readonly Float32Array[]): void {
    const speed = this.#queued < FEW ? SLOWER : this.#queued > MANY ? FASTER : 1
    for (let place = 0; left && place < left.length && this.#queued > 0; place += 1) {
      left[place] = this.#sound(0)
      if (right) right[place] = this.#sound(1)
      this.#past += speed
      const passed = Math.min(Math.floor(this.#past), this.#queued)
      this.#past -= passed
      this.#skip(passed)
    }
    if (this.#queued === 0) this.reset()
  }

  #skip(frames: number): void {
    this.#queued -= frames
    this.#next = (this.#next + frames) % (this.#ring.length / 2)
  }

  #at(frame: number, channel: number): number {
    const known = Math.min(frame, this.#queued - 1)
    return this.#ring[((this.#next + known) * 2 + channel + this.#ring.length) % this.#ring.length]!
  }

  /** A curve through four frames, which keeps high tones where a straight line would dull them. */
  #sound(channel: number): number {
    const here = this.#at(0, channel)
    const t = this.#past
    if (t === 0) return here
    const before = this.#at(-1, channel)
    const after = this.#at(1, channel)
    const later = this.#at(2, channel)
    const rise = (after - before) / 2
    const bend = before - 2.5 * here + 2 * after - later / 2
    const twist = (later - before) / 2 + 1.5 * (here - after)
    return ((twist * t + bend) * t + rise) * t + here
  }
}
