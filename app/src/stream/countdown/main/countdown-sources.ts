/*
 * Lets pages report that they came on air, and restarts their project's countdown in answer. A
 * page first receives the creator and a token through the live part, then sends both back: the
 * token is checked before the body is read, the creator against the account of that moment. A
 * report that passes goes through the shared activations, which tell whether it is news, and then
 * into a project update that checks once more before it changes anything.
 */
import { randomBytes } from 'node:crypto'
import { type Core, creatorFileName, json, OverlayRefusal, type OverlayRequest } from '../../../base/core/main/index.ts'
import type { UnknownRecord } from '../../../base/core/normalize.ts'
import { featureScope, type WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { OverlayProjectStore } from '../../overlay-projects/main/index.ts'
import type { OverlayWidgets } from '../../overlay-widgets/main/index.ts'
import { COUNTDOWN_ACCESS, COUNTDOWN_ACTIVATION, type CountdownAccess } from '../countdown-source.ts'
import { restartCountdown } from '../start-countdown.ts'
import { countdownStart } from './countdown-start.ts'
import { SourceActivations } from './source-activations.ts'

const LONGEST_REPORT = 1000

export interface CountdownSourcesOptions {
  projects: Pick<OverlayProjectStore, 'update'>
  modules: Pick<WidgetModules, 'list'>
  widgets: Pick<OverlayWidgets, 'provideLive'>
}

/** Lets a countdown begin when a browser source of its project comes on air. */
export class CountdownSources {
  /** When a source last told so; nothing before the first did. */
  lastActivity: number | undefined
  readonly #core: Pick<Core, 'account' | 'server' | 'serviceClock'>
  readonly #options: CountdownSourcesOptions
  readonly #activations = new SourceActivations()
  /**
   * Drawn anew for each instance, so a page that still holds an earlier token gets 403.
   */
  readonly #token = randomBytes(32).toString('base64url')

  constructor(core: Pick<Core, 'account' | 'server' | 'serviceClock'>, options: CountdownSourcesOptions) {
    this.#core = core
    this.#options = options
    // Built on each call, so it names the creator who is signed in when the page asks.
    const access = (): CountdownAccess => ({ creator: this.#creator, token: this.#token })
    // A prepared broadcast draws what was frozen, so its pages have nothing to tell.
    options.widgets.provideLive(COUNTDOWN_ACCESS, ({ run }) => (run ? null : access()))
    core.server.any(COUNTDOWN_ACTIVATION, async (request) => {
      const status = await this.#answer(request)
      return json({ accepted: status === 200 }, status)
    })
  }

  get #creator(): string {
    return creatorFileName(this.#core.account.creatorId)
  }

  async #answer(request: OverlayRequest): Promise<number> {
    const { method, headers } = request
    // Both must hold: the page comes from the very host it calls, and it knows the token.
    const isOwnPage = headers.origin === `http://${headers.host}` && headers['x-qiv-local-token'] === this.#token
    if (method !== 'POST' || !isOwnPage) return 403
    try {
      // The await matters: without it a rejected report would slip past this catch, and a refusal
      // would lose its own status.
      return await this.#take(await request.record(LONGEST_REPORT))
    } catch (error) {
      if (error instanceof OverlayRefusal) return error.status
      throw error
    }
  }

  async #take(report: UnknownRecord): Promise<number> {
    const { projects, modules } = this.#options
    const asked = featureScope(this.#core, modules, 'countdown')
    if (!asked.scope.creatorId || report.creator !== this.#creator) return 409
    if (!asked.on) {
      // So that the page's next report, once the feature is on again, says that it came on air.
      this.#activations.accept({ ...report, active: false })
      return 409
    }
    const activation = this.#activations.accept(report)
    // A report that brings no activation, or comes from a reloaded page, is accepted without a
    // restart.
    if (!activation || report.refresh === true) return 200
    try {
      await projects.update(asked.scope, (saved) => {
        // Asked inside the update, because the source may leave or the feature be switched while
        // the update waits. Throwing leaves the project as it was and ends in 409.
        if (!activation.stillActive() || !asked.holds()) throw new Error('Scene activity changed.')
        return restartCountdown(saved, activation, countdownStart(this.#core, modules), activation.initial) ?? {}
      })
    } catch {
      return 409
    }
    // Reached only after an update went through; repeats, refreshes and refusals leave the time as
    // it was.
    this.lastActivity = Date.now()
    return 200
  }
}
