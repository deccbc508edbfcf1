import { createButton, createTroubleState, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { SpeechOutput } from './dispatcher/speech-output.ts'

/** Says why nothing can be heard, and leads to the choice of another output. Out of sight while the output works. */
export function createOutputTrouble({ navigation }: Pick<Shell, 'navigation'>, output: SpeechOutput): HTMLElement {
  const mend = createButton('Choose an output', 'primary', () => {
    navigation.openSidebarRoute('tavrin-voice')
    navigation.focusFoundControl('#ttsOutputDevice')
  })
  const trouble = createTroubleState('', mend)
  function update(): void {
    trouble.say(output.blocked)
    show(trouble.root, output.blocked !== '')
  }
  output.changed.add(update)
  update()
  return trouble.root
}
