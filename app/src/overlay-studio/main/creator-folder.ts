import { createHash } from 'node:crypto'
import { join } from 'node:path'

/** The files of one creator's overlays. */
export interface CreatorFolder {
  readonly config: string
  readonly assets: string
}

/** Where each creator's overlays lie; an empty creator id stands for a computer that is nobody's yet. */
export function creatorFolder(userData: string, creatorId: string): CreatorFolder {
  const name = creatorId ? createHash('sha256').update(creatorId).digest('hex') : 'unpaired'
  const folder = join(userData, 'overlay-studio-profiles', name)
  return { config: join(folder, 'config.json'), assets: join(folder, 'assets') }
}
