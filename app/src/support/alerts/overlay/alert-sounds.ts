import { LEAVING } from './alert-card.ts'
import { boundedAlertAudio, type SoundOutcome } from './bounded-alert-audio.ts'
import { builtInAlertVolume, createBuiltInAlertSounds } from './built-in-alert-sound.ts'
import { fadeOut } from './fade-out.ts'
import type { PageAlert } from './page-alert.ts'

export interface AlertSounds {
  /** Plays the one sound of a card and answers how to end it. `done` is only called for a sound file. */
  playAlertAudio(alert: PageAlert, done: SoundOutcome): () => void
  /** Takes in a video that plays with its own sound. */
  addVideo(video: HTMLVideoElement): void
  /** What is still heard goes out together with its card. */
  leave(): void
  /** Also silences what plays now. */
  mute(muted: boolean): void
}

/** What the wheel or a points drop sounds like when the creator chose nothing for it. */
const GAME_RESULT = 'chime'

export function createAlertSounds(): AlertSounds {
  const builtIn = createBuiltInAlertSounds()
  let alertMuted = false
  let player: HTMLMediaElement | undefined
  return {
    playAlertAudio(alert, done) {
      if (alert.soundUrl) {
        player = new Audio()
        return boundedAlertAudio({ ...alert, muted: alertMuted }, done, () => {}, player)
      }
      const sound = alert.builtInSound ?? (alert.rewardGame && GAME_RESULT)
      if (!alertMuted) builtIn.playBuiltInAlertSound(sound, builtInAlertVolume(alert.volume))
      return builtIn.stop
    },
    addVideo(video) {
      player = video
      video.muted ||= alertMuted
    },
    leave() {
      if (player) fadeOut(player, LEAVING)
    },
    mute(muted) {
      alertMuted = muted
      if (!muted) return
      builtIn.stop()
      if (player) player.muted = true
    },
  }
}
