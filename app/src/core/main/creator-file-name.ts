import { createHash } from 'node:crypto'

/**
 * What a creator's own files and folders are called: an id may hold what a file name can't. A computer that is nobody's
 * yet has files too.
 */
export function creatorFileName(creatorId: string): string {
  return creatorId ? createHash('sha256').update(creatorId).digest('hex') : 'unpaired'
}
