import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import type { JsonFiles } from '../../../base/core/main/index.ts'
import { record, type UnknownRecord } from '../../../base/core/normalize.ts'

interface Journal {
  /** Part of the file's name; nothing while there are no receipts. */
  id: string | undefined
  text: string
}

const UUID = /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/
const EMPTY = '[]'

/**
 * The receipts of a counter, in a file of their own beside the counter's. A journal is never changed: other receipts go
 * into another one, and hold from the moment in which the counter's file names it.
 */
export class ReceiptJournal {
  readonly #files: JsonFiles
  readonly #name: string
  readonly #saved = new Map<string, Journal>()
  /** Folders in which no other journal is left. */
  readonly #tidy = new Set<string>()

  constructor(files: JsonFiles, name: string) {
    this.#files = files
    this.#name = name
  }

  /** The counter's record with its receipts. Throws when the journal that it names can't be read. */
  async join(folder: string, stored: unknown): Promise<UnknownRecord> {
    const { directReceiptsFile: id, ...fields } = record(stored)
    if (id === undefined) return fields
    if (typeof id !== 'string' || !UUID.test(id)) throw new Error('This is no journal.')
    const { state, value } = await this.#files.read(this.#file(folder, id))
    if (state !== 'read') throw new Error('The journal could not be read.')
    this.#saved.set(folder, { id, text: JSON.stringify(value) })
    return { ...fields, directReceipts: value }
  }

  /** Saves the counter's record through `write`, after its receipts where these have changed. */
  async save(folder: string, next: object, write: (fields: object) => Promise<void>): Promise<void> {
    const { directReceipts, ...fields } = next as UnknownRecord
    const saved = this.#saved.get(folder) ?? { id: undefined, text: EMPTY }
    const text = JSON.stringify(directReceipts ?? [])
    const id = text === EMPTY ? undefined : randomUUID()
    const journal = text === saved.text ? saved : { id, text }
    try {
      if (journal !== saved && id) await this.#files.writeCompact(this.#file(folder, id), directReceipts)
      await write(journal.id ? { ...fields, directReceiptsFile: journal.id } : fields)
    } catch (error) {
      if (journal !== saved && id) await this.#files.remove(this.#file(folder, id))
      throw error
    }
    this.#saved.set(folder, journal)
    if (journal !== saved) this.#tidy.delete(folder)
    if (!this.#tidy.has(folder)) await this.#removeOthers(folder, journal.id).catch(() => {})
  }

  #file(folder: string, id: string): string {
    return join(folder, `${this.#name}.${id}.json`)
  }

  /** The one before this, and what a run left that was cut off between two writes. */
  async #removeOthers(folder: string, id: string | undefined): Promise<void> {
    const ids = (await this.#files.names(folder))
      .filter((name) => name.startsWith(`${this.#name}.`) && name.endsWith('.json'))
      .map((name) => name.slice(this.#name.length + 1, -'.json'.length))
    const others = ids.filter((other) => UUID.test(other) && other !== id)
    await Promise.all(others.map((other) => this.#files.remove(this.#file(folder, other))))
    this.#tidy.add(folder)
  }
}
