import { keepNewest } from '../../base/core/forget-oldest.ts'
import type { PlatformId } from '../../base/core/platforms.ts'

/** Milliseconds after its last sign of life until another computer reads a chat for sure. */
const LONGEST_GAP = 65_000
const MOST = 200

/**
 * What came to both computers while the other one read its chat. That one may have ended just before, and then nobody has
 * answered it: it waits here until this computer takes over, for about a minute.
 */
export class BetweenReaders<Thing extends { platform: PlatformId }> {
  readonly #kept = new Map<Thing, number>()

  keep(thing: Thing): void {
    keepNewest(this.#kept, thing, performance.now(), MOST)
  }

  /** Those of the chats that this computer reads by now, each once. */
  take(read: readonly PlatformId[]): Thing[] {
    const now = performance.now()
    const taken = [...this.#kept].filter(([{ platform }]) => read.includes(platform))
    for (const [thing] of taken) this.#kept.delete(thing)
    return taken.flatMap(([thing, at]) => (now - at <= LONGEST_GAP ? thing : []))
  }

  forget(): void {
    this.#kept.clear()
  }
}
