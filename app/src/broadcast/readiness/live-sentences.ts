import type {
  BroadcastLiveDiagnostic,
  BroadcastOverloadSnapshot,
  BroadcastPreparation,
  BroadcastReconnectSnapshot,
} from '../shared/live-state.ts'
import type { BroadcastConnectionCause, BroadcastEncoderCause, BroadcastLiveFailure } from '../shared/live-words.ts'
import type { BroadcastTransportCause } from '../shared/transport-error.ts'

const PLATFORM_NAME = /^[A-Za-z0-9 /]{1,40}$/

/**
 * What a destination does that has lost its connection, or whose platform refused the stream on the way back. A name that is
 * no platform's stays out of it.
 */
export function broadcastReconnectLabel(
  displayName: string,
  reconnect: BroadcastReconnectSnapshot,
  { othersStream = true, refused = false } = {},
): string {
  const { state, attempt, maxAttempts, retryInMs } = reconnect
  const name = PLATFORM_NAME.test(displayName) ? displayName : 'this destination'
  const tries = `(attempt ${attempt} of ${maxAttempts})`
  const others = othersStream ? ' Other outputs keep streaming.' : ''
  if (state !== 'waiting' || retryInMs === null) {
    return `Reconnecting to ${name}… ${tries}${others}`
  }
  const seconds = Math.max(1, Math.ceil(retryInMs / 1000))
  const why = refused ? 'The platform refused the stream.' : 'Connection lost.'
  return `${why} Reconnecting to ${name} in ${seconds} s ${tries}.${others}`
}

const seconds = (ms: number) => `${(ms / 1000).toFixed(1)} s`

function overloadAction(overload: BroadcastOverloadSnapshot, fps: number): string {
  const { skippedVideoFrames, syncDroppedAudioMs, silenceFilledAudioMs } = overload
  const skipped = Math.max((skippedVideoFrames * 1000) / fps, syncDroppedAudioMs)
  if (skipped >= 1) return `skipped ${seconds(skipped)} to keep the stream live and in sync`
  if (silenceFilledAudioMs < 1) return 'is keeping the stream live and in sync'
  return `filled ${seconds(silenceFilledAudioMs)} of missing sound with silence to keep the stream live`
}

/** What viewers missed since the computer couldn't keep up; empty while it does. */
export function broadcastOverloadLabel(overload: BroadcastOverloadSnapshot | null | undefined, fps: number): string {
  if (!overload || (fps !== 30 && fps !== 60)) return ''
  const action = overloadAction(overload, fps)
  if (overload.state === 'overloaded') {
    return `Your computer is overloaded. Tavrin ${action}. Close heavy apps or lower the frame rate.`
  }
  if (overload.state !== 'recovering') return ''
  const times = overload.events > 1 ? ` across ${overload.events} overloads` : ''
  return `Recovered. Tavrin ${action}${times}. The stream is running normally again.`
}

const encoderCauses: Readonly<Record<BroadcastEncoderCause, string>> = {
  'destination-rejected':
    'The destination rejected this stream. Check its server and stream key in Output settings, and whether the platform lets you go live.',
  network: 'This output lost its connection. Check your internet connection, then start again.',
  hardware:
    'The hardware encoder reported a failure. Close other programs that record or encode, or choose another encoder in Output settings.',
}

/** A key that has worked this evening isn't wrong. */
const REFUSED_AGAIN =
  'The destination rejected this stream when it came back. It may still hold the lost connection: wait a minute, then start again.'

/** Why a connection never came about. Usually the server or the key was mistyped, and the internet is fine. */
const openingCauses: Partial<Record<BroadcastConnectionCause, string>> = {
  dns: 'its server was not found',
  'connect-refused': 'its server refused it',
  'connect-timeout': 'its server did not answer',
  'tls-handshake': 'its server does not talk securely',
  'tls-certificate': 'its server could not prove who it is',
  'peer-reset': 'its server hung up',
  'peer-closed': 'its server hung up',
}

function connectionMessage({ delivery }: BroadcastLiveDiagnostic): string {
  const { stage, cause } = delivery?.transport ?? {}
  const why = stage === 'opening' && cause && openingCauses[cause]
  if (!why) return encoderCauses.network
  return `This output lost its connection before it was live: ${why}. Check its server and stream key in Output settings, and your internet connection.`
}

