/*
 * Works out the fields to save so that one project's countdown is switched on and wears the pack
 * in one canvas format. It saves nothing itself; the caller passes the result on.
 */
import { withWidgetShown } from '../overlay-projects/layout-items.ts'
import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { projectLayout, withLayoutFields } from '../overlay-projects/project-layout.ts'
import { canvasFormats } from '../overlay-projects/widget-placement.ts'
import type { PackedProject } from './bridge.ts'
import { countdownPackId } from './design-pack.ts'

/** What to save so that the countdown of a project shows in the pack's look, in one format. */
export function applyCountdownDesign(
  config: OverlayStudioConfig,
  { projectId, format }: Omit<PackedProject, 'creatorId'>,
): Partial<OverlayStudioConfig> {
  // With no scenes at all, every() is true, so an empty config is refused as well.
  if (config.scenes.every(({ id }) => id !== projectId) || !canvasFormats.includes(format))
    throw new Error('Choose an existing project and orientation.')
  const shown = withWidgetShown(projectLayout(config, projectId, format), 'countdown', true)
  return withLayoutFields(config, projectId, format, { ...shown, countdownDesign: countdownPackId })
}
