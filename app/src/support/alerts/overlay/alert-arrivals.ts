type TakeAlerts = (events: readonly unknown[]) => void

const takers = new Set<TakeAlerts>()

/** Lets the page's alert box play what another widget has read from a feed of its own. */
export function playAlerts(events: readonly unknown[]): void {
  for (const take of takers) take(events)
}

export function onAlertsToPlay(take: TakeAlerts): { end(): void } {
  takers.add(take)
  return { end: () => void takers.delete(take) }
}
