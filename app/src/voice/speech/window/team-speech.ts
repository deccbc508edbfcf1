import { clockTime, type StatusLine } from '../../../base/page-tools/window/index.ts'
import { isChatSpeech } from '../speech-queue.ts'
import type { SpeechDispatcher } from './dispatcher/speech-dispatcher.ts'

/** Between two skips, so that moderators hear the beginning of what they skip next. */
const BETWEEN_SKIPS = 300

export interface TeamSpeech {
  /** Skips the message that is being spoken. Further skips wait their turn; without speech they do nothing. */
  skipCurrentSpeechForTeam(): Promise<void>
  /** Takes in when the moderators' pause ends, 0 for none. */
  syncTeamSpeechPause(until: number): void
}

export function createTeamSpeech(
  dispatcher: Pick<SpeechDispatcher, 'active' | 'interrupt' | 'waiting'>,
  say: StatusLine['say'],
): TeamSpeech {
  let teamSkipInFlight = false
  let teamSkipsPending = 0
  let teamSpeechPauseShown = 0

  async function skipCurrentSpeechForTeam(): Promise<void> {
    if (teamSkipInFlight) {
      teamSkipsPending += 1
      return
    }
    if (!dispatcher.active) {
      teamSkipsPending = 0
      return
    }
    teamSkipInFlight = true
    say('Your team skipped that message.', 'waiting')
    await dispatcher.interrupt()
    if (teamSkipsPending > 0) setTimeout(skipNext, BETWEEN_SKIPS)
    else teamSkipInFlight = false
  }

  function skipNext(): void {
    teamSkipInFlight = false
    teamSkipsPending -= 1
    void skipCurrentSpeechForTeam()
  }

  return {
    skipCurrentSpeechForTeam,
    syncTeamSpeechPause(until) {
      if (until === teamSpeechPauseShown) return
      teamSpeechPauseShown = until
      if (!until) {
        say('Your team turned text-to-speech back on.')
        return
      }
      say(`Your team paused reading chat aloud until ${clockTime(until)}.`, 'waiting')
      dispatcher.waiting.keep((item) => !isChatSpeech(item))
      if (dispatcher.active && isChatSpeech(dispatcher.active)) void skipCurrentSpeechForTeam()
    },
  }
}
