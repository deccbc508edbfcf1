import { record, type UnknownRecord } from '../../base/core/normalize.ts'
import { boxFields, hasNumbers, isInsideCanvas, isShare, type LayerBox, layerName } from './layer-rules.ts'

/** A file that a creator may let a broadcast play: a video of their projects, or what they use for alerts. */
export interface BroadcastMediaAsset {
  id: string
  library: 'studio' | 'alert'
  name: string
  kind: 'audio' | 'video'
}

/** A file that a broadcast plays while one format of a project is on air. Sound has a box too. */
export interface BroadcastMediaLayer extends LayerBox {
  id: string
  name: string
  assetId: string
  library: BroadcastMediaAsset['library']
  kind: BroadcastMediaAsset['kind']
  /** From 0 to 1. */
  volume: number
  visible: boolean
  locked: boolean
  loop: boolean
  /** From the beginning each time its scene comes on air. */
  restartOnScene: boolean
  muted: boolean
  plane: 'under-capture' | 'over-capture'
}

export interface ResolvedMediaLayer extends BroadcastMediaLayer {
  /** On the overlay server. */
  url: string
}

export const MOST_MEDIA_LAYERS = 8
/** Each needs a decoder of its own on each canvas. */
export const MOST_VIDEO_LAYERS = 4

const ID = /^media-[A-Za-z0-9-]{1,80}$/
const ASSET_ID = /^[A-Fa-f0-9-]{16,64}$/
const folders = { studio: '/studio-asset/', alert: '/asset/' } as const
const switches = ['visible', 'locked', 'loop', 'restartOnScene', 'muted'] as const

type File = Pick<BroadcastMediaLayer, 'id' | 'assetId' | 'library' | 'kind'>

/** The file that a layer plays; nothing for one that names none. */
export function mediaFileOf({ id, assetId, library, kind }: UnknownRecord): File | undefined {
  const named = typeof id === 'string' && ID.test(id)
  const found = typeof assetId === 'string' && ASSET_ID.test(assetId)
  if (!named || !found || (library !== 'studio' && library !== 'alert') || (kind !== 'audio' && kind !== 'video'))
    return undefined
  return { id, assetId, library, kind }
}

/** On the overlay server. */
export function mediaAddress({ library, assetId }: File): string {
  return folders[library] + encodeURIComponent(assetId)
}

function placeOf(entry: UnknownRecord): LayerBox & Pick<BroadcastMediaLayer, 'volume' | 'plane'> {
  if (!hasNumbers(entry, [...boxFields, 'volume'])) throw new Error('Check the media placement and volume.')
  const { xPercent, yPercent, widthPercent, heightPercent, opacity, volume, plane } = entry
  const box = { xPercent, yPercent, widthPercent, heightPercent, opacity }
  const fits = isInsideCanvas(box) && isShare(opacity) && isShare(volume)
  if (!fits || (plane !== 'under-capture' && plane !== 'over-capture'))
    throw new Error('Keep media inside the canvas and volume between 0 and 100%.')
  return { ...box, volume, plane }
}

function switchesOf(entry: UnknownRecord): Pick<BroadcastMediaLayer, (typeof switches)[number]> {
  if (switches.some((name) => typeof entry[name] !== 'boolean')) throw new Error('Check the media playback settings.')
  const { visible, locked, loop, restartOnScene, muted } = entry as unknown as BroadcastMediaLayer
  return { visible, locked, loop, restartOnScene, muted }
}

/** The media of one format, as new records. Throws a sentence for the creator at the first that isn't right. */
export function normalizeBroadcastMedia(value: unknown): BroadcastMediaLayer[] {
  if (value === undefined) return []
  if (!Array.isArray(value) || value.length > MOST_MEDIA_LAYERS)
    throw new Error('Choose no more than eight scene media layers.')
  const known = new Set<string>()
  let videos = 0
  return value.map((each) => {
    const entry = record(each)
    const file = mediaFileOf(entry)
    if (!file || known.has(file.id)) throw new Error('Choose a saved audio or video file.')
    known.add(file.id)
    if (file.kind === 'video') videos += 1
    if (videos > MOST_VIDEO_LAYERS) throw new Error('Choose no more than four scene videos per canvas.')
    const name = layerName(entry.name)
    if (!name) throw new Error('Choose a media name up to 60 characters.')
    return { ...file, name, ...placeOf(entry), ...switchesOf(entry) }
  })
}

/** The media with the addresses under which the overlay server has them. A file that is gone is refused. */
export function resolveBroadcastMedia(value: unknown, assets: readonly BroadcastMediaAsset[]): ResolvedMediaLayer[] {
  return normalizeBroadcastMedia(value).map((layer) => {
    const { assetId, library, kind } = layer
    if (!assets.some((asset) => asset.id === assetId && asset.library === library && asset.kind === kind))
      throw new Error('A saved scene media file is unavailable. Choose it again.')
    return { ...layer, url: mediaAddress(layer) }
  })
}
