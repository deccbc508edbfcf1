import { join } from 'node:path'
import { isRecord } from '../normalize.ts'
import { normalizeSavedSettings, type SavedSettings, unpairedSettings } from '../saved-settings.ts'
import type { JsonFiles, StoredJson } from './json-files.ts'
import type { ProtectedStorage } from './protected-storage.ts'

export const creatorChanged = 'Creator changed.'

/** Holds the computer's saved record and the device key in it. See `SavedSettings` for who may replace the record. */
export class Settings {
  #saved: SavedSettings | undefined
  #replacement: Promise<void> | undefined
  #revealed = { from: '', key: '' }
  readonly #files: JsonFiles
  readonly #storage: ProtectedStorage
  readonly #folder: string

  constructor(files: JsonFiles, storage: ProtectedStorage, folder: string) {
    this.#files = files
    this.#storage = storage
    this.#folder = folder
  }

  get saved(): SavedSettings | undefined {
    return this.#saved
  }

  configPath(): string {
    return join(this.#folder, 'bridge.json')
  }

  /** Reads the file as it is; what an old record needs is the business of whoever owns those fields. */
  async load(): Promise<StoredJson['state']> {
    const { state, value } = await this.#files.read(this.configPath())
    this.#saved = isRecord(value) ? normalizeSavedSettings(value) : undefined
    return state
  }

  /** The device key, or an empty text when this computer has none that it can read. */
  token(): string {
    const encrypted = this.#saved?.encryptedToken ?? ''
    if (encrypted !== this.#revealed.from || !this.#revealed.key) {
      this.#revealed = { from: encrypted, key: this.#storage.reveal(encrypted) }
    }
    return this.#revealed.key
  }

  /**
   * Changes the record in place and saves it; a computer that has no record yet gets one. What is asked for while another
   * record is put in force changes that one, unless it is another creator's.
   */
  async change(fields: Partial<SavedSettings>): Promise<void> {
    const creatorId = this.#saved?.creatorId
    while (this.#replacement) await this.#replacement.catch(() => {})
    if (creatorId && this.#saved?.creatorId !== creatorId) throw new Error(creatorChanged)
    this.#saved ??= unpairedSettings()
    Object.assign(this.#saved, fields)
    await this.saveSaved()
  }

  async saveSaved(): Promise<void> {
    // While another record is being put in force, the old one must not land on top of it.
    while (this.#replacement) await this.#replacement.catch(() => {})
    if (this.#saved) await this.#files.write(this.configPath(), this.#saved)
  }

  /** Puts another record in force once it is safely written. When that fails, everything stays as it was. */
  async replace(next: SavedSettings): Promise<void> {
    while (this.#replacement) await this.#replacement.catch(() => {})
    const replacement = this.#files.write(this.configPath(), next).then(() => {
      this.#saved = next
    })
    this.#replacement = replacement
    try {
      await replacement
    } finally {
      this.#replacement = undefined
    }
  }
}
