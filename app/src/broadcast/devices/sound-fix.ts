/*
 * Turns a pressed button into a new list of audio ids. A conflict maps to the fixes offered for
 * it, and a fix maps to the roles it takes out. Applying one first drops the ids with those roles,
 * then, for two of the fixes, appends a replacement from the inventory. The given list is never
 * changed.
 */
import type { BroadcastCaptureRole } from './capture-kinds.ts'
import { type BroadcastDeviceInventory, findDevice } from './device-inventory.ts'
import type { BroadcastSoundConflict } from './sound-rules.ts'

/** What a creator can press when sounds don't go together. */
export const broadcastSoundFixes = {
  'keep-desktop-sound': 'Keep desktop sound',
  'keep-app-audio': 'Keep app audio',
  'remove-fullscreen-audio': 'Remove fullscreen app audio',
  'use-fullscreen-audio': 'Use fullscreen app audio',
  'use-microphone': 'Use microphone instead',
} as const
export type BroadcastSoundFix = keyof typeof broadcastSoundFixes

export const fixesOfConflict: Readonly<Record<BroadcastSoundConflict, readonly BroadcastSoundFix[]>> = {
  'sound-duplicate': ['keep-desktop-sound', 'keep-app-audio'],
  'fullscreen-audio-layer': ['remove-fullscreen-audio'],
  'sound-fullscreen': ['use-fullscreen-audio'],
}

/**
 * Taking these roles out is the first half of a fix; only the last two also add a sound.
 */
const removed: Readonly<Record<BroadcastSoundFix, readonly BroadcastCaptureRole[]>> = {
  'keep-desktop-sound': ['app-audio', 'fullscreen-audio'],
  'keep-app-audio': ['desktop-sound'],
  'remove-fullscreen-audio': ['fullscreen-audio'],
  'use-fullscreen-audio': ['desktop-sound'],
  'use-microphone': ['desktop-sound'],
}

/** The chosen sounds after a fix, in their order; null when it has nothing to change. */
export function applyBroadcastSoundFix(
  fix: BroadcastSoundFix,
  audioIds: readonly string[],
  inventory: BroadcastDeviceInventory,
): string[] | null {
  const roleOf = (id: string) => findDevice(inventory, 'audio-input', id)?.role
  // An id that the inventory doesn't know has no role, so it is kept.
  const kept = audioIds.filter((id) => removed[fix].every((role) => role !== roleOf(id)))
  if (kept.length === audioIds.length) return null
  const sounds = inventory.devices.filter(({ kind }) => kind === 'audio-input')
  if (fix === 'use-fullscreen-audio') {
    const fullscreen = sounds.find(({ role }) => role === 'fullscreen-audio')
    // Without such a device in the inventory, desktop sound is removed and nothing takes its
    // place.
    return fullscreen && !kept.includes(fullscreen.id) ? [...kept, fullscreen.id] : kept
  }
  if (fix !== 'use-microphone') return kept
  // An audio input without a role counts as a microphone.
  const microphones = sounds.filter(({ role }) => !role)
  if (microphones.some(({ id }) => kept.includes(id))) return kept
  // The first one in inventory order is added. With none, the answer is null and desktop sound
  // stays chosen, so the fix can't leave the creator without a sound.
  return microphones[0] ? [...kept, microphones[0].id] : null
}
