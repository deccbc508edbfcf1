/** Tells whether the page is on air. `sequence` counts the reports of this page. */
export type SendOnAir = (active: boolean, sequence: number, refresh: boolean) => unknown

const OBS_EVENT = 'obsSourceActiveChanged'

/**
 * Reports whenever this page comes on air or leaves it. OBS Studio says so itself, and its studio preview must not count.
 * Other software only shows and hides the page.
 */
export class OnAirReports {
  readonly #send: SendOnAir
  readonly #scope: Window
  readonly #hasProgramEvents: boolean
  readonly #reloaded: boolean
  /** What OBS said last. */
  #program: boolean | undefined
  #active: boolean | undefined
  #sequence = 0
  #wasOnAir = false
  #closed = false

  constructor(send: SendOnAir, scope: Window) {
    this.#send = send
    this.#scope = scope
    this.#hasProgramEvents = 'obsstudio' in scope
    const [navigation] = scope.performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
    this.#reloaded = navigation?.type === 'reload'
    scope.addEventListener(OBS_EVENT, this.#hearProgram)
    scope.document.addEventListener('visibilitychange', this.#look)
    scope.addEventListener('pagehide', this.close)
    this.#look()
  }

  readonly close = (): void => {
    if (this.#closed) return
    this.#report(false)
    this.#closed = true
    this.#scope.removeEventListener(OBS_EVENT, this.#hearProgram)
    this.#scope.document.removeEventListener('visibilitychange', this.#look)
    this.#scope.removeEventListener('pagehide', this.close)
  }

  readonly #hearProgram = (event: Event): void => {
    const active = (event as CustomEvent<{ active?: unknown } | null>).detail?.active
    if (typeof active !== 'boolean') return
    this.#program = active
    this.#look()
  }

  readonly #look = (): void => {
    const shown = !this.#scope.document.hidden
    if (this.#program !== undefined) this.#report(this.#program && shown)
    else if (!this.#hasProgramEvents) this.#report(shown)
  }

  #report(active: boolean): void {
    if (this.#closed || active === this.#active) return
    this.#active = active
    const refresh = this.#reloaded && !this.#wasOnAir
    this.#wasOnAir ||= active
    this.#sequence += 1
    this.#send(active, this.#sequence, refresh)
  }
}
