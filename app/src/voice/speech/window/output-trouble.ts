import { createButton, createTroubleState, show } from '../../../base/page-tools/window/index.ts'
import type { Shell, TroubleMend } from '../../../base/window-shell/window/index.ts'
import { VOICE_READY } from '../../voices/voice-texts.ts'
import type { SpeechOutput } from './dispatcher/speech-output.ts'
import type { VoiceTrouble } from './voice-trouble.ts'

function chooseOutput({ openSidebarRoute, focusFoundControl }: Shell['navigation']): TroubleMend {
  return {
    action: 'Choose an output',
    mend() {
      openSidebarRoute('tavrin-voice')
      focusFoundControl('#ttsOutputDevice')
    },
  }
}

/** Tells above every page that the voice can't be heard, with the way to another output where that is what it needs. */
export function tellVoiceTrouble(
  { navigation, provideTrouble }: Pick<Shell, 'navigation' | 'provideTrouble'>,
  trouble: VoiceTrouble,
  output: SpeechOutput,
): void {
  const mend = chooseOutput(navigation)
  const tellHeader = provideTrouble(() => ({
    sentence: trouble.sentence,
    loses: 'voice',
    denies: VOICE_READY,
    ...(output.blocked && { mend, onPage: navigation.route === 'tavrin-voice' }),
  }))
  trouble.changed.add(tellHeader)
  navigation.onRoute(tellHeader)
}

/** Says on the Voice page why nothing can be heard, and leads to the choice of another output. Hidden while it works. */
export function createOutputTrouble({ navigation }: Pick<Shell, 'navigation'>, output: SpeechOutput): HTMLElement {
  const { action, mend } = chooseOutput(navigation)
  const trouble = createTroubleState('', createButton(action, 'primary', mend))
  function update(): void {
    trouble.say(output.blocked)
    show(trouble.root, output.blocked !== '')
  }
  output.changed.add(update)
  update()
  return trouble.root
}
