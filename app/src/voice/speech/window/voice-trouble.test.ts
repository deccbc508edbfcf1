/*
 * Checks when trouble with the voice is told and what it says, first on the bare object and then
 * in the header of a fake window. The first test counts the notices as well as their wording; the
 * second follows the button to the voice page and back.
 */
import { expect, test } from 'vitest'
import type { BridgeStatus } from '../../../base/core/status.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { createSpeechOutput } from './dispatcher/speech-output.ts'
import { tellVoiceTrouble } from './output-trouble.ts'
import { VoiceTrouble } from './voice-trouble.ts'

test('a voice that nobody hears is never called ready', () => {
  const output = createSpeechOutput()
  const status = { current: { naturalVoiceState: 'ready' } as BridgeStatus, sessionActive: true }
  const trouble = new VoiceTrouble(output, status)
  const told: string[] = []
  trouble.changed.add(() => told.push(trouble.sentence))
  // One silent message between two spoken ones tells nothing. The second silence in a row tells
  // the sentence, the third changes nothing and stays quiet, and the spoken one at the end tells
  // the empty sentence.
  for (const spoken of [true, false, true, false, false, false, true]) trouble.heard(spoken)
  output.blockTtsOutput('No headphones.')
  // Choosing the output already in use is enough to lift the block.
  output.choose(output.ttsOutput)
  expect(told).toEqual([expect.stringContaining('can’t speak'), '', 'No headphones.', ''])
  // Changing the status calls no listener, so the sentence is read directly from here on.
  status.current.naturalVoiceState = 'failed'
  expect(trouble.sentence).toContain("couldn't get ready")
  status.sessionActive = false
  expect(trouble.sentence).toBe('')
})

test('wherever the creator is, one press leads from a lost output to the choice of another', () => {
  const { shell, push } = openFakeWindow()
  shell.navigation.provide('goals', { panel: 'goalsPanel' })
  shell.navigation.provide('tavrin-voice', { panel: 'tavrinVoicePanel' })
  shell.navigation.openSidebarRoute('goals')
  const output = createSpeechOutput()
  tellVoiceTrouble(shell, new VoiceTrouble(output, shell.status), output)
  push({ paired: true, serverOnline: true, creatorId: 'ada', activePlatforms: ['twitch'] })
  output.blockTtsOutput('No headphones.')
  const header = document.getElementById('headerTrouble')!
  expect([header.hidden, header.textContent]).toEqual([false, 'No headphones.Choose an output'])
  header.querySelector('button')!.click()
  expect(shell.navigation.route).toBe('tavrin-voice')
  // That page says it itself, beside the same button.
  expect(header.hidden).toBe(true)
  // The trouble still lasts, so leaving the voice page brings the header back.
  shell.navigation.openSidebarRoute('goals')
  expect(header.hidden).toBe(false)
  output.choose(output.ttsOutput)
  expect(header.hidden).toBe(true)
})
