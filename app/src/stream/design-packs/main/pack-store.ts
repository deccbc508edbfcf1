import { inTurn } from '../../../base/core/in-turn.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { isRecord } from '../../../base/core/normalize.ts'
import type { DesignPack } from '../design-pack.ts'
import { approvedPacks, comparePackVersions, verifyDesignPack } from './pack-file.ts'

const LARGEST_REGISTRY = 65_536

/** The texts of the installed pack files, by the packs' ids. */
type Installed = Readonly<Record<string, string>>
/** Throws once the change may not go on. */
type Check = () => void

/**
 * The packs that one creator has installed. Whatever isn't an approved pack any more, or was written by a newer release,
 * stops every change, and the file stays as it is.
 */
export class DesignPackStore {
  readonly #files: Pick<Core['files'], 'read' | 'writeCompact'>
  readonly #file: string
  readonly #appVersion: string
  readonly #catalogue: readonly DesignPack[]
  readonly #inTurn = inTurn()

  constructor(
    { files, host }: { files: Pick<Core['files'], 'read' | 'writeCompact'>; host: Pick<Core['host'], 'version'> },
    file: string,
    catalogue = approvedPacks,
  ) {
    this.#files = files
    this.#file = file
    this.#appVersion = host.version
    this.#catalogue = catalogue
  }

  status(): Promise<DesignPack[]> {
    return this.#inTurn(async () => Object.entries(await this.#read()).map(([id, text]) => this.#verify(id, text)))
  }

  /** Never an older version in place of a newer one. */
  async install(text: string, check: Check = () => {}): Promise<void> {
    const pack = verifyDesignPack(text, this.#appVersion, this.#catalogue)
    return this.#change(check, (installed) => {
      const before = installed[pack.id]
      if (before && comparePackVersions(pack.version, this.#verify(pack.id, before).version) < 0)
        throw new Error('A newer version is installed. Downgrades are not applied.')
      return { ...installed, [pack.id]: text }
    })
  }

  async remove(id: string, check: Check = () => {}): Promise<void> {
    if (!this.#catalogue.some((pack) => pack.id === id)) throw new Error('Choose an approved installed pack.')
    return this.#change(check, ({ [id]: _, ...others }) => others)
  }

  #change(check: Check, edit: (installed: Installed) => Installed): Promise<void> {
    return this.#inTurn(async () => {
      check()
      const installed = await this.#read()
      check()
      await this.#files.writeCompact(this.#file, { schemaVersion: 1, installed: edit(installed) }, check)
    })
  }

  async #read(): Promise<Installed> {
    const { state, value } = await this.#files.read(this.#file, { largest: LARGEST_REGISTRY })
    if (state === 'absent') return {}
    if (!isRecord(value) || value.schemaVersion !== 1 || !isRecord(value.installed))
      throw new Error('The installed pack registry could not be read. Existing files were left unchanged.')
    for (const [id, text] of Object.entries(value.installed)) this.#verify(id, text)
    return value.installed as Installed
  }

  #verify(id: string, text: unknown): DesignPack {
    const pack = typeof text === 'string' ? verifyDesignPack(text, this.#appVersion, this.#catalogue) : undefined
    if (pack?.id !== id) throw new Error('An installed pack could not be verified.')
    return pack
  }
}
