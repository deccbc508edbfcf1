/*
 * Brings the media of an older or edited configuration up to the present state while its other
 * settings stay. withMediaOf compares the two asset lists, then edits each layout through
 * withEachLayout and empties image fields whose asset is gone.
 */
import type { OverlayStudioScene } from './overlay-project.ts'
import type { OverlayStudioAsset } from './overlay-studio-asset.ts'
import type { OverlayStudioConfig } from './overlay-studio-config.ts'
import { withEachLayout } from './project-layout.ts'
import { withoutClips } from './removed-asset.ts'

function fileOf({ fileName, mimeType, mediaType }: OverlayStudioAsset) {
  return { fileName, mimeType, mediaType }
}

/**
 * False for an asset that is missing on the edited side, which makes the comparison below notice
 * additions.
 */
function isSameFile(edited: OverlayStudioAsset | undefined, { fileName, mimeType }: OverlayStudioAsset): boolean {
  return edited?.fileName === fileName && edited.mimeType === mimeType
}

/**
 * An edited or earlier configuration with the pictures and videos that exist now. Those that were removed since are gone
 * from every layout; those that were added since stand where they stand now.
 */
export function withMediaOf(config: OverlayStudioConfig, now: OverlayStudioConfig): OverlayStudioConfig {
  const before = new Map(config.assets.map((asset) => [asset.id, asset]))
  const left = new Set(now.assets.map(({ id }) => id))
  // With equal counts, finding each present asset among the earlier ones rules out removals too.
  // The same object is returned then.
  if (before.size === left.size && now.assets.every((asset) => isSameFile(before.get(asset.id), asset))) return config
  const current = new Map(now.scenes.map((scene) => [scene.id, scene]))

  function withMedia(scene: OverlayStudioScene): OverlayStudioScene {
    return withEachLayout(scene, (layout, format) => {
      const kept = layout.layers.filter(({ id }) => left.has(id))
      const placed = current.get(scene.id)?.formatLayouts[format].layers ?? []
      // An asset known before but absent from this layout was taken off it deliberately or never
      // placed, so it is not put back.
      const added = placed.filter(({ id }) => !before.has(id) && left.has(id))
      return { layers: [...kept, ...added], ...withoutClips(layout, (id) => !left.has(id)) }
    })
  }

  const existing = (id: string) => (left.has(id) ? id : '')
  // Edited details win over present ones, but the file fields come last and describe the file that
  // exists.
  return {
    ...config,
    assets: now.assets.map((asset) => ({ ...asset, ...before.get(asset.id), ...fileOf(asset) })),
    scenes: config.scenes.map(withMedia),
    creatorImageAssetId: existing(config.creatorImageAssetId),
    wheelCenterImageAssetId: existing(config.wheelCenterImageAssetId),
    winnerCardImageAssetId: existing(config.winnerCardImageAssetId),
    wheelTopImageAssetId: existing(config.wheelTopImageAssetId),
  }
}
