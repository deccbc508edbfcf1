import { keepNewest } from '../../base/core/forget-oldest.ts'
import type { PlatformId } from '../../base/core/platforms.ts'

const MOST = 200

/**
 * What came to both computers while the other one read its chat. That one may have ended just before, and then nobody has
 * answered it: it waits here until this computer takes over.
 */
export class BetweenReaders<Thing extends { platform: PlatformId }> {
  /** With the moment from which each is, by the service's time. */
  readonly #kept = new Map<Thing, number>()

  keep(thing: Thing, at = ''): void {
    keepNewest(this.#kept, thing, Date.parse(at), MOST)
  }

  /** What nobody has answered of the chats that this computer reads by now, each once. */
  take(answeredSince: Partial<Record<PlatformId, number>>): Thing[] {
    const taken = [...this.#kept].filter(([{ platform }]) => answeredSince[platform] !== undefined)
    for (const [thing] of taken) this.#kept.delete(thing)
    return taken.flatMap(([thing, at]) => (at >= answeredSince[thing.platform]! ? thing : []))
  }

  forget(): void {
    this.#kept.clear()
  }
}
