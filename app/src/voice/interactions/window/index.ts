import type { PageStorage } from '../../../base/core/page-storage.ts'
import { pageStorage } from '../../../base/page-tools/window/index.ts'
import {
  type InteractionSettings,
  interactionSettingsKey,
  normalizeInteractionSettings,
} from '../interaction-settings.ts'

/** How the assistant deals with viewers, for every feature that speaks to them. */
export interface Interactions {
  /** Those in force: read them anew for each event. */
  readonly settings: InteractionSettings
  /** In force at once. Answers false when they could not be kept for the next start. */
  save(settings: InteractionSettings): boolean
}

export function createInteractions(storage: PageStorage = pageStorage()): Interactions {
  let settings = normalizeInteractionSettings(storage.read(interactionSettingsKey))
  return {
    get settings() {
      return settings
    },
    save(next) {
      settings = normalizeInteractionSettings(next)
      return storage.write(interactionSettingsKey, settings)
    },
  }
}
