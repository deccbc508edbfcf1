/*
 * Puts together the parts that begin a countdown and answers the two bridge requests, one for the
 * scene status and one for a manual start. The sources are made first because the scene watcher is
 * handed them. A manual start notes creator and switch when it is asked for and looks again inside
 * the project update.
 */
import type { Core } from '../../../base/core/main/index.ts'
import { featureScope, type WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { OverlayProjectStore } from '../../overlay-projects/main/index.ts'
import type { OverlayWidgets } from '../../overlay-widgets/main/index.ts'
import { countdownBridge } from '../bridge.ts'
import { startCountdown } from '../start-countdown.ts'
import { CountdownSources } from './countdown-sources.ts'
import { countdownStart } from './countdown-start.ts'
import { SceneStart } from './scene-start.ts'

const texts = {
  noCreator: 'Your account changed. Reopen Countdown.',
  switchedOff: 'Enable Countdown in Feature Library, then start a fresh countdown.',
}

export interface CountdownOptions {
  projects: OverlayProjectStore
  modules: Pick<WidgetModules, 'list'>
  widgets: Pick<OverlayWidgets, 'provideLive'>
  /** Opens the way to Meld Studio. */
  open?(): WebSocket
}

/** A countdown begins by a button, by a browser source that comes on air, or by a scene. */
export function startCountdowns(core: Core, { projects, modules, widgets, open }: CountdownOptions): void {
  const sources = new CountdownSources(core, { projects, modules, widgets })
  const sceneStart = new SceneStart(core, { projects, modules, sources, ...(open && { open }) })

  core.bridge.handle(countdownBridge.countdownSceneStatus, () => sceneStart.status())
  core.bridge.handle(countdownBridge.startOverlayCountdown, async (minutes) => {
    const asked = featureScope(core, modules, 'countdown')
    if (!asked.scope.creatorId) throw new Error(texts.noCreator)
    await projects.update(asked.scope, (config) => {
      // The update may run later than the request. If the switch or the creator changed in
      // between, throwing here keeps the old countdown.
      if (!asked.holds()) throw new Error(texts.switchedOff)
      // The time is taken here, so waiting for the update doesn't shorten the countdown.
      return startCountdown(config, minutes, countdownStart(core, modules))
    })
  })
}
