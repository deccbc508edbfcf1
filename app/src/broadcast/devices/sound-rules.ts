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

/** Where desktop sound comes from. Where a screen is captured anyway its capture brings it, so that it is taken once. */
export type DesktopSoundPlan = { mode: 'none' } | { mode: 'loopback' } | { mode: 'display'; displayId: string }

/** Stands for any screen: its sound is wanted, and its picture is thrown away. */
export const broadcastLoopbackOnlySource = 'qiv:loopback-only'

export function desktopSoundPlan(bindings: readonly BroadcastCaptureBinding[]): DesktopSoundPlan {
  const wanted = bindings.some(({ kind, key }) => kind === 'audio-input' && key === broadcastDesktopAudioKey)
  if (!wanted) return { mode: 'none' }
  const display = bindings.find(({ kind }) => kind === 'display')
  return display ? { mode: 'display', displayId: display.id } : { mode: 'loopback' }
}

/** The screen or window from which the output's page may take desktop sound; nothing when it may take none. */
export function desktopAudioCaptureSource(bindings: readonly BroadcastCaptureBinding[]): string | undefined {
  const plan = desktopSoundPlan(bindings)
  if (plan.mode === 'none') return undefined
  if (plan.mode === 'loopback') return broadcastLoopbackOnlySource
  return bindings.find(({ kind, id }) => kind === 'display' && id === plan.displayId)?.key
}

const UNAVAILABLE = '[QIV_BROADCAST_SOURCE:desktop-display]'
export const desktopSoundUnavailableMessage = `${UNAVAILABLE} Windows desktop sound could not be captured on this computer.`

export function isDesktopSoundUnavailable(error: unknown): boolean {
  return error instanceof Error && error.message.includes(UNAVAILABLE)
}
