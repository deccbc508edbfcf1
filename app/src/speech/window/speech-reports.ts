/*
 * Turns the endings and changes that speech reports into sentences for the creator. They land in
 * three places: the header's detail line, the timing line and whatever `sayOfVoice` writes to.
 * Endings all pass through `tell`, which picks the place by `how`; the other reports write their
 * sentence directly.
 */
import { VOICE_SKIPPED_NOTICE } from '../../voices/natural-voice-choice.ts'
import { friendlyBridgeError } from '../../window-shell/bridge-error.ts'
import { byId, type StatusLine, setText } from '../../window-shell/window/index.ts'
import type { Ending } from './speak-pieces.ts'
import type { SpeechReports } from './speech-dispatcher.ts'
import type { SpeechOutput } from './speech-output.ts'

export interface SpeechReportsParts {
  timing: StatusLine
  output: SpeechOutput
  /** Writes how the natural voice does. */
  sayOfVoice(sentence: string): void
  changed(): void
}

const playsWell = 'Natural voice is playing normally.'
const triesAgain = 'Voice preparation failed. Trying your voice once more…'

/** Tells the creator what becomes of speech. */
export function createSpeechReports({ timing, output, sayOfVoice, changed }: SpeechReportsParts): SpeechReports {
  // Looks the element up at each call, so creating the reports doesn't need it on the page yet.
  const sayInHeader = (sentence: string) => setText(byId('detail'), sentence)

  function tell(ending: Ending): void {
    if (ending.how === 'spoken') {
      sayOfVoice(playsWell)
      timing.say('')
    }
    // The voice's own line keeps its last sentence here; only the header tells of the
    // interruption.
    if (ending.how === 'interrupted') sayInHeader(friendlyBridgeError(ending.error, 'Voice playback failed.'))
    if (ending.how === 'unheard') output.blockTtsOutput((ending.error as Error).message)
    if (ending.how !== 'unprepared') return
    console.error(
      'QIV Tavrin voice could not play a message:',
      friendlyBridgeError(ending.error, 'Voice playback failed.'),
    )
    sayOfVoice(VOICE_SKIPPED_NOTICE)
    sayInHeader(VOICE_SKIPPED_NOTICE)
  }

  return {
    skipped: () => timing.say('Older messages were skipped to keep up with chat.'),
    preparingAgain: () => sayOfVoice(triesAgain),
    // `active` may be missing. The preview sentence stays until the timing line is written again,
    // for example emptied by a `spoken` ending.
    changed(active) {
      if (active?.kind === 'preview') timing.say('Voice preview: this is how your Tavrin sounds.')
      changed()
    },
    ended: (_, ending) => tell(ending),
  }
}
