/** The private names of what isn't one device of the system. Cameras and screens go by the names that the system gives them. */

/** Shows whichever window of another program fills a screen. */
export const broadcastFullscreenKey = 'qiv:fullscreen-auto'
/** Sounds like whichever window that is. */
export const broadcastFullscreenAudioKey = 'qiv:process-audio:fullscreen'
/** Everything that Windows plays. */
export const broadcastDesktopAudioKey = 'qiv:desktop-audio'

const PROCESS_AUDIO = 'qiv:process-audio:'
const PROCESS_KEY = /^qiv:process-audio:([1-9]\d{0,9}):([1-9]\d{0,19})$/
export const LARGEST_PROCESS_ID = 4_294_967_295

/** One run of a program. The system gives a process id to others once it has ended, so the start belongs to it. */
export interface ProcessRun {
  readonly pid: number
  readonly created: string
}

export function isBroadcastProcessAudio(key: string): boolean {
  return key.startsWith(PROCESS_AUDIO)
}

export function processAudioKey({ pid, created }: ProcessRun): string {
  return `${PROCESS_AUDIO}${pid}:${created}`
}

export function parseProcessAudioKey(key: string): ProcessRun {
  const [, pid, created] = PROCESS_KEY.exec(key) ?? []
  if (!created || Number(pid) > LARGEST_PROCESS_ID) throw new Error('Select an available application audio track.')
  return { pid: Number(pid), created }
}

export const broadcastDeviceKinds = ['camera', 'display', 'audio-input'] as const
export type BroadcastDeviceKind = (typeof broadcastDeviceKinds)[number]

/** What a source is, as far as the rules of sound care. The window may know this, but never a key. */
export type BroadcastCaptureRole = 'desktop-sound' | 'fullscreen-audio' | 'app-audio' | 'fullscreen'

export function broadcastCaptureRole(kind: BroadcastDeviceKind, key: string): BroadcastCaptureRole | undefined {
  if (kind === 'display') return key === broadcastFullscreenKey ? 'fullscreen' : undefined
  if (kind !== 'audio-input') return undefined
  if (key === broadcastDesktopAudioKey) return 'desktop-sound'
  if (key === broadcastFullscreenAudioKey) return 'fullscreen-audio'
  return isBroadcastProcessAudio(key) ? 'app-audio' : undefined
}
