type Listener = (held: boolean) => void

const listeners = new Set<Listener>()
let holds = 0

/** Something else on the page has the viewers' attention: the alert on screen ends, and the next ones wait. */
export function holdAlerts(): { end(): void } {
  let ended = false
  holds += 1
  if (holds === 1) for (const listener of listeners) listener(true)
  return {
    end() {
      if (ended) return
      ended = true
      holds -= 1
      if (holds === 0) for (const listener of listeners) listener(false)
    },
  }
}

export const alertsAreHeld = () => holds > 0

export function onAlertsHeld(listener: Listener): { end(): void } {
  listeners.add(listener)
  return { end: () => void listeners.delete(listener) }
}
