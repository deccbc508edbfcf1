import { boundedNumber } from '../../../base/core/normalize.ts'
import { DEFAULT_VOLUME } from '../local-alert-config.ts'
import { alertSeconds } from './alert-output-lifecycle.ts'
import { fadeOut } from './fade-out.ts'

export interface AlertSound {
  soundUrl: string
  volume?: number
  audioStartSeconds?: number
  audioDurationSeconds?: number
  durationSeconds?: number
  muted?: boolean
}

export type SoundOutcome = (status: 'delivered' | 'failed', detail: string) => void

/** From the call to the first tone, whatever hangs. */
const START_LIMIT = 5000
/** Some files never tell how long they are. */
const METADATA_PATIENCE = 350
const MOST_ATTEMPTS = 3
const RETRY_STEP = 250
const LATEST_START = 600
/** A song that is longer than its alert goes out within this time. */
const FADE = 400

/** Plays one sound. Either `done` is called, once, or the caller cancels with the function that it gets back. */
export function boundedAlertAudio(
  alert: AlertSound,
  done: SoundOutcome,
  started: () => void,
  player = new Audio(),
): () => void {
  let settled = false
  let attempting = false
  let attempt = 0
  let failures = 0
  let retry: ReturnType<typeof setTimeout> | undefined
  let clip: ReturnType<typeof setTimeout> | undefined
  let lastNotes: ReturnType<typeof setTimeout> | undefined
  let endFade = () => {}

  function settle(): void {
    settled = true
    for (const timer of [watchdog, patience, retry, clip, lastNotes]) clearTimeout(timer)
    endFade()
    player.onended = player.onerror = player.onloadedmetadata = null
    player.pause()
    // Without this the element keeps the file in memory.
    player.removeAttribute('src')
    player.load()
  }
  function complete(...[status, detail]: Parameters<SoundOutcome>): void {
    if (settled) return
    settle()
    done(status, detail)
  }
  const completed = () => complete('delivered', 'Sound playback completed.')

  function seek(): void {
    const latest = Number.isFinite(player.duration) ? Math.max(0, player.duration - 0.1) : LATEST_START
    try {
      player.currentTime = boundedNumber(alert.audioStartSeconds, 0, latest, 0)
    } catch {
      // A file that can't be sought in plays from its start.
    }
  }

  /** One fault often shows twice: the request is refused, and the element reports an error. */
  function fail(failed: number): void {
    if (settled || failed !== attempt) return
    attempting = false
    attempt += 1
    failures += 1
    clearTimeout(patience)
    if (failures < MOST_ATTEMPTS) retry = setTimeout(begin, failures * RETRY_STEP)
    else complete('failed', 'Sound could not start after three attempts.')
  }

  async function begin(): Promise<void> {
    if (settled || attempting) return
    attempting = true
    const current = attempt
    if (player.error) player.load()
    seek()
    try {
      await player.play()
    } catch {
      return fail(current)
    }
    if (settled) return player.pause()
    // A sound that broke off and goes on doesn't begin anew.
    if (clip) return
    clearTimeout(watchdog)
    const length = alertSeconds(alert.audioDurationSeconds, alert.durationSeconds) * 1000
    clip = setTimeout(completed, length)
    lastNotes = setTimeout(() => {
      endFade = fadeOut(player, FADE)
    }, length - FADE)
    started()
  }

  const watchdog = setTimeout(complete, START_LIMIT, 'failed', 'Alert sound timed out; the alert queue continued.')
  const patience = setTimeout(begin, METADATA_PATIENCE)
  player.preload = 'auto'
  player.muted = alert.muted === true
  player.volume = boundedNumber(alert.volume, 0, 1, DEFAULT_VOLUME)
  player.onended = completed
  player.onerror = () => fail(attempt)
  player.onloadedmetadata = begin
  player.src = alert.soundUrl
  player.load()

  return () => {
    if (!settled) settle()
  }
}
