import { Listeners } from '../../base/core/listeners.ts'
import type { PlatformId } from '../../base/core/platforms.ts'
import type { BridgeStatus } from '../../base/core/status.ts'
import { normalizeBeginnerPlatforms } from './beginner-platforms.ts'
import { beginnerSetupScope, isEstablished, PENDING_SCOPE, shouldAdoptLegacyBeginnerSetup } from './setup-scope.ts'

export const setupCompleteKey = (scope: string) => `qiv-setup-complete:${scope}`
export const setupDeferredKey = (scope: string) => `qiv-setup-deferred:${scope}`
export const setupInitializedKey = (scope: string) => `qiv-setup-state-initialized:${scope}`
const stepKey = (scope: string) => `qiv-setup-step:${scope}`

const LEGACY_COMPLETE = 'qiv-setup-complete'
const LEGACY_OWNER = 'qiv-setup-legacy-owner'
const PLATFORMS = 'qiv-beginner-platforms'

/** What the creator has done on this computer, whoever they are. */
const deedKeys = {
  defaultsApplied: 'qiv-beginner-defaults',
  voiceHeard: 'qiv-beginner-voice-heard',
  overlaySourceAdded: 'qiv-beginner-overlay-source-added',
  alertSourceAdded: 'qiv-beginner-alert-source-added',
  privateTestPassed: 'qiv-beginner-private-test',
  microphoneReady: 'qiv-microphone-ready',
} as const

export type SetupDeed = keyof typeof deedKeys

type Store = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>

/** Whether alerts have a way onto the stream. The service knows of its own source alone. */
export function hasAlertSource(
  { overlayConfigured }: Pick<BridgeStatus, 'overlayConfigured'>,
  setup: Pick<SetupRecord, 'done'>,
): boolean {
  return overlayConfigured || setup.done('alertSourceAdded')
}

/** How far each creator of this computer came with their setup. Older releases read and write the same plain words. */
export class SetupRecord {
  readonly changed = new Listeners()
  readonly #store: Store
  #scope = PENDING_SCOPE

  constructor(store: Store = localStorage) {
    this.#store = store
  }

  get scope(): string {
    return this.#scope
  }

  /** Never taken back: a creator who finished once isn't sent into the setup again. */
  get complete(): boolean {
    return this.#isSet(setupCompleteKey(this.#scope))
  }

  /** The creator chose to finish later. */
  get deferred(): boolean {
    return this.#isSet(setupDeferredKey(this.#scope))
  }

  get platforms(): PlatformId[] {
    try {
      return normalizeBeginnerPlatforms(JSON.parse(this.#read(PLATFORMS) ?? '[]'))
    } catch {
      return []
    }
  }

  /** Another choice needs the recommended setup and the private test anew; the sources stay where they are. */
  choosePlatforms(platforms: readonly PlatformId[]): void {
    this.#write(PLATFORMS, JSON.stringify(normalizeBeginnerPlatforms(platforms)))
    this.#write(deedKeys.defaultsApplied, undefined)
    this.#write(deedKeys.privateTestPassed, undefined)
    void this.changed.tell()
  }

  /** The step that was open last, counted from 0. */
  get step(): number {
    const step = Number(this.#read(stepKey(this.#scope)))
    return Number.isInteger(step) && step > 0 ? step : 0
  }

  /** There is something to go on with. */
  get begun(): boolean {
    return this.#read(stepKey(this.#scope)) !== undefined || this.platforms.length > 0
  }

  openStep(step: number): void {
    this.#write(stepKey(this.#scope), String(step))
    void this.changed.tell()
  }

  done(deed: SetupDeed): boolean {
    return this.#isSet(deedKeys[deed])
  }

  setDone(deed: SetupDeed, done: boolean): void {
    if (this.done(deed) === done) return
    this.#write(deedKeys[deed], done ? 'yes' : undefined)
    void this.changed.tell()
  }

  finish(completes: boolean): void {
    if (completes) this.#write(setupCompleteKey(this.#scope), 'yes')
    this.#write(setupDeferredKey(this.#scope), completes ? undefined : 'yes')
    void this.changed.tell()
  }

  /** Turns to the creator of this snapshot. Answers whether that is another one than before. */
  follow(status: BridgeStatus): boolean {
    const scope = beginnerSetupScope(status)
    const other = scope !== this.#scope
    this.#scope = scope
    const adopted = this.#initialize(scope, status)
    if (other || adopted) void this.changed.tell()
    return other
  }

  /** Answers whether the scope took over what an older release had kept. */
  #initialize(scope: string, status: BridgeStatus): boolean {
    const initialized = this.#isSet(setupInitializedKey(scope))
    // Only the service knows whether they have streamed before, and the first snapshots come without its word.
    if (initialized || (scope !== PENDING_SCOPE && !status.lastHeartbeatAt)) return false
    const adopts = shouldAdoptLegacyBeginnerSetup({
      scopedStateInitialized: initialized,
      legacyComplete: this.#isSet(LEGACY_COMPLETE),
      legacyOwner: this.#read(LEGACY_OWNER) ?? '',
      scope,
      established: isEstablished(status),
    })
    if (adopts) {
      this.#write(setupCompleteKey(scope), 'yes')
      this.#write(LEGACY_OWNER, scope)
    }
    this.#write(setupInitializedKey(scope), 'yes')
    return adopts
  }

  #isSet(key: string): boolean {
    return this.#read(key) === 'yes'
  }

  #read(key: string): string | undefined {
    try {
      return this.#store.getItem(key) ?? undefined
    } catch {
      // A storage that is refused counts as empty, so that the window still works.
      return undefined
    }
  }

  #write(key: string, value: string | undefined): void {
    try {
      if (value === undefined) this.#store.removeItem(key)
      else this.#store.setItem(key, value)
    } catch (error) {
      console.error('The setup’s progress could not be kept on this computer.', error)
    }
  }
}
