import type { DesktopCapturerSource } from 'electron'
import type { Core } from '../../../base/core/main/index.ts'
import {
  broadcastDesktopAudioKey,
  broadcastFullscreenAudioKey,
  broadcastFullscreenKey,
  processAudioKey,
} from '../capture-kinds.ts'
import type { DiscoveredBroadcastDevice } from './device-catalog.ts'
import type { NativeCaptureWindow } from './native-windows.ts'

/** The first Windows that lets a program hear a single other one. */
const HEARS_PROGRAMS = 20_348

type Desktop = Pick<Core['desktop'], 'desktopCapturer' | 'screen'>

/** Screens and windows, without pictures of them. */
export function desktopSources(
  { desktopCapturer }: Pick<Desktop, 'desktopCapturer'>,
  ...types: ('screen' | 'window')[]
): Promise<DesktopCapturerSource[]> {
  return desktopCapturer.getSources({ types, thumbnailSize: { width: 0, height: 0 }, fetchWindowIcons: false })
}

/** The screen that the system calls the first one. */
export async function primaryScreenSource(desktop: Desktop): Promise<DesktopCapturerSource | undefined> {
  const screens = await desktopSources(desktop, 'screen')
  const primary = String(desktop.screen.getPrimaryDisplay().id)
  return screens.find((source) => source.display_id === primary) ?? screens[0]
}

/** The system's number of the window that a source shows. */
export function windowOf({ id }: Pick<DesktopCapturerSource, 'id'>): string | undefined {
  const [kind, window] = id.split(':')
  return kind === 'window' ? window : undefined
}

interface Found {
  sources: readonly DesktopCapturerSource[]
  /** Cameras and microphones. */
  media: readonly DiscoveredBroadcastDevice[]
  /** Whose windows they are; nothing where the system can't tell. */
  windows?: readonly NativeCaptureWindow[]
  system: Pick<Core['host'], 'system' | 'release'>
}

/** All that a creator can choose from. */
export function capturableDevices({ sources, media, windows, system }: Found): DiscoveredBroadcastDevice[] {
  const onWindows = system.system === 'win32'
  const hears = onWindows && Number(system.release.split('.')[2]) >= HEARS_PROGRAMS
  const displays: DiscoveredBroadcastDevice[] = []
  /** Several windows of one program share its sound. */
  const sounds = new Map<string, DiscoveredBroadcastDevice>()
  const sound = (key: string, name: string) =>
    void sounds.set(key, { key, kind: 'audio-input', label: `App audio · ${name}` })

  for (const { id: key, name } of sources) {
    const number = windowOf({ id: key })
    const window = windows?.find((known) => known.window === number)
    // Of the app's own windows, and of those that can't be seen, the system tells nothing.
    if (number !== undefined && windows && !window) continue
    const label = `${number === undefined ? 'Display' : 'Window'} · ${name}`
    const audioKey = window && hears ? processAudioKey(window) : undefined
    if (audioKey) sound(audioKey, name)
    displays.push({
      key,
      kind: 'display',
      label,
      ...(audioKey && { audioKey }),
      ...(window && { identity: `${window.pid}:${window.created}` }),
    })
  }
  if (windows) {
    const audio = hears && { audioKey: broadcastFullscreenAudioKey }
    const label = 'Fullscreen · automatic window capture'
    displays.unshift({ key: broadcastFullscreenKey, kind: 'display', label, ...audio })
    if (hears) sound(broadcastFullscreenAudioKey, 'automatic fullscreen window')
  }
  const label = 'Windows desktop sound · default playback mix'
  const desktop = { key: broadcastDesktopAudioKey, kind: 'audio-input', label } as const
  return [...displays, ...media, ...(onWindows ? [desktop] : []), ...sounds.values()]
}
