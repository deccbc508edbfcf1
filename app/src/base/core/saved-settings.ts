import { isRecord, type Known, type UnknownRecord } from './normalize.ts'
import type { PlatformId } from './platforms.ts'

export type ComputerRole = 'tavrin' | 'bridge' | 'combined'

export const computerRoles: readonly ComputerRole[] = ['tavrin', 'bridge', 'combined']

/** How far a platform's chat was delivered. The record holds it only until the chat readers have taken it over. */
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
  /** The computer and folder that the reader's id is for. */
  desktopReaderHome?: string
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

type Reader = (value: unknown) => boolean

const isText: Reader = (value) => typeof value === 'string'
const isFlag: Reader = (value) => typeof value === 'boolean'

/** Whether a stored value has its field's type. A field of `SavedSettings` that is missing here is a type error. */
const readers: { [Field in keyof Known<SavedSettings>]-?: Reader } = {
  deviceName: isText,
  creatorId: isText,
  encryptedToken: isText,
  mode: (value) => computerRoles.includes(value as ComputerRole),
  tiktokSource: isText,
  tiktokDirectHandle: isText,
  tiktokChatAutoStart: isFlag,
  desktopReaderId: isText,
  desktopReaderHome: isText,
  chatDeliveryCheckpoints: isRecord,
  cachedTavrinName: isText,
  cachedProfileEncrypted: isText,
  cachedProfileHash: isText,
  accountDisplayName: isText,
  previousCreatorId: isText,
  desktopVoiceName: isText,
  naturalVoicesInstalled: isFlag,
  obsHost: isText,
  obsPort: (value) => typeof value === 'number',
  obsPasswordEncrypted: isText,
  studioClipProgram: isText,
  studioClipHotkey: isText,
  tikfinityCompatibilityEnabled: isFlag,
  tikfinityChatEnabled: isFlag,
}

/** Leaves out what has another type than this release reads; everything that it doesn't know stays. */
export function normalizeSavedSettings(value: UnknownRecord): SavedSettings {
  const fits = ([field, held]: [string, unknown]) =>
    !Object.hasOwn(readers, field) || readers[field as keyof typeof readers](held)
  return { ...unpairedSettings(), ...Object.fromEntries(Object.entries(value).filter(fits)) }
}