const transportCauses: Readonly<Record<BroadcastTransportCause, string>> = {
  'video-clock-late':
    'The picture fell behind its frame clock. Close heavy apps or lower the frame rate, then start again.',
  'source-stalled': 'The picture fell behind the shared Sound. Close heavy apps, then start again.',
  'write-timeout': 'The encoder stopped accepting frames. Close heavy apps or lower the bitrate, then start again.',
  'video-buffer-full':
    'The encoder could not take the picture fast enough. Close heavy apps or lower the frame rate, then start again.',
  'audio-buffer-full': 'The encoder could not take the sound fast enough. Close heavy apps, then start again.',
}

const exited = 'The encoder ended by itself. Start again, and choose another encoder in Output settings if it stays so.'
const soundStopped = 'The sound stopped, so this output ended. Check the Audio Mixer, then start again.'

const failures: Readonly<Record<BroadcastLiveFailure, string>> = {
  'access-check-failed':
    'Tavrin could no longer verify Broadcast access, so the stream ended. Check that this computer is connected to your account.',
  'scene-change-failed':
    'The scene change could not be confirmed, so the stream ended before viewers saw a wrong scene. Start again.',
  preparation:
    'The sources of this stream could not be opened. Check your camera, screen and sound, and close heavy apps, then start again.',
  'confirmation-timeout':
    'The platform did not take the stream in time. Check its server and stream key in Output settings, then start again.',
  // Also what becomes of a server that takes the connection and never answers.
  'video-delivery':
    'The picture did not reach this destination. Check its server in Output settings and your internet connection, then start again.',
  // A sound that stops by itself says so. Otherwise it ended with its page, as when a camera is unplugged.
  'audio-delivery':
    'A camera, screen or sound of this stream stopped, so this output ended. Check that all are connected, then start again.',
  'encoder-exit': exited,
  launch: 'The encoder could not be started. Verify it in Output settings; security software may hold it back.',
  'progress-invalid': exited,
  'progress-pipe': exited,
  'video-pipe': exited,
}

/** It is tried before anything is opened. */
const ENCODER_REFUSED =
  'Your encoder did not pass its check, so your stream did not start. Verify it in Output settings, then start again.'

/** Why a start failed before any output ran. What only a start finds out has a sentence of its own. */
export function broadcastPreparationMessage(preparation: BroadcastPreparation | undefined): string {
  if (!preparation?.failure || preparation.startReason) return ''
  const { failure, stage } = preparation
  return failure === 'preparation' && stage === 'readiness' ? ENCODER_REFUSED : failures[failure]
}

/**
 * Why an output failed, and what to do. The first cause says more than what followed from it. `endedInput` is the name of
 * the camera, screen or sound that its source ended with, where that is known.
 */
export function broadcastLiveFailureMessage(diagnostic: BroadcastLiveDiagnostic, endedInput = ''): string {
  const { failure, encoderCause, transportCause, overload, exitCode, stage, audioFailure, reconnectExhausted } =
    diagnostic
  if (failure === 'access-check-failed' || failure === 'scene-change-failed') return failures[failure]
  if (encoderCause === 'network') return connectionMessage(diagnostic)
  if (encoderCause === 'destination-rejected' && reconnectExhausted) return REFUSED_AGAIN
  if (encoderCause) return encoderCauses[encoderCause]
  if (transportCause === 'video-clock-late' && overload) {
    return 'Your computer stayed overloaded for more than a minute, so this output ended. Close heavy apps or lower the frame rate, then start again.'
  }
  if (transportCause) return transportCauses[transportCause]
  if (exitCode !== undefined && stage === 'preroll') {
    return 'The encoder exited before sending video. Verify it again in Output settings, or choose another one.'
  }
  if (endedInput && (audioFailure || failure === 'audio-delivery')) {
    return `“${endedInput}” stopped, so this output ended. Check that it is there and connected, then start again.`
  }
  if (audioFailure) return soundStopped
  if (reconnectExhausted) return encoderCauses.network
  return failure ? failures[failure] : 'This output ended, and its reason is not known. Start again.'
}
