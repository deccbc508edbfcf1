import { boundedNumber, isRecord, list, record, text, type UnknownRecord } from '../../base/core/normalize.ts'
import { type GiftRange, normalizeGiftRanges } from '../stream-events/gift-ranges.ts'
import { type AlertDecoration, normalizeAlertDecoration } from './alert-decoration.ts'
import type { AlertFamily } from './alert-family.ts'
import { assetMime, extensionOf } from './alert-media-kinds.ts'
import { type FollowRepeatWindow, followRepeatSetting } from './follow-repeat.ts'

/** A sound, picture or video that the creator chose. The file lies in the creator's alert asset folder. */
export interface LocalAlertAsset extends UnknownRecord {
  id: string
  kind: 'sound' | 'visual'
  /** The chosen file's own name. */
  name: string
  /** A bare file name. */
  fileName: string
  mimeType: string
  /** The packaged charity clip that it came from. */
  extraLifeMediaId?: string
}

/** Which sound and picture play for which event. */
export interface LocalAlertRule extends UnknownRecord {
  id: string
  /** "all" or a platform's id. */
  platform: string
  eventType: AlertFamily | (string & {})
  /** The name of a gift or reward that the rule is kept for; empty for every event of its type. */
  detail: string
  giftId?: string
  soundAssetId?: string
  visualAssetId?: string
  /** Missing: the rules below this one decide. False is a choice too. */
  useTikTokGiftImage?: boolean
  volume: number
  /** How long the alert stays on screen. */
  durationSeconds: number
  audioStartSeconds?: number
  audioDurationSeconds?: number
  videoSoundEnabled?: boolean
  giftRanges?: GiftRange[]
  decoration?: AlertDecoration
}

export const generalAlertId = (eventType: string) => `general-${eventType}`

/** Whether it is one of the built-in alerts, which play on every platform. */
export const isGeneralAlert = ({ id }: Pick<LocalAlertRule, 'id'>) => id.startsWith(generalAlertId(''))

export interface LocalAlertConfig extends UnknownRecord {
  followRepeatWindow: FollowRepeatWindow
  assets: LocalAlertAsset[]
  rules: LocalAlertRule[]
}

export const MOST_ALERT_RULES = 2000
export const MOST_ALERT_ASSETS = 2000
export const DEFAULT_VOLUME = 0.8
export const DEFAULT_SECONDS = 6

const BARE_FILE_NAME = /^[\w-][\w.-]{0,150}$/

/** The file name is joined to a folder and served, so anything but a plain name of a known kind drops the asset. */
function normalizeLocalAlertAsset(value: unknown): LocalAlertAsset | undefined {
  const saved = record(value)
  const id = text(saved.id, 100)
  const fileName = text(saved.fileName, 200)
  if (!id || !BARE_FILE_NAME.test(fileName)) return undefined
  return {
    ...saved,
    id,
    kind: saved.kind === 'sound' ? 'sound' : 'visual',
    name: text(saved.name, 255) || fileName,
    fileName,
    mimeType: assetMime(extensionOf(fileName)),
  }
}

const optionalFields = {
  giftId: 'string',
  soundAssetId: 'string',
  visualAssetId: 'string',
  useTikTokGiftImage: 'boolean',
  audioStartSeconds: 'number',
  audioDurationSeconds: 'number',
  videoSoundEnabled: 'boolean',
} as const

/** Fields of newer releases stay, so that a save here loses nothing. */
function normalizeLocalAlertRule(value: unknown): LocalAlertRule | undefined {
  if (!isRecord(value)) return undefined
  const { giftRanges, decoration, ...saved } = value
  const id = text(saved.id, 100)
  if (!id) return undefined
  for (const [field, type] of Object.entries(optionalFields)) {
    if (typeof saved[field] !== type) delete saved[field]
  }
  const ranges = savedRanges(giftRanges)
  const look = normalizeAlertDecoration(decoration)
  return {
    ...saved,
    id,
    platform: text(saved.platform, 30) || 'all',
    eventType: text(saved.eventType, 50) || 'all',
    detail: text(saved.detail, 100),
    volume: boundedNumber(saved.volume, 0, 1, DEFAULT_VOLUME),
    durationSeconds: boundedNumber(saved.durationSeconds, 2, 60, DEFAULT_SECONDS),
    ...(ranges && { giftRanges: ranges }),
    ...(look && { decoration: look }),
  }
}

function savedRanges(value: unknown): GiftRange[] | undefined {
  try {
    return value === undefined ? undefined : normalizeGiftRanges(value)
  } catch {
    // The rule plays its own media for every amount then, as it does without ranges.
    return undefined
  }
}

/** A creator's stored configuration; `undefined` stands for a creator who has none yet. */
export function normalizeLocalAlertConfig(value: unknown): LocalAlertConfig {
  const saved = record(value)
  return {
    ...saved,
    followRepeatWindow: followRepeatSetting(value),
    assets: list(saved.assets, MOST_ALERT_ASSETS, normalizeLocalAlertAsset),
    rules: list(saved.rules, MOST_ALERT_RULES, normalizeLocalAlertRule),
  }
}
