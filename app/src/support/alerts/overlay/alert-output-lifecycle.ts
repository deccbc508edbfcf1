import { boundedNumber } from '../../../base/core/normalize.ts'
import { DEFAULT_SECONDS } from '../local-alert-config.ts'

/** The shortest time on screen, however short the sound is. */
const LEAST = 2000
/** For each letter of a message, which a short sound must not take away from whoever paid for it. */
const READING = 60
/** A sound may need this long to start, and shall still be heard to its end. */
const SOUND_START = 5000

interface Presentation {
  durationSeconds?: number
  video: boolean
  audio: boolean
  /** The viewer's words on the card. */
  message?: string
  /** Called once: `atLimit` when the time ran out before everything had ended by itself. */
  finish(atLimit: boolean): void
}

export interface AlertOutputLifecycle {
  videoEnded(): void
  audioEnded(): void
  /** The sound can't be heard: the card stays as long as one without a sound. */
  audioFailed(): void
  stop(): void
}

/** How long an alert or a clip lasts: 2 to 60 seconds. */
export function alertSeconds(...chosen: (number | undefined)[]): number {
  return boundedNumber(
    chosen.find((seconds) => seconds),
    2,
    60,
    DEFAULT_SECONDS,
  )
}

/** Decides when a card goes: with the last of its media, or after its length when it has none or they never end. */
export function createAlertOutputLifecycle(presentation: Presentation): AlertOutputLifecycle {
  const { durationSeconds, video, audio, message = '', finish } = presentation
  const length = alertSeconds(durationSeconds) * 1000
  const shownAt = performance.now()
  let videoPlays = video
  let audioPlays = audio
  let heard = audio
  let leastPassed = false
  let over = false

  function stop(): void {
    over = true
    clearTimeout(least)
    clearTimeout(cap)
  }
  function end(atLimit: boolean): void {
    stop()
    finish(atLimit)
  }
  function tryToEnd(): void {
    if (!over && leastPassed && (video || heard) && !videoPlays && !audioPlays) end(false)
  }

  const least = setTimeout(
    () => {
      leastPassed = true
      tryToEnd()
    },
    Math.min(length, LEAST + message.length * READING),
  )
  let cap = setTimeout(end, length + (audio ? SOUND_START : 0), true)

  return {
    videoEnded() {
      videoPlays = false
      tryToEnd()
    },
    audioEnded() {
      audioPlays = false
      tryToEnd()
    },
    audioFailed() {
      if (over) return
      heard = false
      audioPlays = false
      clearTimeout(cap)
      cap = setTimeout(end, shownAt + length - performance.now(), true)
      tryToEnd()
    },
    stop,
  }
}
