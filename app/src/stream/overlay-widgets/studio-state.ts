import { colour, isRecord, list, record, text, type UnknownRecord } from '../../base/core/normalize.ts'
import { type GiveawayLook, normalizeGiveawayLook } from '../overlay-projects/giveaway-look.ts'
import {
  normalizeProjectLayout,
  type ProjectLayout,
  usualLayout,
  widgetSwitches,
} from '../overlay-projects/layout-record.ts'
import { normalizeOverlayStudioAsset, type OverlayStudioAsset } from '../overlay-projects/overlay-studio-asset.ts'
import { assetsIn, MOST_ASSETS, type OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { projectOf } from '../overlay-projects/project-layout.ts'
import { defaultAccent } from '../overlay-projects/suggested-accent.ts'
import type { OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'

const LONGEST_ID = 64

/** Where an output page reads how its project looks, in the format that it draws. */
export const STUDIO_STATE = '/studio-state'

/** Set to "1" by a page that nobody sees, such as one in a scene that isn't on air. */
export const PAGE_HIDDEN = 'hidden'

/**
 * Answers a page that streaming software opened before the project's creator connected: its address, which names the
 * project by its readable name, leads there now.
 */
export const PAGE_MOVED = 'moved'

/** The live part that says which features the creator has switched on. */
export const LIVE_MODULES = 'modules'

/** The live part that tells one creator from another. */
export const LIVE_CREATOR = 'creator'

/** One project in one format, with the pictures and videos that it shows. */
export interface StudioState extends ProjectLayout, GiveawayLook, UnknownRecord {
  activeScene: string
  accentColor: string
  /** The picture on the creator's banner; empty without one. */
  creatorImageAssetId: string
  assets: OverlayStudioAsset[]
  /** See `isBetweenGames`. */
  betweenGames?: unknown
}

/** What a source shows whose project was deleted. */
function emptyState(
  { accentColor }: OverlayStudioConfig,
  project: string,
  format: OverlayStudioCanvasFormat,
): StudioState {
  const off = Object.fromEntries(Object.values(widgetSwitches).map((name) => [name, false]))
  const own = { activeScene: project, accentColor, creatorImageAssetId: '', assets: [] }
  const giveaways = normalizeGiveawayLook({}, () => '')
  return { ...usualLayout, ...off, ...giveaways, canvasFormat: format, ...own }
}

/** Whether a layout in that format draws a picture or a video at all. */
export function showsAsset(format: OverlayStudioCanvasFormat): (asset: OverlayStudioAsset) => boolean {
  const shows = format === 'portrait' ? 'showPortrait' : 'showLandscape'
  return (asset) => asset.visible && asset[shows]
}

/** What a sponsor's viewers are told in chat, and the creator reads aloud, is nobody's business on the stream. */
function forPages(asset: OverlayStudioAsset): OverlayStudioAsset {
  if (!isRecord(asset.sponsorDetails)) return asset
  const { chat, ...sponsorDetails } = asset.sponsorDetails
  return { ...asset, sponsorDetails }
}

/**
 * Without a project, the one that is open. Only the pictures and videos that the page may draw now; the creator's others
 * aren't sent to it.
 */
export function studioState(
  config: OverlayStudioConfig,
  project: string,
  format: OverlayStudioCanvasFormat,
): StudioState {
  if (project && config.scenes.every(({ id }) => id !== project)) return emptyState(config, project, format)
  const scene = projectOf(config, project)
  const { layers, ...layout } = scene.formatLayouts[format]
  return {
    ...layout,
    activeScene: scene.id,
    accentColor: config.accentColor,
    creatorImageAssetId: config.creatorImageAssetId,
    ...normalizeGiveawayLook({ ...config }, String),
    assets: assetsIn(layers, config.assets).filter(showsAsset(format)).map(forPages),
  }
}

/** The state in an answer of `STUDIO_STATE`. */
export function normalizeStudioState(answer: unknown): StudioState {
  const config = record(record(answer).config)
  return {
    ...normalizeProjectLayout(config),
    activeScene: String(config.activeScene ?? ''),
    accentColor: colour(config.accentColor, defaultAccent),
    creatorImageAssetId: text(config.creatorImageAssetId, LONGEST_ID),
    ...normalizeGiveawayLook(config, (id) => text(id, LONGEST_ID)),
    assets: list(config.assets, MOST_ASSETS, normalizeOverlayStudioAsset),
  }
}
