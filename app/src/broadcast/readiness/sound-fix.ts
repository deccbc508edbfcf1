/*
 * Applies one sound fix to the chosen audio ids. Sounds whose role clashes with the fix are taken
 * out first, then two of the fixes put a replacement from the inventory at the end. The caller's
 * list isn't changed.
 */
import type { BroadcastCaptureRole } from '../devices/capture-kinds.ts'
import { type BroadcastDeviceInventory, findDevice } from '../devices/device-inventory.ts'
import type { BroadcastReadyFix } from './ready-item.ts'

export type BroadcastSoundFix = Extract<
  BroadcastReadyFix,
  'keep-desktop-sound' | 'keep-app-audio' | 'remove-fullscreen-audio' | 'use-fullscreen-audio' | 'use-microphone'
>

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
  // With a microphone, desktop sound and app audio chosen, "keep-app-audio" leaves the microphone
  // and the app audio.
  const kept = audioIds.filter((id) => removed[fix].every((role) => role !== roleOf(id)))
  if (kept.length === audioIds.length) return null
  const sounds = inventory.devices.filter(({ kind }) => kind === 'audio-input')
  if (fix === 'use-fullscreen-audio') {
    const fullscreen = sounds.find(({ role }) => role === 'fullscreen-audio')
    return fullscreen && !kept.includes(fullscreen.id) ? [...kept, fullscreen.id] : kept
  }
  if (fix !== 'use-microphone') return kept
  // An audio input without a role is taken for a microphone.
  const microphones = sounds.filter(({ role }) => !role)
  if (microphones.some(({ id }) => kept.includes(id))) return kept
  // With no microphone to offer, the result is null rather than a list that merely lost its
  // desktop sound.
  return microphones[0] ? [...kept, microphones[0].id] : null
}
