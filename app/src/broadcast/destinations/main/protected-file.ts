import type { Core } from '../../../base/core/main/index.ts'

export const storageUnavailable = 'Windows protected storage is unavailable.'
const nothingSaved = `${storageUnavailable} No key was saved.`

export interface ProtectedFileOptions {
  readonly core: Pick<Core, 'files' | 'storage'>
  readonly path: string
  /** Throws once the file's creator no longer broadcasts. */
  check(): void
  /** In bytes. */
  readonly largest: number
}

/** One creator's secrets in a file that only this user on this computer can read. They never touch the disk in the clear. */
export class ProtectedFile<Value> {
  readonly #options: ProtectedFileOptions
  readonly #validate: (value: unknown) => Value

  constructor(options: ProtectedFileOptions, validate: (value: unknown) => Value) {
    this.#options = options
    this.#validate = validate
  }

  get available(): boolean {
    return this.#options.core.storage.available()
  }

  /** Nothing when there is no file. Throws the sentence when it can't be read or holds anything wrong; its bytes stay. */
  async read(sentence: string): Promise<Value | undefined> {
    const { core, path, check, largest } = this.#options
    check()
    const { state, value } = await core.files.read(path, {
      largest,
      parse: (body) => this.#validate(JSON.parse(core.storage.reveal(body.toString('base64')))),
    })
    check()
    if (state === 'unreadable') throw new Error(sentence)
    return value as Value | undefined
  }

  /** Lets the creator begin anew where it can't be read. Without protected storage that may pass. */
  async renew(): Promise<void> {
    const { core, path, check } = this.#options
    check()
    if (!this.available) throw new Error(storageUnavailable)
    await core.files.renew(path, () => this.read(storageUnavailable))
  }

  async write(value: Value): Promise<void> {
    const { core, path, check } = this.#options
    check()
    if (!this.available) throw new Error(nothingSaved)
    await core.files.writeParts(path, [Buffer.from(core.storage.protect(JSON.stringify(value)), 'base64')], check)
    check()
  }
}
