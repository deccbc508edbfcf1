import { isRecord } from '../../base/core/normalize.ts'
import type { OverlayStudioConfig } from './overlay-studio-config.ts'
import { withEachLayout } from './project-layout.ts'

/** The layout's clips for a broadcast, without those whose file of the studio is gone: with one, no stream can begin. */
export function withoutClips({ mediaLayers }: { mediaLayers?: unknown }, isGone: (assetId: string) => boolean) {
  if (!Array.isArray(mediaLayers)) return {}
  const plays = (clip: unknown) => isRecord(clip) && clip.library === 'studio' && isGone(String(clip.assetId))
  return { mediaLayers: mediaLayers.filter((clip) => !plays(clip)) }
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
      withEachLayout(project, (layout) => ({
        layers: layout.layers.filter(({ id }) => id !== assetId),
        ...withoutClips(layout, (id) => id === assetId),
      })),
    ),
  }
}
