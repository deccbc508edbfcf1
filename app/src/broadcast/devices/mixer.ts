import { type BroadcastDeviceInventory, findDevice } from './device-inventory.ts'

export const MOST_SOUNDS = 4
export const MOST_CHANNELS = 64
export const LOWEST_DB = -60
export const HIGHEST_DB = 6
const LONGEST_ID = 128
const LONGEST_NAME = 80

/** Channels that belong to no device: everything together, and what the overlays play. */
export const MASTER_CHANNEL = 'mix'
export const GRAPHICS_CHANNEL = 'graphics'
/** What the channel of a scene's file begins with. */
export const MEDIA_CHANNEL = 'media:'

export interface BroadcastMixerChannel {
  /** `mix`, `graphics`, a device's id, or `media:` and a scene's file. */
  id: string
  name: string
  db: number
  muted: boolean
}

/** One creator's mix. It describes only; nothing is opened because of it. */
export interface BroadcastMixerState {
  version: 1
  revision: number
  /** Devices whose sound is taken. */
  selectedIds: string[]
  /** How loud each sound is. One that isn't selected keeps its channel until it comes back. */
  channels: BroadcastMixerChannel[]
}

export function emptyBroadcastMixer(): BroadcastMixerState {
  return { version: 1, revision: 0, selectedIds: [], channels: [] }
}

function isPlainText(value: unknown, longest: number): value is string {
  return typeof value === 'string' && value.length <= longest && !/[\u0000-\u001f\u007f]/.test(value)
}

function isChannelId(value: unknown): value is string {
  return isPlainText(value, LONGEST_ID) && value !== ''
}

function isSelectable(id: unknown): boolean {
  return isChannelId(id) && id !== MASTER_CHANNEL && id !== GRAPHICS_CHANNEL
}

function isChannel(value: unknown): value is BroadcastMixerChannel {
  const { id, name, db, muted } = (value ?? {}) as Partial<BroadcastMixerChannel>
  const loud = Number.isFinite(db) && db! >= LOWEST_DB && db! <= HIGHEST_DB
  return isChannelId(id) && isPlainText(name, LONGEST_NAME) && loud && typeof muted === 'boolean'
}

function areDistinct(values: readonly unknown[], most: number): boolean {
  return values.length <= most && new Set(values).size === values.length
}

function isMixer(value: unknown): value is BroadcastMixerState {
  const { version, revision, selectedIds, channels } = (value ?? {}) as Partial<BroadcastMixerState>
  if (version !== 1 || !Number.isSafeInteger(revision) || revision! < 0) return false
  if (!Array.isArray(selectedIds) || !areDistinct(selectedIds, MOST_SOUNDS) || !selectedIds.every(isSelectable))
    return false
  if (!Array.isArray(channels) || !channels.every(isChannel)) return false
  return areDistinct(
    channels.map(({ id }) => id),
    MOST_CHANNELS,
  )
}

/** A new record with what belongs to a mix and nothing else. */
export function validateBroadcastMixer(value: unknown): BroadcastMixerState {
  if (!isMixer(value)) throw new Error('Invalid Audio Mixer settings.')
  return {
    version: 1,
    revision: value.revision,
    selectedIds: [...value.selectedIds],
    channels: value.channels.map(({ id, name, db, muted }) => ({ id, name, db, muted })),
  }
}

/** By what a channel's samples are multiplied. */
export function mixerGain(channel?: Partial<Pick<BroadcastMixerChannel, 'db' | 'muted'>>): number {
  return channel?.muted ? 0 : 10 ** ((channel?.db ?? 0) / 20)
}

/** Puts a sound that is there in the place of one that is gone. The creator chooses it; nothing is ever replaced unasked. */
export function reconnectBroadcastSound(
  state: BroadcastMixerState,
  oldId: string,
  newId: string,
  inventory: BroadcastDeviceInventory,
): BroadcastMixerState {
  const { selectedIds, channels, ...mixer } = validateBroadcastMixer(state)
  const gone = selectedIds.includes(oldId) && !findDevice(inventory, 'audio-input', oldId)
  if (!gone || selectedIds.includes(newId) || !findDevice(inventory, 'audio-input', newId))
    throw new Error('Choose an available audio input that is not already selected.')
  const known = channels.some(({ id }) => id === newId)
  return validateBroadcastMixer({
    ...mixer,
    selectedIds: selectedIds.map((id) => (id === oldId ? newId : id)),
    channels: known
      ? channels
      : channels.map((channel) => (channel.id === oldId ? { ...channel, id: newId } : channel)),
  })
}
