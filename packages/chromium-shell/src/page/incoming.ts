import { fromWire } from '../wire.ts'
import type { Letter } from './letter.ts'

/** Hands over the main process's letters in their order, although long bytes take a moment to be read. */
export class Incoming {
  readonly #take: (letter: Letter) => void
  /** The last letter that has to wait; absent while none does. */
  #waiting: Promise<void> | undefined

  constructor(take: (letter: Letter) => void) {
    this.#take = take
  }

  add(text: string): void {
    if (this.#waiting) this.#wait(text, [])
    else this.#take(fromWire(text) as Letter)
  }

  /** Resolves when the files are no longer needed. */
  async addWithFiles(text: string, files: readonly Blob[]): Promise<void> {
    const bytes = Promise.all(files.map((file) => file.arrayBuffer()))
    this.#wait(text, bytes)
    await bytes
  }

  #wait(text: string, bytes: ArrayBuffer[] | Promise<ArrayBuffer[]>): void {
    const turn = Promise.allSettled([this.#waiting]).then(async () => {
      const beside = await bytes
      if (this.#waiting === turn) this.#waiting = undefined
      this.#take(fromWire(text, beside) as Letter)
    })
    this.#waiting = turn
  }
}
