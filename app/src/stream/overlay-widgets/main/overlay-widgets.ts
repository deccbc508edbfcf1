import { type Core, creatorFileName } from '../../../base/core/main/index.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { OverlayProjectStore } from '../../overlay-projects/main/index.ts'
import { LIVE_CREATOR, LIVE_MODULES } from '../studio-state.ts'
import { serveOutputPages } from './output-pages.ts'
import { OutputSources } from './output-sources.ts'
import { type ReadLive, serveStudioState } from './studio-state-route.ts'

export interface OverlayWidgets {
  /**
   * Adds something that is going on now to what output pages hear of their project, for those that ask for it. The whole
   * answer waits for `read`, and pages ask several times a second.
   */
  provideLive(name: string, read: ReadLive): void
}

/** Serves the pages that draw a project, and what they hear of it. */
export function startOverlayWidgets(
  core: Core,
  projects: OverlayProjectStore,
  modules: Pick<WidgetModules, 'list'>,
): OverlayWidgets {
  const live = new Map<string, ReadLive>([
    [LIVE_MODULES, () => modules.list],
    [LIVE_CREATOR, () => creatorFileName(core.account.creatorId)],
  ])
  const sources = new OutputSources(core.status)
  serveStudioState(core, projects, live, sources)
  serveOutputPages(core.server)
  return { provideLive: (name, read) => void live.set(name, read) }
}
