import type { UnknownRecord } from '../../../base/core/normalize.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'

/** What later features add to `/events`, which every "Alerts & Giveaways" browser source asks for. */
export class EventAdditions {
  readonly #fields = new Map<string, (answer: UnknownRecord) => unknown>()
  readonly #gates: ((event: AlertEvent) => boolean | undefined)[] = []
  readonly #grounds: (() => unknown)[] = []

  /**
   * Adds a field beside the events, which a widget takes in before them. `read` gets what the service answered, an empty
   * record while it doesn't, and leaves the field out by answering nothing.
   */
  provideField(name: string, read: (answer: UnknownRecord) => unknown): void {
    this.#fields.set(name, read)
  }

  /**
   * Lets a feature decide on single events: true shows one, false keeps it off the stream, nothing leaves it to others.
   * `ground` holds something else once it decides otherwise than before, also on those that still wait.
   */
  provideGate(gate: (event: AlertEvent) => boolean | undefined, ground?: () => unknown): void {
    this.#gates.push(gate)
    if (ground) this.#grounds.push(ground)
  }

  get grounds(): unknown[] {
    return this.#grounds.map((ground) => ground())
  }

  fields(answer: UnknownRecord): UnknownRecord {
    return Object.fromEntries([...this.#fields].map(([name, read]) => [name, read(answer)]))
  }

  /** The first gate that has an opinion decides. */
  allows(event: AlertEvent): boolean | undefined {
    for (const gate of this.#gates) {
      const verdict = gate(event)
      if (verdict !== undefined) return verdict
    }
    return undefined
  }
}
