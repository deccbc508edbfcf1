import { BROADCAST_AUDIO_RATE } from '../../shared/sound.ts'

/** Sound is made in portions, so a single look tells little. */
const LOOKS = 20
/** A hundredth of a second: less than anybody notices between a picture and its sound. */
const LEAST = BROADCAST_AUDIO_RATE / 100

/**
 * A computer that is busy with a game leaves out moments of the mix. Each is too short to matter, but after an hour the
 * sound would be seconds ahead of the picture.
 */
export class LostTime {
  #looks = 0
  /** The smallest lag of these looks, in seconds. */
  #lag = Infinity
  /** How far the mix lags in any case. */
  #usual: number | undefined

  /** Compares the time that has passed with that of the mix, both in seconds. Answers how many frames have to be added. */
  look(passed: number, mixed: number): number {
    this.#lag = Math.min(this.#lag, passed - mixed)
    this.#looks += 1
    if (this.#looks < LOOKS) return 0
    const lag = this.#lag
    this.#looks = 0
    this.#lag = Infinity
    this.#usual ??= lag
    const lost = Math.round((lag - this.#usual) * BROADCAST_AUDIO_RATE)
    if (lost < LEAST) return 0
    this.#usual = lag
    return lost
  }
}
