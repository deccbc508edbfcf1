import {
  type BroadcastCaptureRole,
  type BroadcastDeviceKind,
  broadcastCaptureRole,
  broadcastDesktopAudioKey,
} from './capture-kinds.ts'

export type BroadcastSoundConflict = 'sound-duplicate' | 'fullscreen-audio-layer' | 'sound-fullscreen'

export const broadcastSoundConflictMessages: Readonly<Record<BroadcastSoundConflict, string>> = {
  'sound-duplicate': 'Choose desktop sound or application sound, not both, to avoid capturing the same audio twice.',
  'fullscreen-audio-layer': 'Add an automatic fullscreen capture layer before you use its application sound.',
  'sound-fullscreen': 'Use the fullscreen application audio track instead of desktop sound with automatic capture.',
}

type Roles = readonly (BroadcastCaptureRole | undefined)[]

/** What can't be heard together: the same sound would reach viewers twice, or there is nothing that it could follow. */
export function broadcastSoundConflicts({ audio, displays }: { audio: Roles; displays: Roles }) {
  const desktop = audio.includes('desktop-sound')
  const fullscreenSound = audio.includes('fullscreen-audio')
  const fullscreen = displays.includes('fullscreen')
  const conflicts: BroadcastSoundConflict[] = []
  if (desktop && (fullscreenSound || audio.includes('app-audio'))) conflicts.push('sound-duplicate')
  if (fullscreenSound && !fullscreen) conflicts.push('fullscreen-audio-layer')
  if (fullscreen && desktop) conflicts.push('sound-fullscreen')
  return conflicts
}

/** A device that a prepared output opens. Only the main process and the output's own page know the key. */
export interface BroadcastCaptureBinding {
  readonly id: string
  readonly kind: BroadcastDeviceKind
  readonly key: string
}

export function assertBroadcastSoundBindings(bindings: readonly Omit<BroadcastCaptureBinding, 'id'>[]): void {
  const roles = (kind: BroadcastDeviceKind) =>
    bindings.filter((binding) => binding.kind === kind).map(({ key }) => broadcastCaptureRole(kind, key))
  const [conflict] = broadcastSoundConflicts({ audio: roles('audio-input'), displays: roles('display') })
  if (conflict) throw new Error(broadcastSoundConflictMessages[conflict])
}

/** Stands for any screen: its sound is wanted, and its picture is thrown away. */
export const broadcastLoopbackOnlySource = 'qiv:loopback-only'

/**
 * The screen or window from which an output's page may take the sound of the desktop; nothing when it may take none. Where
 * a screen is captured anyway it brings that sound, so that no other one is asked for.
 */
export function desktopAudioCaptureSource(
  bindings: readonly Pick<BroadcastCaptureBinding, 'kind' | 'key'>[],
): string | undefined {
  const wanted = bindings.some(({ kind, key }) => kind === 'audio-input' && key === broadcastDesktopAudioKey)
  if (!wanted) return undefined
  return bindings.find(({ kind }) => kind === 'display')?.key ?? broadcastLoopbackOnlySource
}
