import type { OverlayStudioFormatLayout, OverlayStudioScene } from '../../stream/overlay-projects/overlay-project.ts'
import { layerOf, type OverlayStudioAsset } from '../../stream/overlay-projects/overlay-studio-asset.ts'
import type { OverlayStudioConfig } from '../../stream/overlay-projects/overlay-studio-config.ts'
import { sponsorsIn, widgetsBefore } from '../../stream/overlay-projects/present-widgets.ts'
import { withFields } from '../../stream/overlay-projects/project-layout.ts'
import {
  canvasFormats,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetId,
  type OverlayStudioWidgetPlacement,
} from '../../stream/overlay-projects/widget-placement.ts'
import { firstPlacement, standsAsUsual } from '../../stream/overlay-projects/widget-places.ts'

type Projects = Pick<OverlayStudioConfig, 'assets' | 'scenes' | 'canvasFormat'>

const shows = { landscape: 'showLandscape', portrait: 'showPortrait' } as const

/** The project's sponsors, also those that are one in its other format only. */
export function projectSponsors(
  assets: readonly OverlayStudioAsset[],
  project?: OverlayStudioScene,
): OverlayStudioAsset[] {
  const layers = project ? canvasFormats.flatMap((format) => project.formatLayouts[format].layers) : []
  const marked = new Set(layers.filter(({ sponsor, plane }) => sponsor && plane !== 'backdrop').map(({ id }) => id))
  return assets.filter(({ id, sponsor, plane }) => (sponsor && plane !== 'backdrop') || marked.has(id))
}

/** Whether a sponsor takes its turns in a format. */
export function sponsorIn(project: OverlayStudioScene, id: string, format: OverlayStudioCanvasFormat): boolean {
  return project.formatLayouts[format].layers.some(
    (layer) =>
      layer.id === id && layer.sponsor && layer.plane === 'foreground' && layer.visible && layer[shows[format]],
  )
}

export function sponsorInBothFormats(project: OverlayStudioScene, id: string): boolean {
  return canvasFormats.every((format) => sponsorIn(project, id, format))
}

/** The names of the projects in which a sponsor takes its turns, in the format that is open. */
export function projectsWithSponsors({ assets, scenes, canvasFormat }: Projects): string[] {
  const hasOne = (project: OverlayStudioScene) => assets.some(({ id }) => sponsorIn(project, id, canvasFormat))
  return scenes.filter(hasOne).map(({ name }) => name)
}

/** What hides a part of the sponsors in one format. */
export function widgetsBeforeSponsors(
  project: OverlayStudioScene,
  format: OverlayStudioCanvasFormat,
): OverlayStudioWidgetId[] {
  const layout = project.formatLayouts[format]
  return sponsorsIn(layout).flatMap((place) => widgetsBefore(layout, place))
}

/**
 * The layout's boxes with one for sponsors. Until the first of them comes, nobody sees it, and others may have taken the
 * usual place: then it finds another. Where a creator has put it, it stays.
 */
function withSponsorPlace(layout: OverlayStudioFormatLayout): OverlayStudioWidgetPlacement[] {
  const { widgets, canvasFormat } = layout
  const placed = widgets.find(({ id }) => id === 'sponsor')
  if (!placed) return [...widgets, firstPlacement(layout, 'sponsor')]
  if (sponsorsIn(layout).length > 0 || !standsAsUsual(placed, canvasFormat)) return widgets
  const { xPercent, yPercent, widthPercent } = firstPlacement(layout, 'sponsor')
  return widgets.map((box) => (box === placed ? { ...box, xPercent, yPercent, widthPercent } : box))
}

/** The project with the picture as a sponsor in one format. Where it stands already, it stays. */
export function showSponsorIn(
  project: OverlayStudioScene,
  asset: OverlayStudioAsset,
  format: OverlayStudioCanvasFormat,
): OverlayStudioScene {
  const layout = project.formatLayouts[format]
  const { layers } = layout
  const known = layers.find(({ id }) => id === asset.id)
  const shown = {
    sponsor: true,
    plane: 'foreground',
    visible: true,
    showLandscape: true,
    showPortrait: true,
  } as const
  const layer = { ...(known ?? layerOf(asset)), ...shown }
  return withFields(project, format, {
    layers: known ? layers.map((other) => (other === known ? layer : other)) : [...layers, layer],
    widgets: withSponsorPlace(layout),
  })
}

/** The project whose sponsor takes no turns in one format, until it is shown there again. */
export function restSponsorIn(
  project: OverlayStudioScene,
  id: string,
  format: OverlayStudioCanvasFormat,
): OverlayStudioScene {
  const { layers } = project.formatLayouts[format]
  return withFields(project, format, {
    layers: layers.map((layer) => (layer.id === id ? { ...layer, visible: false } : layer)),
  })
}

export function shareSponsorAcrossFormats(project: OverlayStudioScene, asset: OverlayStudioAsset): OverlayStudioScene {
  return canvasFormats.reduce((scene, format) => showSponsorIn(scene, asset, format), project)
}
