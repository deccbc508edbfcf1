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
export class Interactions {
  readonly recorded = new Listeners<void>()
  readonly #storage: PageStorage
  #settings: InteractionSettings
  #activity: readonly InteractionActivity[] = []

  constructor(storage: PageStorage = pageStorage()) {
    this.#storage = storage
    this.#settings = normalizeInteractionSettings(storage.read(interactionSettingsKey))
  }

  /** Those in force: read them anew for each event. */
  get settings(): InteractionSettings {
    return this.#settings
  }

  /** In force at once. Answers false when they could not be kept for the next start. */
  save(settings: InteractionSettings): boolean {
    this.#settings = normalizeInteractionSettings(settings)
    return this.#storage.write(interactionSettingsKey, this.#settings)
  }

  /** What was done during this session, the newest first. */
  get activity(): readonly InteractionActivity[] {
    return this.#activity
  }

  record(kind: string, detail: string): void {
    const latest = { time: new Date().toISOString(), kind, detail }
    this.#activity = [latest, ...this.#activity].slice(0, MOST_SHOWN)
    void this.recorded.tell()
  }

  forgetActivity(): void {
    this.#activity = []
    void this.recorded.tell()
  }
}
