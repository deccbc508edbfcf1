import { colour, flag, list, listed, record, text, type UnknownRecord } from '../core/normalize.ts'
import { normalizeOverlayStudioAsset, type OverlayStudioAsset } from './overlay-studio-asset.ts'
import { defaultAccent } from './suggested-accent.ts'

export const overlayStudioThemes = [
  'brand-match',
  'qiv-purple',
  'clean-dark',
  'neon',
  'glass',
  'bold-broadcast',
  'soft-gradient',
] as const
export type OverlayStudioTheme = (typeof overlayStudioThemes)[number]

/** One of the creator's overlay projects. */
export interface OverlayStudioScene extends UnknownRecord {
  id: string
  name: string
  theme: OverlayStudioTheme
}

/**
 * Everything that one creator's overlays are made of. The fields of the layout that is open stand at the top level,
 * beside the projects. Fields that this release doesn't know stay and are written back.
 */
export interface OverlayStudioConfig extends UnknownRecord {
  accentColor: string
  /** The accent follows the creator picture. */
  autoAccentColor: boolean
  creatorImageAssetId: string
  wheelCenterImageAssetId: string
  winnerCardImageAssetId: string
  wheelTopImageAssetId: string
  theme: OverlayStudioTheme
  activeScene: string
  scenes: OverlayStudioScene[]
  assets: OverlayStudioAsset[]
}

const builtInScenes = { live: 'Live', starting: 'Starting Soon', brb: 'Be Right Back', ending: 'Ending' } as const
const MOST_SCENES = 20
export const MOST_ASSETS = 1000
const LONGEST_ID = 80
const LONGEST_NAME = 120

function normalizeScene(value: unknown, theme: OverlayStudioTheme): OverlayStudioScene | undefined {
  const saved = record(value)
  const id = text(saved.id, LONGEST_ID)
  if (!id) return undefined
  const builtInName = (builtInScenes as Record<string, string>)[id]
  return {
    ...saved,
    id,
    name: text(saved.name, LONGEST_NAME) || builtInName || 'Custom Scene',
    theme: listed(saved.theme, overlayStudioThemes, theme),
  }
}

function normalizeScenes(value: unknown, theme: OverlayStudioTheme): OverlayStudioScene[] {
  const saved = list(value, MOST_SCENES, (scene) => normalizeScene(scene, theme))
  const missing = Object.keys(builtInScenes).filter((id) => saved.every((scene) => scene.id !== id))
  return [...saved, ...missing.map((id) => normalizeScene({ id }, theme)!)]
}

/** Any stored or received value as a usable configuration; an empty one gives the default. */
export function normalizeOverlayStudioConfig(value: unknown): OverlayStudioConfig {
  const saved = record(value)
  const theme = listed(saved.theme, overlayStudioThemes, 'qiv-purple')
  const assets = list(saved.assets, MOST_ASSETS, normalizeOverlayStudioAsset)
  const assetId = (id: unknown) => assets.find((asset) => asset.id === id)?.id ?? ''
  return {
    ...saved,
    accentColor: colour(saved.accentColor, defaultAccent),
    autoAccentColor: flag(saved.autoAccentColor, true),
    creatorImageAssetId: assetId(saved.creatorImageAssetId),
    wheelCenterImageAssetId: assetId(saved.wheelCenterImageAssetId),
    winnerCardImageAssetId: assetId(saved.winnerCardImageAssetId),
    wheelTopImageAssetId: assetId(saved.wheelTopImageAssetId),
    theme,
    activeScene: text(saved.activeScene, LONGEST_ID) || 'live',
    scenes: normalizeScenes(saved.scenes, theme),
    assets,
  }
}
