import type { AlertCard } from './alert-card.ts'
import { alertWords } from './alert-headline.ts'
import { type AlertOutputLifecycle, createAlertOutputLifecycle } from './alert-output-lifecycle.ts'
import { createAlertPreparation, type PreparedAlert } from './alert-preparation.ts'
import type { AlertQueue } from './alert-queue.ts'
import type { ReportAlert } from './alert-reports.ts'
import { createAlertSounds } from './alert-sounds.ts'
import { type AlertPicture, isVideo, viewerPicture } from './alert-visual.ts'
import type { PageAlert } from './page-alert.ts'
import type { Revised } from './revise-alert.ts'

export interface AlertPlayback {
  /** Shows the next card when none is on screen. */
  play(): void
  /** Ends the card that is on screen, at once, and answers its alert. */
  stop(): PageAlert[]
  /** Does the same when its alert isn't wanted any more, and goes on with the next one. */
  drop(unwanted: (alert: PageAlert) => boolean): PageAlert[]
  /** Lets the card that is on screen become what its alerts are now. Answers its alert when nothing is left of it. */
  revise(revise: (alert: PageAlert) => Revised): PageAlert[]
  mute(muted: boolean): void
}

/** A picture that needs longer comes in later than its card. */
const PATIENCE = 150

const visualShown = { action: 'visual_asset', status: 'delivered', detail: 'The visual was shown.' } as const
const visualFailed = {
  action: 'visual_asset',
  status: 'failed',
  detail: 'Visual could not load; keeping the alert text and sound.',
} as const
const cardShown = {
  action: 'browser_source',
  status: 'delivered',
  detail: 'The card was shown to its end.',
} as const
const cardFailed = {
  action: 'browser_source',
  status: 'failed',
  detail: 'The card could not be drawn; the next one follows.',
} as const

/** What is ready within a moment; nothing when it takes longer. */
async function soon<Result>(work: Promise<Result>): Promise<Result | undefined> {
  return Promise.race([work, new Promise<undefined>((resolve) => setTimeout(resolve, PATIENCE))])
}

/** Plays one card after the other. */
export function createAlertPlayback(card: AlertCard, queue: AlertQueue, report: ReportAlert): AlertPlayback {
  const sounds = createAlertSounds()
  const preparation = createAlertPreparation(card)
  let active: PageAlert | undefined
  /** Grows with every card that starts or stops: what is late for its card changes nothing. */
  let generation = 0
  let release = () => {}

  function playVideo(alert: PageAlert, { element }: AlertPicture, lifecycle: AlertOutputLifecycle): void {
    if (!(element instanceof HTMLVideoElement)) return
    const current = generation
    if (alert.videoSoundEnabled) sounds.addVideo(element)
    element.onended = lifecycle.videoEnded
    element.onerror = async () => {
      report(alert, visualFailed)
      const instead = await viewerPicture(alert)
      if (current === generation) card.showPicture(instead)
    }
    element.play().catch(() => {
      // A browser that wants a click before it makes a sound still shows the picture.
      element.muted = true
      element.play().catch(() => {})
    })
  }

  /** Starts the card's sound and its time. */
  function begin({ alert, visual }: PreparedAlert): AlertOutputLifecycle {
    const video = isVideo(alert) && !visual.failed
    const soundOfVideo = video && alert.videoSoundEnabled
    const lifecycle = createAlertOutputLifecycle({
      durationSeconds: alert.durationSeconds,
      video,
      audio: alert.soundUrl !== '' && !soundOfVideo,
      message: alertWords(alert).message,
      finish: () => end(alert),
    })
    const soundDone = (status: 'delivered' | 'failed', detail: string) => {
      report(alert, { action: 'audio_playback', status, detail })
      if (status === 'failed') lifecycle.audioFailed()
      else lifecycle.audioEnded()
    }
    const endSound = soundOfVideo ? undefined : sounds.playAlertAudio(alert, soundDone)
    release = () => {
      lifecycle.stop()
      endSound?.()
      visual.release()
    }
    return lifecycle
  }

  async function present(alert: PageAlert): Promise<void> {
    const current = generation
    const prepared = preparation.take(alert)
    const { visual, letters } = prepared
    release = visual.release
    const [inTime] = (await soon(Promise.all([visual.loaded, letters]))) ?? []
    if (current !== generation) return
    card.enter(alert, inTime)
    const lifecycle = begin(prepared)

    const picture = await visual.loaded
    if (current !== generation) return
    if (visual.failed) report(alert, visualFailed)
    if (!picture) return
    if (!visual.failed) report(alert, visualShown)
    if (!inTime) card.showPicture(picture)
    playVideo(alert, picture, lifecycle)
  }

  async function end(alert: PageAlert): Promise<void> {
    const current = generation
    sounds.leave()
    await card.leave()
    if (current !== generation) return
    report(alert, cardShown)
    stop()
    play()
  }

  /** One alert that can't be drawn must not keep all others from the stream. */
  function giveUp(alert: PageAlert): void {
    if (active !== alert) return
    report(alert, cardFailed)
    stop()
    play()
  }

  function play(): void {
    if (!active) {
      const next = queue.next()
      active = next
      generation += 1
      if (next) present(next).catch(() => giveUp(next))
    }
    preparation.prepare(queue.upcoming())
  }

  function stop(): PageAlert[] {
    const stopped = active ? [active] : []
    generation += 1
    active = undefined
    release()
    release = () => {}
    card.remove()
    preparation.prepare(queue.upcoming())
    return stopped
  }

  function drop(unwanted: (alert: PageAlert) => boolean): PageAlert[] {
    if (!active || !unwanted(active)) return []
    const dropped = stop()
    play()
    return dropped
  }

  function revise(reviseAlert: (alert: PageAlert) => Revised): PageAlert[] {
    const revised = active ? reviseAlert(active) : 'same'
    if (revised === 'gone') return drop(() => true)
    // Its card may still wait for its picture, and then comes in with these words.
    if (active && revised === 'changed') card.reword(active)
    return []
  }

  return { play, stop, drop, revise, mute: sounds.mute }
}
