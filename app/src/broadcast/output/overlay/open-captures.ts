import { broadcastFullscreenKey } from '../../devices/capture-kinds.ts'
import type { BroadcastDevice } from '../../devices/device-inventory.ts'
import type { OutputConfiguration } from '../output-configuration.ts'

/** A window of another program, as the system names it. */
const WINDOW_KEY = /^window:[1-9]\d{0,19}:\d+$/
const LARGEST = { width: 3840, height: 2160 }

/** The desktop shell's way to name the screen or window that a page captures. */
interface DesktopConstraints {
  mandatory: Record<string, string | number>
}

export function captureDesktop(key: string, fps: number): Promise<MediaStream> {
  const video: DesktopConstraints = {
    mandatory: {
      chromeMediaSource: 'desktop',
      chromeMediaSourceId: key,
      maxWidth: LARGEST.width,
      maxHeight: LARGEST.height,
      maxFrameRate: fps,
    },
  }
  return navigator.mediaDevices.getUserMedia({ audio: false, video: video as unknown as MediaTrackConstraints })
}

function captureCamera(key: string, fps: number): Promise<MediaStream> {
  const size = { width: { ideal: 1920 }, height: { ideal: 1080 }, frameRate: { ideal: fps } }
  return navigator.mediaDevices.getUserMedia({ audio: false, video: { deviceId: { exact: key }, ...size } })
}

/** What an automatic capture shows while no window fills a screen. */
export function captureNothing(): MediaStream {
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = 2
  // Without a context, the stream never gets a picture.
  canvas.getContext('2d')?.clearRect(0, 0, 2, 2)
  return canvas.captureStream(1)
}

export function isWindowKey(key: unknown): key is string {
  return typeof key === 'string' && WINDOW_KEY.test(key)
}

/** Opens the devices of an output by the keys that the main process gave it. */
export function captureOpener({ bindings, fps = 30 }: Pick<OutputConfiguration, 'bindings' | 'fps'>) {
  return async ({ id, kind }: BroadcastDevice): Promise<MediaStream> => {
    const binding = bindings.find((bound) => bound.id === id && bound.kind === kind)
    if (!binding) throw new Error('This device was not prepared.')
    if (binding.key === broadcastFullscreenKey) return captureNothing()
    return kind === 'camera' ? captureCamera(binding.key, fps) : captureDesktop(binding.key, fps)
  }
}
