type TakeAlerts = (events: readonly unknown[], revised: unknown) => void

const takers = new Set<TakeAlerts>()

/**
 * Lets the page's alert box play what another widget has read from a feed of its own. `revised`: what has changed of those
 * that it took before.
 */
export function playAlerts(events: readonly unknown[], revised: unknown): void {
  for (const take of takers) take(events, revised)
}

export function onAlertsToPlay(take: TakeAlerts): { end(): void } {
  takers.add(take)
  return { end: () => void takers.delete(take) }
}
