import { createHash } from 'node:crypto'

let last = { creatorId: '', name: 'unpaired' }

/**
 * What a creator's own files and folders are called: an id may hold what a file name can't. A computer that is nobody's
 * yet has files too. Every browser source asks for it over and over, nearly always for the same creator.
 */
export function creatorFileName(creatorId: string): string {
  if (last.creatorId !== creatorId) {
    last = { creatorId, name: creatorId ? createHash('sha256').update(creatorId).digest('hex') : 'unpaired' }
  }
  return last.name
}
