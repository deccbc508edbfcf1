import { isRecord, type UnknownRecord } from './normalize.ts'
import type { PlatformId } from './platforms.ts'

export type ComputerRole = 'tavrin' | 'bridge' | 'combined'

export const computerRoles: readonly ComputerRole[] = ['tavrin', 'bridge', 'combined']

/** How far a platform's chat was delivered, so that a restart repeats nothing. Fields of newer releases stay. */
export interface ChatDeliveryCheckpoint extends UnknownRecord {
  acknowledgedMessageIds?: string[]
  /** The page token of any platform; the name is older than the other platforms' tokens. */
  youtubePageToken?: string
  serverInstanceId?: string
  gapVersion?: number
  lastSuccessfulPollAt?: string
}

/**
 * The computer's one saved record, `bridge.json`. Fields that it doesn't list stay as they are and are written back.
 * Only pairing, approval, sign-out and loading put another object in its place; everybody else changes it and saves.
 * The object and the device key together are the account session, so a replaced object tells pending work that its
 * creator is gone.
 */
export interface SavedSettings extends UnknownRecord {
  deviceName: string
  creatorId: string
  /** Base64 of the device key, encrypted by the system's protected storage. */
  encryptedToken: string
  mode?: ComputerRole
  tiktokSource?: string
  tiktokDirectHandle?: string
  tiktokChatAutoStart?: boolean
  desktopReaderId?: string
  chatDeliveryCheckpoints?: Partial<Record<PlatformId, ChatDeliveryCheckpoint>>
  cachedTavrinName?: string
  cachedProfileEncrypted?: string
  cachedProfileHash?: string
  accountDisplayName?: string
  /** Whose record this was when the creator signed out: another creator who pairs next inherits nothing personal. */
  previousCreatorId?: string
  desktopVoiceName?: string
  naturalVoicesInstalled?: boolean
  obsHost?: string
  obsPort?: number
  obsPasswordEncrypted?: string
  studioClipProgram?: string
  studioClipHotkey?: string
  tikfinityCompatibilityEnabled?: boolean
  tikfinityChatEnabled?: boolean
}

/** A record for a computer that was never paired. */
export function unpairedSettings(): SavedSettings {
  return { deviceName: 'My streaming computer', creatorId: '', encryptedToken: '' }
}

const textFields = [
  'deviceName',
  'creatorId',
  'encryptedToken',
  'tiktokSource',
  'tiktokDirectHandle',
  'desktopReaderId',
  'cachedTavrinName',
  'cachedProfileEncrypted',
  'cachedProfileHash',
  'accountDisplayName',
  'previousCreatorId',
  'desktopVoiceName',
  'obsHost',
  'obsPasswordEncrypted',
  'studioClipProgram',
  'studioClipHotkey',
]
const flagFields = [
  'tiktokChatAutoStart',
  'naturalVoicesInstalled',
  'tikfinityCompatibilityEnabled',
  'tikfinityChatEnabled',
]

/** Leaves out what has another type than this release reads; everything that it doesn't know stays. */
export function normalizeSavedSettings(value: UnknownRecord): SavedSettings {
  const saved = { ...value }
  for (const field of textFields) if (typeof saved[field] !== 'string') delete saved[field]
  for (const field of flagFields) if (typeof saved[field] !== 'boolean') delete saved[field]
  if (typeof saved.obsPort !== 'number') delete saved.obsPort
  if (!isRecord(saved.chatDeliveryCheckpoints)) delete saved.chatDeliveryCheckpoints
  if (!computerRoles.includes(saved.mode as ComputerRole)) delete saved.mode
  return { ...unpairedSettings(), ...saved }
}
