import type { SelectionKey } from '../canvas-item.ts'

export type { SelectionKey }

/** The one thing that is selected. The canvas, the scene's list and the settings beside them all follow it. */
export class Selection {
  readonly #listeners: (() => void)[] = []
  #key: SelectionKey | undefined

  get key(): SelectionKey | undefined {
    return this.#key
  }

  /** Nothing clears it. */
  select(key: SelectionKey | undefined): void {
    if (key === this.#key) return
    this.#key = key
    for (const listener of this.#listeners) listener()
  }

  onChange(listener: () => void): void {
    this.#listeners.push(listener)
  }
}
