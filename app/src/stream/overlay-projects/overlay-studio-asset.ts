import {
  boundedNumber,
  colour,
  flag,
  label,
  listed,
  record,
  type UnknownRecord,
  wholeNumber,
  withoutAbsent,
} from '../../base/core/normalize.ts'
import {
  normalizeOverlayBorder,
  normalizeOverlayTypography,
  type OverlayBorder,
  type OverlayTypography,
} from './overlay-item-style.ts'
import { defaultAccent } from './suggested-accent.ts'

/** Where pages read a picture or video from this computer. */
export function studioAssetAddress(id: string): string {
  return `/studio-asset/${encodeURIComponent(id)}`
}

/** Pictures and videos that a creator may put on the stream, by file extension. */
export const mediaTypes = {
  gif: 'image/gif',
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  webp: 'image/webp',
  mp4: 'video/mp4',
  webm: 'video/webm',
} as const

export type MimeType = (typeof mediaTypes)[keyof typeof mediaTypes]

/** How a picture or video stands in a layout: its centre and width, in percent of the canvas. */
export interface MediaPlacement extends OverlayBorder {
  /** Behind everything, on the "Background" page, or among the widgets. */
  plane: 'backdrop' | 'foreground'
  sponsor: boolean
  xPercent: number
  yPercent: number
  widthPercent: number
  opacity: number
  zIndex: number
  visible: boolean
  locked: boolean
  showLandscape: boolean
  showPortrait: boolean
}

/** An imported picture or video. Its placement fields hold the values of the layout that is open. */
export interface OverlayStudioAsset extends MediaPlacement, OverlayTypography {
  id: string
  name: string
  /** A bare file name in the creator's asset folder. */
  fileName: string
  mimeType: MimeType
  mediaType: 'image' | 'video'
  suggestedAccentColor: string
  sponsorBanner?: unknown
  sponsorDetails?: unknown
}

/** Where one layout shows an asset. */
export interface OverlayStudioSceneLayer extends MediaPlacement {
  /** The asset's id. */
  id: string
}

const LONGEST_NAME = 120
const ASSET_ID = /^[0-9a-f-]{16,64}$/i
const FILE_NAME = /^[0-9a-f-]{16,64}\.(?:gif|png|jpe?g|webp|mp4|webm)$/i

function trimmed(value: unknown): string {
  return typeof value === 'string' ? value.trim() : ''
}

const usualPlacement: MediaPlacement = {
  plane: 'foreground',
  sponsor: false,
  xPercent: 50,
  yPercent: 50,
  widthPercent: 25,
  opacity: 1,
  zIndex: 20,
  visible: true,
  locked: false,
  showLandscape: true,
  showPortrait: true,
  ...normalizeOverlayBorder(),
}

/** What is missing comes from `usual`. Only visibility and the lock are each layout's own from the start. */
function normalizeMediaPlacement(saved: UnknownRecord, usual: MediaPlacement): MediaPlacement {
  return {
    plane: listed(saved.plane, ['backdrop', 'foreground'], usual.plane),
    sponsor: flag(saved.sponsor, usual.sponsor),
    xPercent: boundedNumber(saved.xPercent, 0, 100, usual.xPercent),
    yPercent: boundedNumber(saved.yPercent, 0, 100, usual.yPercent),
    widthPercent: boundedNumber(saved.widthPercent, 2, 100, usual.widthPercent),
    opacity: boundedNumber(saved.opacity, 0.05, 1, usual.opacity),
    zIndex: wholeNumber(saved.zIndex, 1, 100, usual.zIndex),
    visible: saved.visible !== false,
    locked: saved.locked === true,
    showLandscape: flag(saved.showLandscape, usual.showLandscape),
    showPortrait: flag(saved.showPortrait, usual.showPortrait),
    ...normalizeOverlayBorder({ ...usual, ...saved }),
  }
}

/**
 * Nothing when the id, the file name or the type can't be accepted. What a sponsor has stays as it is: their feature brings
 * it into form when it reads it.
 */
export function normalizeOverlayStudioAsset(value: unknown): OverlayStudioAsset | undefined {
  const saved = record(value)
  const id = trimmed(saved.id)
  const fileName = trimmed(saved.fileName)
  const mimeType = Object.values(mediaTypes).find((type) => type === trimmed(saved.mimeType).toLowerCase())
  if (!ASSET_ID.test(id) || !FILE_NAME.test(fileName) || !mimeType) return undefined
  return {
    id,
    name: label(saved.name, LONGEST_NAME) || 'Overlay image',
    fileName,
    mimeType,
    mediaType: mimeType.startsWith('video/') ? 'video' : 'image',
    suggestedAccentColor: colour(saved.suggestedAccentColor, defaultAccent),
    ...normalizeMediaPlacement(saved, usualPlacement),
    ...normalizeOverlayTypography(saved),
    ...withoutAbsent({ sponsorBanner: saved.sponsorBanner, sponsorDetails: saved.sponsorDetails }),
  }
}

/** Nothing when the creator has no such asset. */
export function normalizeSceneLayer(
  value: unknown,
  assets: ReadonlyMap<string, OverlayStudioAsset>,
): OverlayStudioSceneLayer | undefined {
  const saved = record(value)
  const asset = assets.get(trimmed(saved.id))
  return asset && { id: asset.id, ...normalizeMediaPlacement(saved, asset) }
}

const placementFields = Object.keys(usualPlacement) as (keyof MediaPlacement)[]

/** The layer that an asset's own placement fields describe. */
export function layerOf(asset: OverlayStudioAsset): OverlayStudioSceneLayer {
  const placement = Object.fromEntries(placementFields.map((name) => [name, asset[name]]))
  return { id: asset.id, ...(placement as unknown as MediaPlacement) }
}
