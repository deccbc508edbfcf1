export interface RendererRecoveryOptions {
  now(): number
  reload(reason: 'crashed' | 'unresponsive'): void
  /** Ends the hung page process; its end arrives as a crash and reloads the page. */
  restartUnresponsive(): void
  giveUp(): void
  setTimer(run: () => void, milliseconds: number): unknown
  clearTimer(timer: unknown): void
  limit?: number
  windowMs?: number
  unresponsiveMs?: number
}

export interface RendererRecovery {
  crashed(reason: string): void
  unresponsive(): void
  responsive(): void
  dispose(): void
  readonly recoveryCount: number
}

/** Brings a crashed or hung page back, but stops when it keeps failing, so that a lasting fault can't loop for ever. */
export function createRendererRecovery(options: RendererRecoveryOptions): RendererRecovery {
  const { limit = 3, windowMs = 600_000, unresponsiveMs = 30_000 } = options
  let recoveries: number[] = []
  let hangTimer: unknown
  let stopped = false

  function forgetHang(): void {
    if (hangTimer !== undefined) options.clearTimer(hangTimer)
    hangTimer = undefined
  }

  function recent(): number[] {
    return recoveries.filter((time) => options.now() - time < windowMs)
  }

  function permitted(): boolean {
    recoveries = recent()
    if (recoveries.length >= limit) {
      stopped = true
      options.giveUp()
      return false
    }
    recoveries.push(options.now())
    return true
  }

  return {
    crashed(reason) {
      forgetHang()
      if (stopped || reason === 'clean-exit') return
      if (permitted()) options.reload('crashed')
    },
    unresponsive() {
      if (stopped || hangTimer !== undefined) return
      hangTimer = options.setTimer(() => {
        hangTimer = undefined
        if (!stopped) options.restartUnresponsive()
      }, unresponsiveMs)
    },
    responsive: forgetHang,
    dispose() {
      stopped = true
      forgetHang()
    },
    get recoveryCount() {
      return recent().length
    },
  }
}
