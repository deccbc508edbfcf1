import { desktopSoundUnavailableMessage } from '../../shared/sound.ts'
import { broadcastDesktopAudioKey } from '../capture-kinds.ts'

type MediaCapture = Pick<MediaDevices, 'getDisplayMedia' | 'getUserMedia'>

/** The picture that comes with the desktop's sound is never used. */
const SMALLEST_PICTURE = { frameRate: { ideal: 1, max: 1 }, width: { max: 320 }, height: { max: 180 } }

export async function captureDesktopLoopback(capture: Pick<MediaCapture, 'getDisplayMedia'>): Promise<MediaStream> {
  const stream = await capture.getDisplayMedia({ audio: true, video: SMALLEST_PICTURE }).catch(() => undefined)
  for (const picture of stream?.getVideoTracks() ?? []) {
    picture.stop()
    stream!.removeTrack(picture)
  }
  if (stream?.getAudioTracks().some(({ readyState }) => readyState === 'live')) return stream
  for (const track of stream?.getTracks() ?? []) track.stop()
  throw new Error(desktopSoundUnavailableMessage)
}

/** Opens a microphone or another input exactly as it sounds: what makes speech clear in a call spoils music. */
export function openSound(key: string, capture: MediaCapture = navigator.mediaDevices): Promise<MediaStream> {
  if (key === broadcastDesktopAudioKey) return captureDesktopLoopback(capture)
  const asItIs = { echoCancellation: false, noiseSuppression: false, autoGainControl: false }
  return capture.getUserMedia({ video: false, audio: { deviceId: { exact: key }, channelCount: 2, ...asItIs } })
}
