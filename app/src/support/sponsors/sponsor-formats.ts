import type { OverlayStudioScene } from '../../stream/overlay-projects/overlay-project.ts'
import { layerOf, type OverlayStudioAsset } from '../../stream/overlay-projects/overlay-studio-asset.ts'
import { withFields } from '../../stream/overlay-projects/project-layout.ts'
import { canvasFormats, defaultOverlayWidgetPlacement } from '../../stream/overlay-projects/widget-placement.ts'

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

export function sponsorInBothFormats(project: OverlayStudioScene, id: string): boolean {
  return canvasFormats.every((format) =>
    project.formatLayouts[format].layers.some(
      (layer) =>
        layer.id === id && layer.sponsor && layer.plane === 'foreground' && layer.visible && layer[shows[format]],
    ),
  )
}

/** The project with the picture as a sponsor in both formats. What has its place already keeps it. */
export function shareSponsorAcrossFormats(project: OverlayStudioScene, asset: OverlayStudioAsset): OverlayStudioScene {
  return canvasFormats.reduce((scene, format) => {
    const { layers, widgets } = scene.formatLayouts[format]
    const known = layers.find(({ id }) => id === asset.id)
    const shown = {
      sponsor: true,
      plane: 'foreground',
      visible: true,
      showLandscape: true,
      showPortrait: true,
    } as const
    const layer = { ...(known ?? layerOf(asset)), ...shown }
    const placed = widgets.some(({ id }) => id === 'sponsor')
    return withFields(scene, format, {
      layers: known ? layers.map((other) => (other === known ? layer : other)) : [...layers, layer],
      widgets: placed ? widgets : [...widgets, defaultOverlayWidgetPlacement('sponsor', format)],
    })
  }, project)
}
