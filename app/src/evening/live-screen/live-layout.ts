/*
 * Stores one of two screen arrangements under a key for each creator, and falls back to 'balanced'
 * when no creator is known or the stored value isn't in the list.
 */
import { listed } from '../../base/core/normalize.ts'
import type { PageStorage } from '../../base/core/page-storage.ts'

export const liveLayouts = ['balanced', 'stacked'] as const
/**
 * Derived from the list, so a name added there is accepted by the type and by reading alike.
 */
export type LiveLayout = (typeof liveLayouts)[number]

const keyOf = (creatorId: string) => `qiv-live-layout-v1:${encodeURIComponent(creatorId)}`

/** How this creator arranged the Live screen on this computer. */
export function readLiveLayout(storage: PageStorage, creatorId: string): LiveLayout {
  return listed(creatorId ? storage.read(keyOf(creatorId)) : undefined, liveLayouts, 'balanced')
}

/** Answers how that went, for the creator. */
export function saveLiveLayout(storage: PageStorage, creatorId: string, layout: LiveLayout): string {
  if (!creatorId) return 'Connect a creator profile to save this layout.'
  return storage.write(keyOf(creatorId), layout)
    ? 'Layout saved on this computer.'
    : 'Layout changed, but could not be saved on this computer.'
}
