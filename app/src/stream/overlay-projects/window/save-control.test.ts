/*
 * Walks one save control through a failed load, a retry, a failed save and a good one, checking
 * after each step which button is offered. Each step needs the state the one before it left, so
 * their order matters. The visible buttons are read as text with their kind and whether they are
 * off.
 */
import { expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { Editing } from '../editing.ts'
import { normalizeOverlayStudioConfig } from '../overlay-studio-config.ts'
import { createSaveControl } from './save-control.ts'

const settled = () => wait(0)

test('offers the one thing to do: load, save again, or nothing', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const config = normalizeOverlayStudioConfig({})
  const store = { overlayStudioConfig: vi.fn(async () => config), saveOverlayStudio: vi.fn(async () => config) }
  // Each rejection holds for one call only, so the retry of the load, and later of the save,
  // succeeds.
  store.overlayStudioConfig.mockRejectedValueOnce(new Error('Locked.'))
  store.saveOverlayStudio.mockRejectedValueOnce(new Error('The disk is full.'))
  const editing = new Editing(store)
  const onStream = { unseenProject: () => '', onChange: (draw: () => void) => editing.onChange(draw) }
  document.body.replaceChildren(createSaveControl(editing, onStream))
  const shown = () =>
    [...document.querySelectorAll('button')]
      .filter(({ hidden }) => !hidden)
      .map((button) => {
        return `${button.textContent} (${button.className}${button.disabled ? ', off' : ''})`
      })
  const press = async (label: string) => {
    ;[...document.querySelectorAll('button')].find(({ textContent }) => textContent === label)!.click()
    await settled()
  }
  // No creator is set yet, so nothing has been loaded and there is nothing to save.
  expect(shown()).toEqual(['Save now (secondary, off)'])
  editing.creatorChanged('ann')
  await settled()
  expect(shown()).toEqual(['Retry loading project (primary)'])
  await press('Retry loading project')
  expect(shown()).toEqual(['Save now (secondary)'])
  await press('Save now')
  expect(shown()).toEqual(['Retry save (primary)'])
  await press('Retry save')
  const line = document.querySelector('.statusLine')
  expect(line?.textContent).toMatch(/^✓ Saved locally at \d+:\d\d.*\. The browser source is updated\.$/)
  // The control asks for this sentence anew at each drawing, so replacing the function is enough,
  // but it takes another save to have the line drawn again.
  onStream.unseenProject = () => 'Your streaming software doesn’t show it yet.'
  await press('Save now')
  expect(line?.textContent).toMatch(/^✓ Saved locally at \d+:\d\d.*\. Your streaming software doesn’t show it yet\.$/)
})
