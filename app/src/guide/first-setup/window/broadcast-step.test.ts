/*
 * Checks that the broadcast step's text follows the canvas format: it begins with the landscape
 * size and names the upright one after the portrait choice is clicked and the step updates.
 */
import { expect, test, vi } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { Editing } from '../../../stream/overlay-projects/editing.ts'
import { createFakeProjects } from '../../../stream/overlay-projects/fake-projects.ts'
import { SetupRecord } from '../setup-record.ts'
import { createBroadcastStep } from './broadcast-step.ts'

test('the size of the sources follows the picture that the creator turns upright', async () => {
  const { shell, push } = openFakeWindow()
  const editing = new Editing(createFakeProjects())
  editing.creatorChanged('ann')
  // The project opens asynchronously once the creator is known, so the step is built only after
  // editing reports ready.
  await vi.waitFor(() => expect(editing.ready).toBe(true))
  const nothing = async () => ({})
  const record = new SetupRecord()
  const step = createBroadcastStep({
    record,
    shell,
    editing,
    copy: nothing,
    onStream: { pages: () => [] },
    sendTest: async () => true,
  })
  document.body.append(step.root)
  const status = push({ paired: true, creatorId: 'ann' })
  step.update(status)
  expect(step.root.textContent).toContain('1920 × 1080')
  step.root.querySelector<HTMLInputElement>('input[value=portrait]')!.click()
  // The click only hands the choice to editing. The sizes are rewritten by `update`, so the same
  // status goes in again.
  step.update(status)
  expect(step.root.textContent).toContain('1080 × 1920')
})
