import { join } from 'node:path'
import { creatorFileName } from '../../../base/core/main/index.ts'

/** The files of one creator's overlays. */
export interface CreatorFolder {
  readonly config: string
  readonly assets: string
  /** The registry of installed design packs. */
  readonly packs: string
}

/** Where each creator's overlays lie; an empty creator id stands for a computer that is nobody's yet. */
export function creatorFolder(userData: string, creatorId: string): CreatorFolder {
  const folder = join(userData, 'overlay-studio-profiles', creatorFileName(creatorId))
  return {
    config: join(folder, 'config.json'),
    assets: join(folder, 'assets'),
    packs: join(folder, 'packs', 'design-packs.json'),
  }
}
