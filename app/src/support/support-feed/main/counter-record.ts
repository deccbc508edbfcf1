import { dirname, join } from 'node:path'
import { type InTurn, inTurn } from '../../../base/core/in-turn.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { type AccountScope, type Core, creatorFileName, type StoredJson } from '../../../base/core/main/index.ts'
import { ReceiptJournal } from './receipt-journal.ts'

export interface CounterRecordOptions<State> {
  /** The file's name in the folder of each creator's overlays. */
  file: string
  /**
   * Makes the state of what the file holds; of `undefined`, a new one. Throws when it is no state: with the sentence for a
   * creator whose change would have left one that can't be read again.
   */
  read(stored: unknown): State
  /** What the creator reads when their file can't be read. It is never replaced by a new state. */
  unreadable: string
  /** What they read when another creator has taken over in the meantime. */
  creatorChanged: string
  /** Keeps `directReceipts` of the state in files of this name, so that its own file stays small. */
  journal?: string
}

interface Held<State> {
  state: State
  /** What is saved, to tell whether a change changed anything; empty when the state waits to be saved. */
  saved: string
}

const exists = ({ state }: StoredJson) => state !== 'absent'

/**
 * What one counter has counted, for each creator. The file is read once; from then on the state in memory holds, and the
 * file follows it: a change is saved as a whole before anybody sees it, or not at all, and only if it can be read again.
 * Changes run one after another.
 */
export class CounterRecord<State extends object> {
  /** Another state holds from now on. */
  readonly changed = new Listeners<{ creatorId: string; state: State }>()
  readonly #core: Pick<Core, 'account' | 'files' | 'profile'>
  readonly #options: CounterRecordOptions<State>
  readonly #journal: ReceiptJournal | undefined
  readonly #held = new Map<string, Held<State>>()
  readonly #inTurn: InTurn = inTurn()

  constructor(core: Pick<Core, 'account' | 'files' | 'profile'>, options: CounterRecordOptions<State>) {
    this.#core = core
    this.#options = options
    this.#journal = options.journal ? new ReceiptJournal(core.files, options.journal) : undefined
  }

  file(creatorId = this.#core.account.creatorId): string {
    const { userData } = this.#core.profile
    return join(userData, 'overlay-studio-profiles', creatorFileName(creatorId), this.#options.file)
  }

  /** The state that holds now; nothing before it was first read. */
  held(creatorId = this.#core.account.creatorId): State | undefined {
    return this.#held.get(creatorId)?.state
  }

  /**
   * The same for the stream, whose pages outlive a restart of the app: until it was read, they would take down what they
   * show. Nothing while it can't be read, nor of a creator who has never counted.
   */
  async shown(): Promise<State | undefined> {
    const held = this.held()
    const { creatorId } = this.#core.account
    if (held || !creatorId) return held
    const isThere = await this.#core.files.readRecord(this.file(creatorId), exists)
    return isThere ? this.snapshot(creatorId).catch(() => undefined) : undefined
  }

  /** The state that holds now. Waits for no change. */
  async snapshot(creatorId = this.#core.account.creatorId): Promise<State> {
    return (await this.#load(creatorId)).state
  }

  /** The state after every change that was asked for before. */
  get(creatorId = this.#core.account.creatorId): Promise<State> {
    return this.#inTurn(() => this.snapshot(creatorId))
  }

  /**
   * Changes the state in its turn, and answers what is saved then. `edit` makes a new state and leaves the old one as it
   * is. What it throws, and what `check` throws at any moment before the file is replaced, leaves everything as it was.
   */
  change(
    edit: (state: State) => State | Promise<State>,
    { creatorId }: Pick<AccountScope, 'creatorId'> = this.#core.account,
    check: () => void = () => {},
  ): Promise<State> {
    const checkAll = () => {
      if (!creatorId || this.#core.account.creatorId !== creatorId) throw new Error(this.#options.creatorChanged)
      check()
    }
    return this.#inTurn(async () => {
      checkAll()
      const held = await this.#load(creatorId)
      const next = await edit(held.state)
      const text = JSON.stringify(next)
      if (text === held.saved) return held.state
      this.#options.read(JSON.parse(text))
      checkAll()
      await this.#save(creatorId, next, checkAll)
      this.#hold(creatorId, { state: next, saved: text })
      return next
    })
  }

  /** Goes on with a state that could not be saved. The next change saves it too. */
  hold(creatorId: string, state: State): void {
    this.#hold(creatorId, { state, saved: '' })
  }

  #hold(creatorId: string, held: Held<State>): void {
    this.#held.set(creatorId, held)
    void this.changed.tell({ creatorId, state: held.state })
  }

  async #load(creatorId: string): Promise<Held<State>> {
    const known = this.#held.get(creatorId)
    if (known) return known
    const state = await this.#read(creatorId)
    // Two may have read it at once, and one of them may have changed it since.
    const held = this.#held.get(creatorId)
    if (held) return held
    this.#hold(creatorId, { state, saved: JSON.stringify(state) })
    return this.#held.get(creatorId)!
  }

  async #read(creatorId: string): Promise<State> {
    const { read, unreadable } = this.#options
    const file = this.file(creatorId)
    const stored = await this.#core.files.read(file)
    if (stored.state === 'unreadable') throw new Error(unreadable)
    if (stored.state === 'absent') return read(undefined)
    try {
      return read(this.#journal ? await this.#journal.join(dirname(file), stored.value) : stored.value)
    } catch {
      throw new Error(unreadable)
    }
  }

  #save(creatorId: string, next: State, check: () => void): Promise<void> {
    const file = this.file(creatorId)
    const write = (fields: object) => this.#core.files.writeCompact(file, fields, check)
    return this.#journal ? this.#journal.save(dirname(file), next, write) : write(next)
  }
}
