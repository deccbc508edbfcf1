/*
 * Keeps one project configuration in memory behind the `EditingStore` calls, normalized at
 * creation and again after each edit.
 */
import type { EditingStore } from './editing.ts'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig } from './overlay-studio-config.ts'

/** A creator's projects in memory, for what edits them. */
export function createFakeProjects(fields: object = {}): EditingStore & { saved: OverlayStudioConfig } {
  const store = {
    saved: normalizeOverlayStudioConfig(fields),
    overlayStudioConfig: async () => store.saved,
    async saveOverlayStudio(edit: object) {
      // The merge is shallow: a list in the edit replaces the saved list whole.
      store.saved = normalizeOverlayStudioConfig({ ...store.saved, ...edit })
      return store.saved
    },
  }
  return store
}
