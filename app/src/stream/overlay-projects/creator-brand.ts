import type { OverlayStudioAsset } from './overlay-studio-asset.ts'
import type { OverlayStudioConfig } from './overlay-studio-config.ts'
import { withTheme } from './with-theme.ts'

/** Where a brand picture is seen: in the creator's profile, or in the middle of the giveaway wheel. */
export type BrandPicture = 'creator' | 'wheel'

type BrandChange = Partial<OverlayStudioConfig>

/** The colours that a picture gives to the window and to the project that is open. */
function coloursOf(config: OverlayStudioConfig, picture: OverlayStudioAsset): BrandChange {
  return { accentColor: picture.suggestedAccentColor, ...withTheme(config, 'brand-match') }
}

export function withBrandPicture(
  config: OverlayStudioConfig,
  picture: OverlayStudioAsset,
  kind: BrandPicture,
): BrandChange {
  if (kind === 'wheel') return { wheelCenterImageAssetId: picture.id }
  return {
    creatorImageAssetId: picture.id,
    wheelCenterImageAssetId: config.wheelCenterImageAssetId || picture.id,
    ...(config.autoAccentColor && coloursOf(config, picture)),
  }
}

export function withoutCreatorPicture(config: OverlayStudioConfig): BrandChange {
  const onWheel = config.wheelCenterImageAssetId === config.creatorImageAssetId
  return { creatorImageAssetId: '', ...(onWheel && { wheelCenterImageAssetId: '' }) }
}

export function withAutomaticColours(config: OverlayStudioConfig, on: boolean): BrandChange {
  const picture = config.assets.find(({ id }) => id === config.creatorImageAssetId)
  return { autoAccentColor: on, ...(on && picture && coloursOf(config, picture)) }
}
