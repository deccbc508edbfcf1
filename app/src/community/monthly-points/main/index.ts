import type { OverlayProjectStore } from '../../../stream/overlay-projects/main/index.ts'
import { projectLayout } from '../../../stream/overlay-projects/project-layout.ts'
import type { OverlayWidgets } from '../../../stream/overlay-widgets/main/index.ts'
import { pointGameHost } from '../../../stream/overlay-widgets/widget-visibility.ts'
import { POINT_GAME_HOST } from '../monthly-points.ts'

/** Tells each page whether games for points are played there: a game belongs to one place, however many projects run. */
export function startMonthlyPoints(
  projects: Pick<OverlayProjectStore, 'load'>,
  widgets: Pick<OverlayWidgets, 'provideLive'>,
): void {
  widgets.provideLive(POINT_GAME_HOST, async ({ project, format }) => {
    const config = await projects.load()
    return pointGameHost(config, projectLayout(config, project, format), format)
  })
}
