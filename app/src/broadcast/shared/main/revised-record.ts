import { inTurn } from '../../../base/core/in-turn.ts'
import type { Core } from '../../../base/core/main/index.ts'

export interface RevisedRecordOptions<State> {
  path: string
  /** In bytes. */
  largest: number
  /** What a creator has who never saved any. */
  empty(): State
  /** Each throws for what is none. */
  validate(input: unknown): State
  read(stored: unknown): State
  /** What is written of it, where that is something else. */
  stored?(state: State): unknown
  texts: { unreadable: string; changed: string }
}

/**
 * One creator's settings of the broadcast. Whoever saves them says which revision they have changed, so that no window takes
 * back what another one saved. What can't be read is never written over.
 */
export class RevisedRecord<State extends { revision: number }> {
  readonly #files: Core['files']
  readonly #options: RevisedRecordOptions<State>
  readonly #inTurn = inTurn()

  constructor(files: Core['files'], options: RevisedRecordOptions<State>) {
    this.#files = files
    this.#options = options
  }

  get(): Promise<State> {
    return this.#inTurn(() => this.#read())
  }

  /** Answers them with their new revision. `check` throws once they are no longer wanted. */
  save(input: unknown, check: () => void): Promise<State> {
    const { path, validate, stored = (state) => state, texts } = this.#options
    const wanted = validate(input)
    return this.#inTurn(async () => {
      check()
      const { revision } = await this.#read()
      check()
      if (revision !== wanted.revision) throw new Error(texts.changed)
      const saved = { ...wanted, revision: revision + 1 }
      await this.#files.writeCompact(path, stored(saved), check)
      check()
      return saved
    })
  }

  /** Lets the creator begin anew where their file can't be read. */
  renew(): Promise<void> {
    return this.#inTurn(() => this.#files.renew(this.#options.path, () => this.#read()))
  }

  async #read(): Promise<State> {
    const { path, largest, empty, read, texts } = this.#options
    const { state, value } = await this.#files.read(path, { largest })
    if (state === 'absent') return empty()
    try {
      if (state === 'read') return read(value)
    } catch {
      // What isn't theirs is kept like what can't be read.
    }
    throw new Error(texts.unreadable)
  }
}
