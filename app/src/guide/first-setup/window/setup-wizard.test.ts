/*
 * Runs the wizard with a real record on a fake window, for two cases: a change of creator takes
 * back what the voice step said and unlocked, and a double click moves on by one step. Nothing
 * redraws by itself here, so the tests call `update()` after what they push.
 */
import { beforeEach, expect, test } from 'vitest'
import { quietStatus } from '../../../base/core/status.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { SetupRecord } from '../setup-record.ts'
import { createSetupWizard } from './setup-wizard.ts'
import { createVoiceStep } from './voice-step.ts'

beforeEach(() => localStorage.clear())

test('what one creator was told and may confirm isn’t left to the next', () => {
  const { shell, push } = openFakeWindow()
  const record = new SetupRecord()
  const voice = createVoiceStep({ record, applyRecommended: async () => {}, speak() {}, listen: () => undefined })
  const wizard = createSetupWizard(shell, record, [voice], () => {})
  // The shell and the record both learn of the creator before `update()`, which reads the status
  // from the one and compares the scope of the other.
  const become = (creatorId: string) => {
    push({ paired: true, creatorId })
    record.follow({ ...quietStatus(), paired: true, creatorId })
    wizard.update()
  }
  const heard = () => wizard.root.querySelector<HTMLInputElement>('input[type=checkbox]')!
  const said = () => wizard.root.querySelector('#setupVoiceStatus')!.textContent

  become('ann')
  wizard.root.querySelector<HTMLButtonElement>('#setupVoiceTest')!.click()
  expect([heard().disabled, said()]).toEqual([false, expect.stringContaining('Listen')])
  become('bob')
  expect([heard().disabled, said()]).toEqual([true, ''])
})

test('two quick clicks on “Continue” lead to the next step, not past it', () => {
  const { shell, push } = openFakeWindow()
  const record = new SetupRecord()
  const steps = [1, 2, 3].map(() => ({ root: document.createElement('div'), update() {} }))
  const wizard = createSetupWizard(shell, record, steps, () => {})
  push({ paired: true, creatorId: 'ann' })
  wizard.update()
  // `detail` counts clicks in a row, so 2 is the second half of a double click: the step goes from
  // 0 to 1 and stays there.
  for (const detail of [1, 2]) {
    wizard.root.querySelector('#setupContinue')!.dispatchEvent(new MouseEvent('click', { detail }))
  }
  expect(record.step).toBe(1)
})
