import { expect, test } from 'vitest'
import type { BridgeStatus } from '../../../base/core/status.ts'
import { createSpeechOutput } from './dispatcher/speech-output.ts'
import { VoiceTrouble } from './voice-trouble.ts'

test('a voice that nobody hears is never called ready', () => {
  const output = createSpeechOutput()
  const status = { current: { naturalVoiceState: 'ready' } as BridgeStatus, sessionActive: true }
  const trouble = new VoiceTrouble(output, status)
  const told: string[] = []
  trouble.changed.add(() => told.push(trouble.sentence))
  for (const spoken of [true, false, true, false, false, false, true]) trouble.heard(spoken)
  output.blockTtsOutput('No headphones.')
  output.choose(output.ttsOutput)
  expect(told).toEqual([expect.stringContaining('can’t speak'), '', 'No headphones.', ''])
  status.current.naturalVoiceState = 'failed'
  expect(trouble.sentence).toContain("couldn't get ready")
  status.sessionActive = false
  expect(trouble.sentence).toBe('')
})
