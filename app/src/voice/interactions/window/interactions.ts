import { Listeners } from '../../../base/core/listeners.ts'
import type { PageStorage } from '../../../base/core/page-storage.ts'
import { pageStorage } from '../../../base/page-tools/window/index.ts'
import {
  type InteractionSettings,
  interactionSettingsKey,
  normalizeInteractionSettings,
} from '../interaction-settings.ts'

/** Where everything stands that the assistant does by itself. */
export const automationPage = { panel: 'tavrinAutomationPanel', routes: ['tavrin-automation'] } as const

/** One thing that the assistant did with a viewer. */
export interface InteractionActivity {
  /** ISO text. */
  readonly time: string
  /** A short heading, such as "Welcome". */
  readonly kind: string
  readonly detail: string
}

/** No more are ever shown. */
const MOST_SHOWN = 10

/** How the assistant deals with viewers, for every feature that speaks to them. */
export interface Interactions {
  /** Those in force: read them anew for each event. */
  readonly settings: InteractionSettings
  /** In force at once. Answers false when they could not be kept for the next start. */
  save(settings: InteractionSettings): boolean
  /** What was done during this session, the newest first. */
  readonly activity: readonly InteractionActivity[]
  record(kind: string, detail: string): void
  forgetActivity(): void
  readonly recorded: Listeners<void>
}

export function createInteractions(storage: PageStorage = pageStorage()): Interactions {
  const recorded = new Listeners<void>()
  let settings = normalizeInteractionSettings(storage.read(interactionSettingsKey))
  let activity: readonly InteractionActivity[] = []
  return {
    get settings() {
      return settings
    },
    save(next) {
      settings = normalizeInteractionSettings(next)
      return storage.write(interactionSettingsKey, settings)
    },
    get activity() {
      return activity
    },
    record(kind, detail) {
      activity = [{ time: new Date().toISOString(), kind, detail }, ...activity].slice(0, MOST_SHOWN)
      void recorded.tell()
    },
    forgetActivity() {
      activity = []
      void recorded.tell()
    },
    recorded,
  }
}
