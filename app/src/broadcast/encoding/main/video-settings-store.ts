import { join } from 'node:path'
import { inTurn } from '../../../base/core/in-turn.ts'
import { type Core, creatorFileName } from '../../../base/core/main/index.ts'
import {
  type BroadcastVideoSettings,
  defaultBroadcastVideoSettings,
  readStoredBroadcastVideoSettings,
  storedBroadcastVideoSettings,
  validateBroadcastVideoSettings,
} from '../video-settings.ts'

const LARGEST_FILE = 8192
const unreadable = 'Saved video settings could not be read. The file was preserved.'

/** One creator's video settings. */
export class BroadcastVideoSettingsStore {
  readonly #files: Core['files']
  readonly #path: string
  readonly #inTurn = inTurn()

  constructor({ files, profile }: Pick<Core, 'files' | 'profile'>, creatorId: string) {
    this.#files = files
    this.#path = join(profile.userData, 'broadcast-video', creatorFileName(creatorId), 'broadcast-video.json')
  }

  get(): Promise<BroadcastVideoSettings> {
    return this.#inTurn(() => this.#read())
  }

  /** Answers them with their new revision. `check` throws once they are no longer wanted. */
  save(input: unknown, check: () => void): Promise<BroadcastVideoSettings> {
    const wanted = validateBroadcastVideoSettings(input)
    return this.#inTurn(async () => {
      check()
      const { revision } = await this.#read()
      check()
      if (revision !== wanted.revision) throw new Error('Video settings changed. Reopen settings before saving.')
      const saved = { ...wanted, revision: revision + 1 }
      await this.#files.writeCompact(this.#path, storedBroadcastVideoSettings(saved), check)
      check()
      return saved
    })
  }

  /** Lets the creator begin anew where their file can't be read. */
  renew(): Promise<void> {
    return this.#inTurn(() => this.#files.renew(this.#path, () => this.#read()))
  }

  async #read(): Promise<BroadcastVideoSettings> {
    const { state, value } = await this.#files.read(this.#path, { largest: LARGEST_FILE })
    if (state === 'absent') return defaultBroadcastVideoSettings()
    try {
      if (state === 'read') return readStoredBroadcastVideoSettings(value)
    } catch {
      // What isn't theirs is kept like what can't be read.
    }
    throw new Error(unreadable)
  }
}
