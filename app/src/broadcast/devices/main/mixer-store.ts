import { join } from 'node:path'
import { inTurn } from '../../../base/core/in-turn.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { type BroadcastMixerState, emptyBroadcastMixer, validateBroadcastMixer } from '../mixer.ts'

const LARGEST_FILE = 32_768

/** Readable, as earlier releases named it. A star may stand in no file name on Windows. */
function folderOf(creatorId: string): string {
  return `creator-${encodeURIComponent(creatorId).replaceAll('*', '%2A')}`
}

/** One creator's mix. What can't be read is never written over. */
export class BroadcastMixerStore {
  readonly #files: Core['files']
  readonly #path: string
  readonly #inTurn = inTurn()

  constructor({ files, profile }: Pick<Core, 'files' | 'profile'>, creatorId: string) {
    this.#files = files
    this.#path = join(profile.userData, 'broadcast-mixer', folderOf(creatorId), 'broadcast-mixer.json')
  }

  get(): Promise<BroadcastMixerState> {
    return this.#inTurn(() => this.#read())
  }

  /** Answers it with its new revision. `check` throws once it is no longer wanted. */
  save(input: BroadcastMixerState, check: () => void): Promise<BroadcastMixerState> {
    const wanted = validateBroadcastMixer(input)
    return this.#inTurn(async () => {
      check()
      const { revision } = await this.#read()
      check()
      if (revision !== wanted.revision)
        throw new Error('Audio Mixer changed in another window. Reload its settings before saving.')
      const saved = { ...wanted, revision: revision + 1 }
      await this.#files.writeCompact(this.#path, saved, check)
      return saved
    })
  }

  /** Lets the creator begin anew where their file can't be read. */
  renew(): Promise<void> {
    return this.#inTurn(() => this.#files.renew(this.#path, () => this.#read()))
  }

  async #read(): Promise<BroadcastMixerState> {
    const { state, value } = await this.#files.read(this.#path, { largest: LARGEST_FILE })
    if (state === 'absent') return emptyBroadcastMixer()
    try {
      if (state === 'read') return validateBroadcastMixer(value)
    } catch {
      // A mix that isn't one is kept like what can't be read.
    }
    throw new Error('Audio Mixer settings could not be read. Saved data was preserved.')
  }
}
