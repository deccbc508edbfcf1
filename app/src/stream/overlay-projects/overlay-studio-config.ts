import { colour, flag, list, record, type UnknownRecord, withoutAbsent } from '../../base/core/normalize.ts'
import { type GiveawayLook, normalizeGiveawayLook } from './giveaway-look.ts'
import { normalizeProjectLayout, type ProjectLayout } from './layout-record.ts'
import { addMissingLivePlacements } from './live-placement-defaults.ts'
import {
  type Assets,
  builtInProjects,
  normalizeScene,
  type OverlayStudioFormatLayout,
  type OverlayStudioScene,
  projectId,
  sceneFromCurrent,
} from './overlay-project.ts'
import { normalizeOverlayStudioAsset, type OverlayStudioAsset } from './overlay-studio-asset.ts'
import { layoutFieldsOf } from './project-fields.ts'
import { defaultAccent } from './suggested-accent.ts'
import type { OverlayStudioCanvasFormat } from './widget-placement.ts'

/**
 * Everything that one creator's overlays are made of. The layout that is open stands at the top level, beside the
 * projects. Fields that this release doesn't know stay and are written back.
 */
export interface OverlayStudioConfig extends ProjectLayout, GiveawayLook, UnknownRecord {
  accentColor: string
  /** The accent follows the creator picture. */
  autoAccentColor: boolean
  creatorImageAssetId: string
  activeScene: string
  scenes: OverlayStudioScene[]
  assets: OverlayStudioAsset[]
  /** 1 once the Live project was given its first widgets. */
  livePlacementDefaults?: number
}

export const MOST_PROJECTS = 20
export const MOST_ASSETS = 1000

/** The stored projects in their order, then the built-in ones that are missing. Those are never cut off by the limit. */
function normalizeScenes(value: unknown, current: ProjectLayout, assets: Assets): OverlayStudioScene[] {
  const known = new Set<string>()
  const usual = (id: string) => sceneFromCurrent(id, current, assets.values())
  const stored = list(value, Infinity, (entry) => {
    const id = projectId(record(entry).id)
    if (known.has(id)) return undefined
    known.add(id)
    return normalizeScene(entry, usual, assets)
  })
  const missing = Object.keys(builtInProjects).filter((id) => !known.has(id))
  const kept = stored.filter((scene, place) => scene.id in builtInProjects || place < MOST_PROJECTS - missing.length)
  return [...kept, ...missing.map((id) => normalizeScene(usual(id), usual, assets)!)].slice(0, MOST_PROJECTS)
}

/** Any stored or received value as a usable configuration; an empty one gives the default. */
export function normalizeOverlayStudioConfig(value: unknown): OverlayStudioConfig {
  const saved = record(value)
  const assets = list(saved.assets, MOST_ASSETS, normalizeOverlayStudioAsset)
  const byId = new Map(assets.map((asset) => [asset.id, asset]))
  const assetId = (id: unknown) => byId.get(String(id))?.id ?? ''
  const current = normalizeProjectLayout(saved)
  const config: OverlayStudioConfig = {
    ...current,
    accentColor: colour(saved.accentColor, defaultAccent),
    autoAccentColor: flag(saved.autoAccentColor, true),
    creatorImageAssetId: assetId(saved.creatorImageAssetId),
    ...normalizeGiveawayLook(saved, assetId),
    activeScene: projectId(saved.activeScene) || 'live',
    scenes: normalizeScenes(saved.scenes, current, byId),
    assets,
  }
  return addMissingLivePlacements(config, Array.isArray(saved.scenes))
}

/**
 * Opens a project, in the format that it was left in or in the given one. An unknown project changes nothing.
 * Nothing in the app calls it yet.
 */
export function activateOverlayStudioScene(
  value: unknown,
  id: string,
  format?: OverlayStudioCanvasFormat,
): OverlayStudioConfig {
  const config = normalizeOverlayStudioConfig(value)
  const scene = config.scenes.find((project) => project.id === id)
  if (!scene) return config
  return structuredClone(withOpenLayout(config, format ? scene.formatLayouts[format] : scene))
}

/** The configuration with this layout of a project open. */
export function withOpenLayout(config: OverlayStudioConfig, layout: OverlayStudioFormatLayout): OverlayStudioConfig {
  return withoutAbsent({
    ...config,
    ...layoutFieldsOf(layout),
    activeScene: layout.id,
    assets: assetsIn(layout.layers, config.assets),
  })
}

/** The creator's pictures and videos as a layout shows them: what it doesn't place is invisible. */
export function assetsIn(
  layers: OverlayStudioScene['layers'],
  assets: readonly OverlayStudioAsset[],
): OverlayStudioAsset[] {
  const placed = new Map(layers.map((layer) => [layer.id, layer]))
  return assets.map((asset) => ({ ...asset, ...(placed.get(asset.id) ?? { visible: false }) }))
}

export { type OverlayStudioTheme, overlayStudioThemes } from './layout-record.ts'
export type { OverlayStudioScene } from './overlay-project.ts'
