import { colour, flag, list, listed, type UnknownRecord } from '../../base/core/normalize.ts'

/** How a creator dresses their giveaways, in all projects. */
export interface GiveawayLook {
  wheelCenterImageAssetId: string
  winnerCardImageAssetId: string
  winnerCardNamePosition: 'top' | 'middle' | 'bottom'
  /** The winner's card tells how to claim the prize, as long as it can be claimed. */
  winnerCardClaimLine: boolean
  wheelTopImageAssetId: string
  /** The colours of the wheel's slices. Without any they follow from the accent. */
  wheelColors: string[]
}

const MOST_WHEEL_COLOURS = 12

export function normalizeWheelColors(value: unknown): string[] {
  const colours = list(value, Infinity, (entry) => colour(String(entry).trim(), undefined))
  return [...new Set(colours)].slice(0, MOST_WHEEL_COLOURS)
}

/** `assetId` answers the id of a picture that is there, or nothing. */
export function normalizeGiveawayLook(saved: UnknownRecord, assetId: (id: unknown) => string): GiveawayLook {
  return {
    wheelCenterImageAssetId: assetId(saved.wheelCenterImageAssetId),
    winnerCardImageAssetId: assetId(saved.winnerCardImageAssetId),
    winnerCardNamePosition: listed(saved.winnerCardNamePosition, ['top', 'middle', 'bottom'], 'bottom'),
    winnerCardClaimLine: flag(saved.winnerCardClaimLine, true),
    wheelTopImageAssetId: assetId(saved.wheelTopImageAssetId),
    wheelColors: normalizeWheelColors(saved.wheelColors),
  }
}
