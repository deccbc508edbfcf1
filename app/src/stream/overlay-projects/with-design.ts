import { withCapturedPlaces } from './capture-sources.ts'
import { withWidgetShown } from './layout-items.ts'
import { widgetSwitch } from './layout-record.ts'
import { selectOverlayFormat } from './overlay-formats.ts'
import type { OverlayStudioScene } from './overlay-project.ts'
import type { OverlayStudioSceneLayer } from './overlay-studio-asset.ts'
import { showsWidget } from './present-widgets.ts'
import { designFieldsOf, type OverlayStudioFormatLayout } from './project-fields.ts'
import { withEachLayout } from './project-layout.ts'
import { type OverlayStudioWidgetId, overlayWidgetIds } from './widget-placement.ts'
import { withAllPlaced } from './widget-places.ts'

/** What viewers see of the creator's money and time goes on before their eyes, whatever design comes. */
const running: readonly OverlayStudioWidgetId[] = [
  'charity',
  'donor-scroller',
  'sponsor',
  'goal',
  'subathon',
  'countdown',
  'credits',
]

/** The pictures of a design, with the sponsors of now: who is one is no matter of looks. */
function withSponsorsOf(
  now: readonly OverlayStudioSceneLayer[],
  pictures: readonly OverlayStudioSceneLayer[],
): OverlayStudioSceneLayer[] {
  const sponsors = new Set([...now, ...pictures].filter(({ sponsor }) => sponsor).map(({ id }) => id))
  return [...pictures.filter(({ id }) => !sponsors.has(id)), ...now.filter(({ id }) => sponsors.has(id))]
}

function dressed(now: OverlayStudioFormatLayout, design: OverlayStudioFormatLayout): OverlayStudioFormatLayout {
  const layers = withSponsorsOf(now.layers, design.layers)
  const designed = { ...now, ...designFieldsOf(design), widgets: withCapturedPlaces(design.widgets, now), layers }
  // What has a place of its own already keeps those who join from it.
  let worn = withAllPlaced(designed)
  // Whoever chooses an empty canvas wants one. What stays switched on beneath it is back with the next design.
  if (overlayWidgetIds.every((id) => !showsWidget(design, id))) {
    return { ...worn, goalEnabled: now.goalEnabled, countdownEnabled: now.countdownEnabled }
  }
  for (const id of running) {
    const name = widgetSwitch(id)
    const runs = showsWidget(now, id) || (name && now[name])
    if (runs && !showsWidget(worn, id)) worn = { ...worn, ...withWidgetShown(worn, id, true) }
  }
  return worn
}

/**
 * The project in the design of another state, or of another project. Whatever brings a whole design does it by this: what
 * the creator says, counts, collects and captures stays as it is now.
 */
export function withDesignOf(project: OverlayStudioScene, { canvasFormat, formatLayouts }: OverlayStudioScene) {
  const worn = withEachLayout(project, (now, format) => dressed(now, formatLayouts[format]))
  return selectOverlayFormat(worn, canvasFormat)
}
