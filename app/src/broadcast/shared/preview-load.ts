const SLOW_MS = 80
const FAST_MS = 30
const SLOW_IN_A_ROW = 3
const FAST_IN_A_ROW = 10
const EVERY_MS = 80
const LIMITED_MS = 250

/** Shows the studio's own picture less often while the computer struggles, so that a game has it easier. */
export class BroadcastPreviewLoad {
  #slow = 0
  #fast = 0
  #slowPreview = false
  #pressure = false

  get limited(): boolean {
    return this.#slowPreview || this.#pressure
  }

  get delayMs(): number {
    return this.limited ? LIMITED_MS : EVERY_MS
  }

  reset(): void {
    this.#slow = 0
    this.#fast = 0
    this.#slowPreview = false
    this.#pressure = false
  }

  systemPressure(active: boolean): void {
    this.#pressure = active === true
  }

  /** One picture took so long to come. */
  observe(requestMs: number): void {
    if (!Number.isFinite(requestMs) || requestMs < 0) return
    this.#slow = requestMs >= SLOW_MS ? this.#slow + 1 : 0
    this.#fast = requestMs < FAST_MS ? this.#fast + 1 : 0
    if (this.#slow >= SLOW_IN_A_ROW) this.#slowPreview = true
    if (this.#fast >= FAST_IN_A_ROW) this.#slowPreview = false
  }
}
