/*
 * Expects a question typed into the private test card, and the answer shown for it, to be gone
 * once the creator listeners are told.
 */
import { expect, test, vi } from 'vitest'
import { Listeners } from '../../../base/core/listeners.ts'
import { createAutopilotTest } from './autopilot-test.ts'

test('another creator finds neither the pretend question nor its answer', async () => {
  const creators = new Listeners()
  const root = createAutopilotTest({ tryOut: async () => 'I stream from Oslo.', onCreator: creators.add })
  const question = root.querySelector('input')!
  question.value = 'Where do you live?'
  root.querySelector('button')!.click()
  // The answer has to be on the page first, or its absence at the end would prove nothing.
  await vi.waitFor(() => expect(root.textContent).toContain('Oslo'))
  creators.tellNow()
  expect([question.value, root.textContent]).toEqual(['', expect.not.stringContaining('Oslo')])
})
