/** How smoothly the picture is composed. What isn't known is null. */
export interface BroadcastPaintPerformance {
  paintFps: number | null
  frameAgeMs: number | null
  bitmapTransferMaxMs: number | null
}

const WINDOW_MS = 1000
const LONGEST_WINDOW_MS = 10_000

const isTime = (value: number) => Number.isFinite(value) && value >= 0

/** Counts the pictures that are composed, and how long their pixels take to be handed over. */
export class BroadcastPaintProgress {
  #last: number | undefined
  #paints = 0
  #window: { from: number; paints: number } | undefined
  #fps: number | null = null
  #slowest: number | null = null
  #lastSlowest: number | null = null

  paint(at: number): void {
    if (!isTime(at) || at < (this.#last ?? 0)) return
    this.#last = at
    this.#paints += 1
    this.#window ??= { from: at, paints: this.#paints }
  }

  conversion(ms: number): void {
    if (isTime(ms)) this.#slowest = Math.max(this.#slowest ?? 0, ms)
  }

  /** Also ends the window that is being counted, once it is a second long. */
  snapshot(at: number): BroadcastPaintPerformance {
    if (!isTime(at) || this.#last === undefined || !this.#window || at < this.#last) {
      return { paintFps: null, frameAgeMs: null, bitmapTransferMaxMs: null }
    }
    const length = at - this.#window.from
    if (length >= WINDOW_MS) this.#endWindow(this.#window.paints, length, at)
    return { paintFps: this.#fps, frameAgeMs: at - this.#last, bitmapTransferMaxMs: this.#lastSlowest }
  }

  #endWindow(before: number, length: number, at: number): void {
    this.#fps = length <= LONGEST_WINDOW_MS ? ((this.#paints - before) * 1000) / length : null
    this.#window = { from: at, paints: this.#paints }
    this.#lastSlowest = this.#slowest
    this.#slowest = null
  }
}
