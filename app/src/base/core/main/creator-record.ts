import { resolve } from 'node:path'
import { inTurn } from '../in-turn.ts'
import type { AccountScope } from './account.ts'
import type { Core } from './core.ts'
import type { StoredJson } from './json-files.ts'

export interface CreatorRecordOptions<Value> {
  /** The creator's file in the app's data folder, such as `goals/${creatorFileName(creatorId)}.json`. */
  file(creatorId: string): string
  /**
   * Makes a complete record of whatever the file holds; of `undefined`, an empty one. Throws where the file holds what
   * this release doesn't understand and mustn't guess at: it counts as locked then.
   */
  normalize(stored: unknown): Value
  /** Stands in for what a file holds that can't be read, where that differs from a creator who has none. */
  unread?: unknown
  /**
   * The record is large, and its values are never altered: a change builds on the one that is known, as long as the file
   * is the same.
   */
  frozen?: true
  /** What the creator reads when the file can't be read now, so that a change would lose what it holds. */
  unreadable: string
  /** What they read when another creator has taken over in the meantime. */
  creatorChanged: string
}

export interface StoredRecord<Value> {
  /** An empty record while the file can't be read. */
  value: Value
  /** "damaged": nothing will ever read this file. "locked": it is there, but can't be read now. */
  state: 'intact' | 'damaged' | 'locked'
}

/**
 * A record of which each creator has their own, in a JSON file. Changes run one after another, so that each builds on
 * what the one before it left, and none lands with another creator. A file that can't be read now is never replaced; a
 * damaged one is set aside beside the new one.
 */
export class CreatorRecord<Value> {
  readonly #core: Pick<Core, 'account' | 'files' | 'profile'>
  readonly #options: CreatorRecordOptions<Value>
  readonly #inTurn = inTurn()

  constructor(core: Pick<Core, 'account' | 'files' | 'profile'>, options: CreatorRecordOptions<Value>) {
    this.#core = core
    this.#options = options
  }

  file(creatorId = this.#core.account.creatorId): string {
    return resolve(this.#core.profile.userData, this.#options.file(creatorId))
  }

  /** To show it, as often as wanted. Never fails and waits for no change, so it may be a moment old. */
  async load(creatorId?: string): Promise<Value> {
    return (await this.look(creatorId)).value
  }

  /** What `load` answers, and how it came about. */
  look(creatorId?: string): Promise<StoredRecord<Value>> {
    return this.#core.files.readRecord(this.file(creatorId), this.#stored)
  }

  /** What a change builds on. */
  async read(creatorId?: string): Promise<StoredRecord<Value>> {
    const { files } = this.#core
    const file = this.file(creatorId)
    return this.#options.frozen ? files.readRecord(file, this.#stored, 0) : this.#stored(await files.read(file))
  }

  /** Changes the record in its turn, and answers what is saved now. The same value again is not written. */
  change(
    edit: (saved: Value) => Value | Promise<Value>,
    scope: AccountScope = this.#core.account.scope(),
  ): Promise<Value> {
    return this.inTurn(async () => {
      const { value, state } = await this.read(scope.creatorId)
      if (state === 'locked') throw new Error(this.#options.unreadable)
      const next = await edit(value)
      if (next !== value) await this.write(scope, next)
      return next
    }, scope)
  }

  /** Runs other work between two changes. It belongs to the scope's creator, and never begins for another. */
  inTurn<Result>(
    work: (scope: AccountScope) => Promise<Result>,
    scope: AccountScope = this.#core.account.scope(),
  ): Promise<Result> {
    return this.#inTurn(async () => {
      this.check(scope)
      return work(scope)
    })
  }

  /** Only for work that `inTurn` runs. */
  async write(scope: AccountScope, value: Value): Promise<void> {
    const shown = { normalize: this.#stored, value: { value, state: 'intact' } }
    await this.#core.files.write(this.file(scope.creatorId), value, () => this.check(scope), shown)
  }

  /** Throws when another creator has taken over. The same one with a new key goes on. */
  check({ creatorId }: AccountScope): void {
    if (this.#core.account.creatorId !== creatorId) throw new Error(this.#options.creatorChanged)
  }

  readonly #stored = ({ state, value, damaged }: StoredJson): StoredRecord<Value> => {
    const { normalize, unread } = this.#options
    if (state === 'unreadable') return { value: normalize(unread), state: damaged ? 'damaged' : 'locked' }
    try {
      return { value: normalize(value), state: 'intact' }
    } catch {
      return { value: normalize(unread), state: 'locked' }
    }
  }
}
