/*
 * Works out the sentence on a running fundraiser by comparing the formats that show its card
 * before and after a change of design.
 */
import type { OverlayStudioScene } from '../../overlay-projects/overlay-project.ts'
import { showsWidget } from '../../overlay-projects/present-widgets.ts'
import { canvasFormats } from '../../overlay-projects/widget-placement.ts'

/** What a question about another design says of a fundraiser that runs; empty while none does. */
export function fundraiserStays(now: OverlayStudioScene, next: OverlayStudioScene): string {
  // One format with charity on and a goal set is enough to count as running.
  const runs = Object.values(now.formatLayouts).some(({ charityEnabled, charityGoal }) => charityEnabled && charityGoal)
  if (!runs) return ''
  const shows = ({ formatLayouts }: OverlayStudioScene) =>
    canvasFormats.filter((format) => showsWidget(formatLayouts[format], 'charity'))
  const [before, after] = [shows(now), shows(next)]
  // A loss is told before a gain: a card that moves from one format to the other counts as
  // leaving, though the number of formats stays 1.
  if (before.some((format) => !after.includes(format)))
    return ' Your fundraiser goes on, and its card leaves the picture.'
  return after.length > before.length
    ? ' Your fundraiser goes on, and its card comes back to the picture.'
    : ' Your fundraiser stays as it is now, with its sum and its link.'
}
