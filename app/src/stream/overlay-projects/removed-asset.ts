import { isRecord, type UnknownRecord } from '../../base/core/normalize.ts'
import type { OverlayStudioConfig } from './overlay-studio-config.ts'
import { withFields } from './project-layout.ts'
import { canvasFormats } from './widget-placement.ts'

/** Whether a clip of a broadcast's scene plays this file of the studio. */
function plays(clip: unknown, assetId: string): boolean {
  return isRecord(clip) && clip.library === 'studio' && clip.assetId === assetId
}

function withoutClips({ mediaLayers }: UnknownRecord, assetId: string) {
  if (!Array.isArray(mediaLayers)) return {}
  return { mediaLayers: mediaLayers.filter((clip) => !plays(clip, assetId)) }
}

/** The configuration without a picture or video, wherever it stands. */
export function withoutAsset(config: OverlayStudioConfig, assetId: string): OverlayStudioConfig {
  const unless = (id: string) => (id === assetId ? '' : id)
  return {
    ...config,
    creatorImageAssetId: unless(config.creatorImageAssetId),
    wheelCenterImageAssetId: unless(config.wheelCenterImageAssetId),
    winnerCardImageAssetId: unless(config.winnerCardImageAssetId),
    wheelTopImageAssetId: unless(config.wheelTopImageAssetId),
    assets: config.assets.filter(({ id }) => id !== assetId),
    scenes: config.scenes.map((project) =>
      canvasFormats.reduce((scene, format) => {
        const layout = scene.formatLayouts[format]
        const layers = layout.layers.filter(({ id }) => id !== assetId)
        return withFields(scene, format, { layers, ...withoutClips(layout, assetId) })
      }, project),
    ),
  }
}
