/*
 * Keeps a list of hidden features for each creator, so a feature that isn't listed is visible. A
 * save reads the list, changes one id and writes the whole list back.
 */
import type { PageStorage } from '../../base/core/page-storage.ts'
import { featureLibrary } from './feature-library.ts'

const optional = new Set(featureLibrary.filter(({ kind }) => kind === 'Features').map(({ id }) => id))

function keyOf(creatorId: string): string {
  return `qiv-feature-menu-v1:${encodeURIComponent(creatorId)}`
}

/** The optional features that this creator has hidden from the sidebar. */
export function hiddenFeatureIds(storage: Pick<PageStorage, 'read'>, creatorId: string): string[] {
  const stored = creatorId ? storage.read(keyOf(creatorId)) : undefined
  return Array.isArray(stored) ? stored.filter((id) => optional.has(id)) : []
}

/** Throws when that can't be kept. */
export function saveFeatureMenu(storage: PageStorage, creatorId: string, id: string, visible: boolean): void {
  if (!creatorId || !optional.has(id)) throw new Error('Choose a creator and an optional feature first.')
  // Starts from the filtered list, so stored ids that are no longer optional features vanish with
  // the next save.
  const hidden = new Set(hiddenFeatureIds(storage, creatorId))
  if (visible) hidden.delete(id)
  else hidden.add(id)
  if (!storage.write(keyOf(creatorId), [...hidden])) throw new Error('Your menu could not be saved on this computer.')
}
