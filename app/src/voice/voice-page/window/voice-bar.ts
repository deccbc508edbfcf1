/*
 * Builds the bar with the shared voice's select, its preview and the lines that tell how the voice
 * is doing. The select belongs to the voice choice, which fills it and saves what is picked. The
 * description follows that choice, while readiness depends on both the status and the output and
 * is drawn again when either changes.
 */
import type { StateName, StatusLine } from '../../../base/page-tools/window/index.ts'
import {
  createButton,
  createField,
  createStatusLine,
  element,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { createOutputTrouble, type SpeechOutput } from '../../speech/window/index.ts'
import { naturalVoiceReadinessText } from '../../voices/voice-texts.ts'
import type { VoiceChoice } from './voice-choice.ts'
import type { PreviewVoice } from './voice-preview.ts'

/**
 * A state that isn't listed, or none at all, is shown in the quiet style.
 */
const states: Readonly<Record<string, StateName>> = { ready: 'good', preparing: 'waiting', failed: 'bad' }

/** The controls of the bar above the Voice page: the shared voice, a sample of it, and whether it can speak. */
export function createVoiceBar(
  shell: Shell,
  choice: VoiceChoice,
  preview: PreviewVoice,
  output: SpeechOutput,
  naturalVoiceRecoveryStatus: StatusLine,
): HTMLElement {
  const voiceSelect = element('select')
  const keep = createButton('Use this voice', 'primary', () => choice.keep(), { id: 'keepVoice' })
  const detail = element('p', { class: 'help' })
  const readiness = createStatusLine('naturalVoiceReadiness')
  const testEngine = element('p', { class: 'help', hidden: true })

  function describe(): void {
    // Before the voices have loaded nothing matches, and the empty description is hidden so that
    // it leaves no gap.
    const chosen = choice.voices.find(({ id }) => id === voiceSelect.value)
    setText(detail, chosen?.detail ?? '')
    show(detail, chosen !== undefined)
  }

  choice.addPicker(voiceSelect)
  function tellReadiness(): void {
    const { current } = shell.status
    // A voice that nobody hears isn't ready.
    const text = output.blocked ? '' : naturalVoiceReadinessText(current)
    readiness.say(text, states[current?.naturalVoiceState ?? ''] ?? 'quiet')
  }

  // Setting a select from code fires no change event. The choice tells of a change after it has
  // set its pickers, so the value read here is the new one.
  choice.changed.add(describe)
  output.changed.add(tellReadiness)
  shell.status.draw((status) => {
    tellReadiness()
    // Offered until a voice has been saved. The select already shows the default then, and picking
    // the same entry again would fire no event.
    show(keep, status.desktopVoiceName === '')
    const engine = status.naturalVoiceTestEngine
    setText(testEngine, engine && `Test run: ${engine} speaks in place of the natural voice.`)
    // An empty engine name is the usual case and hides the line.
    show(testEngine, engine !== '')
  })

  return element(
    'div',
    { id: 'tavrinVoiceControls' },
    createField('Desktop voice', voiceSelect),
    createButton('Preview voice', 'secondary', () => preview()),
    keep,
    createOutputTrouble(shell, output),
    element('div', { class: 'voiceWords' }, detail, readiness.root, naturalVoiceRecoveryStatus.root, testEngine),
  )
}
