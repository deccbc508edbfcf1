/** A pointer that has rested for so long points at nothing any more. */
const POINTING_ENDS = 3000

export interface Pointing {
  readonly on: boolean
  /** For what tells of a pointer beside its movements. */
  set(on: boolean): void
}

/** Knows whether somebody points into a place, where nothing may slide under their click. */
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
