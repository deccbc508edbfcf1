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
   * is the same. When the file is damaged or deleted while the app runs, what was read last still holds, and is put back.
   */
  frozen?: true
  /** The file has no blanks or line breaks. */
  compact?: true
  /** What the creator reads when the file can't be read now, so that a change would lose what it holds. */
  unreadable: string
  /** What they read when another creator has taken over in the meantime. */
  creatorChanged: string
}

export interface StoredRecord<Value> {
  /** An empty record while the file can't be read; of a frozen one, what was read last. */
  value: Value
  /** "damaged": nothing will ever read this file. "locked": it is there, but can't be read now. */
  state: 'intact' | 'damaged' | 'locked'
  /** There is no file. */
  absent?: true
  /** The file had it once, and lost it while the app ran. */
  lost?: true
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
  /** By file, what a frozen record held last. */
  readonly #last = new Map<string, Value>()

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
  async look(creatorId?: string): Promise<StoredRecord<Value>> {
    const file = this.file(creatorId)
    const stored = await this.#core.files.readRecord(file, this.#stored)
    if (!this.#options.frozen) return stored
    const found = this.#recalled(file, stored)
    if (found.lost && file === this.file()) void this.change((saved) => saved).catch(() => {})
    return found
  }

  /** What a change builds on. */
  async read(creatorId?: string): Promise<StoredRecord<Value>> {
    const { files } = this.#core
    const file = this.file(creatorId)
    if (!this.#options.frozen) return this.#stored(await files.read(file))
    return this.#recalled(file, await files.readRecord(file, this.#stored, 0))
  }

  /** Changes the record in its turn, and answers what is saved now. The same value again is not written. */
  change(
    edit: (saved: Value) => Value | Promise<Value>,
    scope: AccountScope = this.#core.account.scope(),
  ): Promise<Value> {
    return this.inTurn(async () => {
      const { value, state, lost } = await this.read(scope.creatorId)
      if (state === 'locked') throw new Error(this.#options.unreadable)
      const next = await edit(value)
      if (next !== value || lost) await this.write(scope, next)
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

  /** Only for work that `inTurn` runs. What could never be read again isn't written. */
  async write(scope: AccountScope, value: Value): Promise<void> {
    const { files } = this.#core
    const { frozen, compact, unreadable } = this.#options
    // A frozen record is too large to be read twice, and comes from its own reader.
    if (!frozen && this.#stored({ state: 'read', value }).state !== 'intact') throw new Error(unreadable)
    const shown = { normalize: this.#stored, value: { value, state: 'intact' } }
    const file = this.file(scope.creatorId)
    const check = () => this.check(scope)
    await (compact ? files.writeCompact(file, value, check, shown) : files.write(file, value, check, shown))
    if (frozen) this.#last.set(file, value)
  }

  /** Throws when another creator has taken over. The same one with a new key goes on. */
  check({ creatorId }: AccountScope): void {
    if (this.#core.account.creatorId !== creatorId) throw new Error(this.#options.creatorChanged)
  }

  /** What a frozen record held last goes before what its file has lost meanwhile. */
  #recalled(file: string, found: StoredRecord<Value>): StoredRecord<Value> {
    const whole = found.state === 'intact' && !found.absent
    if (whole) this.#last.set(file, found.value)
    const last = this.#last.get(file)
    if (whole || last === undefined) return found
    return found.state === 'locked' ? { value: last, state: 'locked' } : { value: last, state: 'intact', lost: true }
  }

  readonly #stored = ({ state, value, damaged }: StoredJson): StoredRecord<Value> => {
    const { normalize, unread } = this.#options
    if (state === 'unreadable') return { value: normalize(unread), state: damaged ? 'damaged' : 'locked' }
    if (state === 'absent') return { value: normalize(undefined), state: 'intact', absent: true }
    try {
      return { value: normalize(value), state: 'intact' }
    } catch {
      return { value: normalize(unread), state: 'locked' }
    }
  }
}
