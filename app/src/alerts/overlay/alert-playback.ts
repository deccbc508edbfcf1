import type { AlertCard } from './alert-card.ts'
import { type AlertOutputLifecycle, createAlertOutputLifecycle } from './alert-output-lifecycle.ts'
import type { AlertQueue } from './alert-queue.ts'
import type { ReportAlert } from './alert-reports.ts'
import { type AlertPicture, type AlertVisual, createAlertVisual, isVideo, viewerPicture } from './alert-visual.ts'
import { boundedAlertAudio, type SoundOutcome } from './bounded-alert-audio.ts'
import { builtInAlertVolume, createBuiltInAlertSounds } from './built-in-alert-sound.ts'
import type { PageAlert } from './page-alert.ts'

export interface AlertPlayback {
  /** Shows the next card when none is on screen, and loads the picture of the one after it. */
  play(): void
  /** Ends the card that is on screen, at once. */
  stop(): void
  mute(muted: boolean): void
}

/** What a card needs that has to be loaded. It loads while the alert waits for its turn. */
interface Prepared {
  alert: PageAlert
  visual: AlertVisual
  letters: Promise<unknown>
}

/** A picture that needs longer comes in later than its card. */
const PICTURE_PATIENCE = 150
/** What the wheel or a points drop sounds like when the creator chose nothing for it. */
const GAME_RESULT_SOUND = 'chime'

const visualFailed = {
  action: 'visual_asset',
  status: 'failed',
  detail: 'Visual could not load; keeping the alert text and sound.',
} as const

function patience(): Promise<undefined> {
  return new Promise((resolve) => setTimeout(resolve, PICTURE_PATIENCE))
}

/** Plays one card after the other. */
export function createAlertPlayback(card: AlertCard, queue: AlertQueue, report: ReportAlert): AlertPlayback {
  const sounds = createBuiltInAlertSounds()
  let alertMuted = false
  let playing = false
  /** Grows with every card that starts or stops: what is late for its card changes nothing. */
  let generation = 0
  let prepared: Prepared | undefined
  let release = () => {}

  function prepare(alert: PageAlert | undefined): void {
    if (prepared?.alert === alert) return
    prepared?.visual.release()
    prepared = alert && { alert, visual: createAlertVisual(alert), letters: card.loadLetters(alert) }
  }

  function takePrepared(alert: PageAlert): Prepared {
    prepare(alert)
    const taken = prepared!
    prepared = undefined
    return taken
  }

  /** Answers how to end the sound. `done` is only called for a sound file. */
  function playAlertAudio(alert: PageAlert, done: SoundOutcome): () => void {
    if (alert.soundUrl) return boundedAlertAudio({ ...alert, muted: alertMuted }, done, () => {})
    const sound = alert.builtInSound ?? (alert.rewardGame && GAME_RESULT_SOUND)
    if (!alertMuted) sounds.playBuiltInAlertSound(sound, builtInAlertVolume(alert.volume))
    return sounds.stop
  }

  function startVideo(alert: PageAlert, { element }: AlertPicture, lifecycle: AlertOutputLifecycle): void {
    if (!(element instanceof HTMLVideoElement)) return
    const current = generation
    async function giveUp(): Promise<void> {
      report(alert, visualFailed)
      const instead = await viewerPicture(alert)
      if (current === generation) card.showPicture(instead)
    }
    element.onended = lifecycle.videoEnded
    element.onerror = giveUp
    element.muted ||= alertMuted
    element.play().catch(() => {
      // A browser that wants a click before it makes a sound still shows the picture.
      element.muted = true
      element.play().catch(() => {})
    })
  }

  async function present(alert: PageAlert): Promise<void> {
    const current = generation
    const { visual, letters } = takePrepared(alert)
    release = visual.release
    const [picture] = (await Promise.race([Promise.all([visual.loaded, letters]), patience()])) ?? []
    if (current !== generation) return
    card.enter(alert, picture)

    const ownVideoSound = isVideo(alert) && alert.videoSoundEnabled && !visual.failed
    const lifecycle = createAlertOutputLifecycle({
      durationSeconds: alert.durationSeconds,
      video: isVideo(alert) && !visual.failed,
      audio: alert.soundUrl !== '' && !ownVideoSound,
      finish: () => end(alert),
    })
    const endSound = ownVideoSound
      ? () => {}
      : playAlertAudio(alert, (status, detail) => {
          report(alert, { action: 'audio_playback', status, detail })
          lifecycle.audioEnded()
        })
    release = () => {
      lifecycle.stop()
      endSound()
      visual.release()
    }
    prepare(queue.upcoming())

    const late = picture ?? (await visual.loaded)
    if (visual.failed) report(alert, visualFailed)
    else if (late) report(alert, { action: 'visual_asset', status: 'delivered', detail: 'The visual was shown.' })
    if (current !== generation || !late) return
    if (late !== picture) card.showPicture(late)
    startVideo(alert, late, lifecycle)
  }

  async function end(alert: PageAlert): Promise<void> {
    const current = generation
    await card.leave()
    if (current !== generation) return
    report(alert, { action: 'browser_source', status: 'delivered', detail: 'The card was shown to its end.' })
    stop()
    play()
  }

  function play(): void {
    const alert = playing ? undefined : queue.next()
    if (alert) {
      playing = true
      generation += 1
      void present(alert)
    } else {
      prepare(queue.upcoming())
    }
  }

  function stop(): void {
    generation += 1
    playing = false
    release()
    release = () => {}
    card.remove()
    prepare(queue.upcoming())
  }

  return {
    play,
    stop,
    mute(muted) {
      alertMuted = muted
      if (muted) sounds.stop()
    },
  }
}
