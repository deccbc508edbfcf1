import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { type InTurn, inTurn } from '../../../base/core/in-turn.ts'
import { creatorFileName, type JsonFiles } from '../../../base/core/main/index.ts'
import { isRecord, record } from '../../../base/core/normalize.ts'
import { type CrowdSettings, tavrinSettings } from '../crowd-settings.ts'
import type { RememberedEntry } from '../remembered-looks.ts'

const LARGEST_SETTINGS = 4096
const settingsUnreadable = 'Saved tavrin settings could not be read. Your file has been kept.'
const looksUnreadable = 'Saved viewer looks could not be read now. Your file has been kept.'

export interface SavedSettings {
  settings: CrowdSettings
  /** Empty until something was saved. */
  revision: string
}

export function tavrinMemoryPath(folder: string, creatorId: string): string {
  return join(folder, 'viewer-tavrins', `${creatorFileName(creatorId)}.json`)
}

/** Each creator's settings of their crowd, and how their viewers look. */
export class CrowdFiles {
  readonly #files: Pick<JsonFiles, 'read' | 'writeCompact' | 'writeNow'>
  readonly #folder: string
  /** Whoever reads looks gets those of every earlier write. */
  readonly #inTurn: InTurn = inTurn()

  constructor(files: Pick<JsonFiles, 'read' | 'writeCompact' | 'writeNow'>, folder: string) {
    this.#files = files
    this.#folder = folder
  }

  #settingsPath(creatorId: string): string {
    return join(this.#folder, `viewer-tavrins-${encodeURIComponent(creatorId)}.json`)
  }

  async load(creatorId: string): Promise<SavedSettings> {
    const { state, value } = await this.#files.read(this.#settingsPath(creatorId), { largest: LARGEST_SETTINGS })
    if (state === 'absent') return { settings: tavrinSettings(), revision: '' }
    const { settings, revision } = record(value)
    try {
      if (typeof revision === 'string' && isRecord(settings)) return { settings: tavrinSettings(settings), revision }
    } catch {
      // Told below, as for a file that is no record at all.
    }
    throw new Error(settingsUnreadable)
  }

  /** `check` throws to leave the old file in its place. Answers the new revision. */
  async save(creatorId: string, settings: CrowdSettings, check: () => void): Promise<string> {
    const revision = randomUUID()
    await this.#files.writeCompact(this.#settingsPath(creatorId), { settings, revision }, check)
    return revision
  }

  /** Throws while the file is there but can't be read: nobody may write over it then. A damaged one is set aside. */
  loadMemory(creatorId: string): Promise<unknown> {
    return this.#inTurn(async () => {
      const { state, value, damaged } = await this.#files.read(tavrinMemoryPath(this.#folder, creatorId))
      if (state === 'unreadable' && !damaged) throw new Error(looksUnreadable)
      return record(value).viewers
    })
  }

  saveMemory(creatorId: string, viewers: readonly RememberedEntry[]): Promise<void> {
    return this.#inTurn(() =>
      this.#files.writeCompact(tavrinMemoryPath(this.#folder, creatorId), { version: 1, viewers }),
    )
  }

  /** For the last moment of a quit. */
  saveMemoryNow(creatorId: string, viewers: readonly RememberedEntry[]): void {
    this.#files.writeNow(tavrinMemoryPath(this.#folder, creatorId), { version: 1, viewers })
  }
}
