/*
 * Keeps the Meld Studio connection switched on only while the countdown feature is on and a saved
 * project of the current creator starts with its scene. Each save and each change of the app's
 * status leads to #sync, which decides that anew. When Meld reports pages on air, #restart writes
 * new countdown ends into the saved projects through restartAll. status() syncs first, waits a
 * while for a connection still being made, and puts what was heard from sources and from Meld into
 * one text.
 */
import type { Core } from '../../../base/core/main/index.ts'
import { wait } from '../../../base/core/wait.ts'
import { featureScope, type WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { OverlayProjectStore } from '../../overlay-projects/main/index.ts'
import type { OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { projectIdNamed } from '../../overlay-projects/project-links.ts'
import { type CountdownStart, type CountdownTarget, hasSceneStart, restartCountdown } from '../start-countdown.ts'
import type { CountdownSources } from './countdown-sources.ts'
import { countdownStart } from './countdown-start.ts'
import { MeldConnection, meldTexts } from './meld-connection.ts'

const BETWEEN_LOOKS = 100
/**
 * With 100 between looks, 72 looks let status() wait about 7200 milliseconds before it answers
 * without a finished connection.
 */
const MOST_LOOKS = 72

const texts = {
  off: 'Scene start is off. Enable it for this project, then Save.',
  nothingYet: 'Waiting for source activation. ',
  notConnected: 'Meld did not finish connecting. Source activation and Manual Start remain available.',
}

export interface SceneStartOptions {
  projects: Pick<OverlayProjectStore, 'load' | 'saved' | 'update'>
  modules: Pick<WidgetModules, 'list'>
  sources: Pick<CountdownSources, 'lastActivity'>
  /**
   * Handed to the Meld connection only when given; otherwise the key is left out altogether.
   */
  open?(): WebSocket
}

/** Each project once, however many of its pages the scenes show. */
function restartAll(
  saved: OverlayStudioConfig,
  targets: readonly CountdownTarget[],
  start: CountdownStart,
): Partial<OverlayStudioConfig> {
  // A shallow copy, so that assigning results below leaves the saved config itself as it was.
  const config = { ...saved }
  const done = new Set<string>()
  for (const { project: named, format } of targets) {
    const project = projectIdNamed(named, saved.scenes)
    if (project === undefined || done.has(project)) continue
    done.add(project)
    // Each restart works on the config that the ones before have changed; starting from `saved`
    // each time, a later scenes list would overwrite an earlier restart. A project that doesn't
    // start with its scene yields undefined, which Object.assign skips. Without `initial`, a
    // countdown that still runs begins anew too.
    Object.assign(config, restartCountdown(config, { project, format }, start))
  }
  return config
}

/** Lets countdowns begin when Meld Studio brings a scene on air, and tells how that and its like in OBS stand. */
export class SceneStart {
  readonly #core: Pick<Core, 'account' | 'serviceClock'>
  readonly #options: SceneStartOptions
  readonly #meld: MeldConnection

  constructor(
    core: Pick<Core, 'account' | 'overlayOrigin' | 'quit' | 'serviceClock' | 'status'>,
    options: SceneStartOptions,
  ) {
    this.#core = core
    this.#options = options
    this.#meld = new MeldConnection({
      origin: core.overlayOrigin,
      activated: (targets, stillActive) => this.#restart(targets, stillActive),
      ...(options.open && { open: options.open }),
    })
    // A sync that fails leaves the connection as it stands until the next signal or status() call.
    const follow = () => void this.#sync().catch(() => {})
    options.projects.saved.add(follow)
    // Also tells of features that were switched, and of another creator.
    core.status.changed.add(follow)
    core.quit.onQuit('countdown link', () => this.#meld.stop())
  }

  /** A sentence for the creator. */
  async status(): Promise<string> {
    await this.#sync()
    if (this.#meld.status === meldTexts.off) return texts.off
    for (let looks = 0; looks < MOST_LOOKS && this.#meld.status === meldTexts.connecting; looks += 1) {
      await wait(BETWEEN_LOOKS)
    }
    const { lastActivity } = this.#options.sources
    const time = lastActivity && new Date(lastActivity).toLocaleTimeString()
    const heard = time ? `Source activity received at ${time}. ` : texts.nothingYet
    return heard + (this.#meld.status === meldTexts.connecting ? texts.notConnected : this.#meld.status)
  }

  /** Asks Meld Studio only where a countdown waits for a scene. */
  async #sync(): Promise<void> {
    const { projects, modules } = this.#options
    const { on, scope } = featureScope(this.#core, modules, 'countdown')
    // With the feature off, the projects aren't even loaded.
    const wanted = on && hasSceneStart(await projects.load(scope.creatorId))
    // The creator may have changed while the projects loaded. An answer about the former one must
    // not switch the connection for the new one.
    if (scope.current()) this.#meld.setEnabled(wanted)
  }

  async #restart(targets: readonly CountdownTarget[], stillActive: () => boolean): Promise<void> {
    const { projects, modules } = this.#options
    const asked = featureScope(this.#core, modules, 'countdown')
    try {
      await projects.update(asked.scope, (saved) => {
        // Checked inside the update, as the scene may have gone off air or the feature may have
        // been switched since the report came. Throwing leaves the callback without a config to
        // save.
        if (!stillActive() || !asked.holds()) throw new Error('Countdown scene start no longer available.')
        return restartAll(saved, targets, countdownStart(this.#core, modules))
      })
    } catch {
      // A scene that has already left, or a creator no longer current, is no failure worth
      // showing, so the status stays.
      if (stillActive() && asked.scope.current()) this.#meld.status = meldTexts.failed
    }
  }
}
