import type { OverlayStudioAsset } from './overlay-studio-asset.ts'
import type { OverlayStudioConfig } from './overlay-studio-config.ts'
import { inBothFormats, withTheme } from './with-theme.ts'

/** Where a brand picture is seen: in the creator's profile, or in the middle of the giveaway wheel. */
export type BrandPicture = 'creator' | 'wheel'

type BrandChange = Partial<OverlayStudioConfig>

/** The theme that follows the creator's picture. */
const followsPicture = 'brand-match'

export function withBrandPicture(
  config: OverlayStudioConfig,
  picture: OverlayStudioAsset,
  kind: BrandPicture,
): BrandChange {
  if (kind === 'wheel') return { wheelCenterImageAssetId: picture.id }
  return {
    creatorImageAssetId: picture.id,
    wheelCenterImageAssetId: config.wheelCenterImageAssetId || picture.id,
    ...(config.autoAccentColor && {
      accentColor: picture.suggestedAccentColor,
      // Whoever changes their picture in the middle of a stream keeps the design that they wear.
      ...inBothFormats(config, { theme: followsPicture }),
    }),
  }
}

export function withoutCreatorPicture(config: OverlayStudioConfig): BrandChange {
  const onWheel = config.wheelCenterImageAssetId === config.creatorImageAssetId
  return { creatorImageAssetId: '', ...(onWheel && { wheelCenterImageAssetId: '' }) }
}

export function withAutomaticColours(config: OverlayStudioConfig, on: boolean): BrandChange {
  const picture = config.assets.find(({ id }) => id === config.creatorImageAssetId)
  if (!on || !picture) return { autoAccentColor: on }
  return { autoAccentColor: on, accentColor: picture.suggestedAccentColor, ...withTheme(config, followsPicture) }
}
