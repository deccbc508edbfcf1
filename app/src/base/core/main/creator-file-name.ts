import { createHash } from 'node:crypto'

let last = { creatorId: '', name: 'unpaired' }

/**
 * The name of a creator's own files and folders, a hash, since an id may hold signs that a file name can't. A computer that
 * isn't paired yet has files of its own. Every browser source asks for it over and over, nearly always for the same creator.
 */
export function creatorFileName(creatorId: string): string {
  if (last.creatorId !== creatorId) {
    last = { creatorId, name: creatorId ? createHash('sha256').update(creatorId).digest('hex') : 'unpaired' }
  }
  return last.name
}
