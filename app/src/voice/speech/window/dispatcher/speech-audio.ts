const START_LIMIT = 10_000
/** Beyond the sound's own length. */
const STALL_SECONDS = 10
const LEAST_SECONDS = 15
const MOST_SECONDS = 120
const UNKNOWN_LENGTH = 60

/** How long a sound may take from its first moment on. */
function playingLimit(duration: number): number {
  const seconds = (Number.isFinite(duration) ? duration : UNKNOWN_LENGTH) + STALL_SECONDS
  return Math.min(MOST_SECONDS, Math.max(LEAST_SECONDS, seconds)) * 1000
}

/**
 * Plays one prepared element to its end. It fails when the sound doesn't start, stalls or breaks off, so that no element
 * ever holds up the speech behind it. A stop silences it at once and is no failure.
 */
export function playSpeechAudio(audio: HTMLMediaElement, playing: () => void, stop: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    let timer = setTimeout(() => settle('Natural voice audio could not start.'), START_LIMIT)

    function settle(failure?: string): void {
      clearTimeout(timer)
      stop.removeEventListener('abort', silence)
      Object.assign(audio, { onended: null, onpause: null, onerror: null, onplaying: null })
      if (failure) reject(new Error(failure))
      else resolve()
    }
    function silence(): void {
      audio.pause()
      settle()
    }

    stop.addEventListener('abort', silence)
    audio.onended = () => settle()
    // The browser also pauses a sound that has just come to its end.
    audio.onpause = () => settle(audio.ended ? undefined : 'Natural voice audio was interrupted.')
    audio.onerror = () => settle('Natural voice audio could not play.')
    audio.onplaying = () => {
      // Only the first start sets the limit, not one after a pause for loading.
      audio.onplaying = null
      clearTimeout(timer)
      timer = setTimeout(() => settle('Natural voice audio stalled.'), playingLimit(audio.duration))
      playing()
    }
    audio.play().catch(() => settle('Natural voice audio could not play.'))
  })
}
