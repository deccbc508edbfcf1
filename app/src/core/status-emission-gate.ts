import { isRecord } from './normalize.ts'

/** What changes with every poll or line of a chat shows nowhere by itself, so it never causes a push. */
function withoutReaderDiagnostics(snapshot: unknown): unknown {
  if (!isRecord(snapshot) || !isRecord(snapshot.readerHealth)) return snapshot
  const readers = Object.entries(snapshot.readerHealth).map(([platform, health]) => {
    if (!isRecord(health)) return [platform, health]
    const { diagnostics: _, lastMessageAt: __, ...shown } = health
    return [platform, shown]
  })
  return { ...snapshot, readerHealth: Object.fromEntries(readers) }
}

/** Lets a snapshot through only when it differs from the last one that it let through. */
export class StatusEmissionGate {
  #last = ''

  shouldEmit(snapshot: unknown): boolean {
    const body = JSON.stringify(withoutReaderDiagnostics(snapshot))
    if (body === this.#last) return false
    this.#last = body
    return true
  }

  reset(): void {
    this.#last = ''
  }
}
