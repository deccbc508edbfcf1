/** A pointer that hasn't moved for so long counts as gone. */
const POINTING_ENDS = 3000

export interface Pointing {
  readonly on: boolean
  /** For callers that learn of a pointer from other events than its movements. */
  set(on: boolean): void
}

/** Tells whether a pointer is over an element. While it is, nothing there should move, or a click would miss. */
export function watchPointing(place: HTMLElement, changed: (on: boolean) => void): Pointing {
  let pointing = false
  let resting: ReturnType<typeof setTimeout> | undefined

  function set(on: boolean): void {
    clearTimeout(resting)
    if (on) resting = setTimeout(set, POINTING_ENDS, false)
    if (pointing === on) return
    pointing = on
    changed(on)
  }

  place.addEventListener('pointermove', () => set(true), { passive: true })
  place.addEventListener('pointerleave', () => set(false), { passive: true })
  return {
    get on() {
      return pointing
    },
    set,
  }
}
