import { boundedAlertAudio, type SoundOutcome } from './bounded-alert-audio.ts'
import { builtInAlertVolume, createBuiltInAlertSounds } from './built-in-alert-sound.ts'
import type { PageAlert } from './page-alert.ts'

export interface AlertSounds {
  readonly muted: boolean
  /** Plays the one sound of a card and answers how to end it. `done` is only called for a sound file. */
  playAlertAudio(alert: PageAlert, done: SoundOutcome): () => void
  mute(muted: boolean): void
}

/** What the wheel or a points drop sounds like when the creator chose nothing for it. */
const GAME_RESULT = 'chime'

export function createAlertSounds(): AlertSounds {
  const builtIn = createBuiltInAlertSounds()
  let alertMuted = false
  return {
    get muted() {
      return alertMuted
    },
    playAlertAudio(alert, done) {
      if (alert.soundUrl) return boundedAlertAudio({ ...alert, muted: alertMuted }, done, () => {})
      const sound = alert.builtInSound ?? (alert.rewardGame && GAME_RESULT)
      if (!alertMuted) builtIn.playBuiltInAlertSound(sound, builtInAlertVolume(alert.volume))
      return builtIn.stop
    },
    mute(muted) {
      alertMuted = muted
      if (muted) builtIn.stop()
    },
  }
}
