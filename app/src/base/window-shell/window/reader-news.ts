import type { BridgeStatus } from '../../core/status.ts'

/** Whether a chat's lines are read makes a difference; whether one has just come or is awaited makes none. */
function withoutLines({ readerHealth, ...rest }: BridgeStatus): string {
  const readers = Object.entries(readerHealth).map(([platform, { state, detail, stalled }]) => {
    const reads = state === 'waiting' || state === 'receiving'
    return reads ? [platform, stalled] : [platform, stalled, state, detail]
  })
  return JSON.stringify([rest, readers])
}

/** Says of a snapshot that it tells only of lines that came or are awaited, as most do in a busy chat. */
export function tellsOnlyOfLines(status: BridgeStatus, before: BridgeStatus | undefined): boolean {
  if (!before || JSON.stringify(status.readerHealth) === JSON.stringify(before.readerHealth)) return false
  return withoutLines(status) === withoutLines(before)
}
