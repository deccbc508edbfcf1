import { boundedNumber, colour, flag, record, text, type UnknownRecord, wholeNumber } from '../core/normalize.ts'
import { defaultAccent } from './suggested-accent.ts'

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

/** An imported picture or video. Its placement fields hold the values of the layout that is open. */
export interface OverlayStudioAsset extends UnknownRecord {
  id: string
  name: string
  /** A bare file name in the creator's asset folder. */
  fileName: string
  mimeType: MimeType
  mediaType: 'image' | 'video'
  plane: 'backdrop' | 'foreground'
  xPercent: number
  yPercent: number
  widthPercent: number
  opacity: number
  zIndex: number
  visible: boolean
  locked: boolean
  showLandscape: boolean
  showPortrait: boolean
  suggestedAccentColor: string
}

const LONGEST_NAME = 120
const ASSET_ID = /^[0-9a-f-]{16,64}$/i
const FILE_NAME = /^[0-9a-f-]{16,64}\.(?:gif|png|jpe?g|webp|mp4|webm)$/i

function trimmed(value: unknown): string {
  return typeof value === 'string' ? value.trim() : ''
}

function assetName(value: unknown): string {
  const name = trimmed(typeof value === 'string' ? value.replace(/[\u0000-\u001f\u007f]/g, '') : '')
  return text(name, LONGEST_NAME) || 'Overlay image'
}

/** Fields that this release doesn't know stay. Nothing when the id, the file name or the type can't be accepted. */
export function normalizeOverlayStudioAsset(value: unknown): OverlayStudioAsset | undefined {
  const saved = record(value)
  const id = trimmed(saved.id)
  const fileName = trimmed(saved.fileName)
  const mimeType = Object.values(mediaTypes).find((type) => type === trimmed(saved.mimeType).toLowerCase())
  if (!ASSET_ID.test(id) || !FILE_NAME.test(fileName) || !mimeType) return undefined
  return {
    ...saved,
    id,
    name: assetName(saved.name),
    fileName,
    mimeType,
    mediaType: mimeType.startsWith('video/') ? 'video' : 'image',
    plane: saved.plane === 'backdrop' ? 'backdrop' : 'foreground',
    xPercent: boundedNumber(saved.xPercent, 0, 100, 50),
    yPercent: boundedNumber(saved.yPercent, 0, 100, 50),
    widthPercent: boundedNumber(saved.widthPercent, 2, 100, 25),
    opacity: boundedNumber(saved.opacity, 0.05, 1, 1),
    zIndex: wholeNumber(saved.zIndex, 1, 100, 20),
    visible: flag(saved.visible, true),
    locked: flag(saved.locked),
    showLandscape: flag(saved.showLandscape, true),
    showPortrait: flag(saved.showPortrait, true),
    suggestedAccentColor: colour(saved.suggestedAccentColor, defaultAccent),
  }
}
