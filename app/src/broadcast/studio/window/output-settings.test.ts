/*
 * Drives the OutputSettings dialog through its own buttons and fields, with a real OutputSetup and
 * OutputWatch on top of a fake studio and bridge. The cases cover adding an output beside a saved
 * one, renewing settings that can't be read, and filling the form once unreadable outputs can be
 * read again.
 */
import { expect, test, vi } from 'vitest'
import { openFakeStudio } from './fake-studio.ts'
import { OutputSettings } from './output-settings.ts'
import { OutputSetup } from './output-setup.ts'
import { OutputWatch } from './output-watch.ts'
import { readyStatus } from './ready-status.ts'

test('a second platform is one press away, and leaves the first as it is', async () => {
  const { studio, bridge } = openFakeStudio()
  const watch = new OutputWatch({ studio, bridge, show() {}, watched: () => false })
  const settings = new OutputSettings(studio, new OutputSetup({ studio, bridge, watch }), () => {})
  // The dialog has to be in the document before open(), because showModal() throws on one that
  // isn't connected.
  document.body.append(settings.root)
  settings.open()
  const press = (name: string) =>
    [...settings.root.querySelectorAll('button')]
      .find(({ textContent, hidden }) => textContent === name && !hidden)!
      .click()
  const write = (label: string, words: string) => {
    const name = [...settings.root.querySelectorAll('label')].find(({ textContent }) => textContent === label)!
    const field = name.control as HTMLInputElement
    field.value = words
    // Setting a value from code fires no event, so the change that a person's typing would cause
    // is sent by hand.
    field.dispatchEvent(new Event('change', { bubbles: true }))
  }
  press('Add another output')
  write('Platform', 'youtube')
  write('Stream key', 'key')
  press('Save stream destination')
  await vi.waitFor(() => expect(bridge.updateBroadcastRoute).toHaveBeenCalled())
  const [change] = bridge.updateBroadcastRoute.mock.calls[0] as unknown as [{ id: string }]
  expect(change).toMatchObject({ name: 'YouTube', platform: 'youtube' })
  // 'primary' is the id that the first output of an empty list gets. A save under it would replace
  // that output instead of adding one.
  expect(change.id).not.toBe('primary')
})

test('outputs and settings that can’t be read are replaced when their creator says so, and by no save', () => {
  const { studio, bridge } = openFakeStudio()
  const watch = new OutputWatch({ studio, bridge, show() {}, watched: () => false })
  const settings = new OutputSettings(studio, new OutputSetup({ studio, bridge, watch }), () => {})
  const button = (name: string) =>
    [...settings.root.querySelectorAll('button')].find(({ textContent }) => textContent === name)!
  settings.draw()
  const renews = ['Start with an empty list', 'Start with new settings'].map(button)
  expect(renews.map(({ hidden }) => hidden)).toEqual([true, true])
  // Null stands for settings that can't be read, unlike an empty list, which is a readable one
  // without outputs.
  studio.set({ status: readyStatus({ routes: null, videoSettings: null }) })
  settings.draw()
  const saves = ['Save stream destination', 'Verify and save video settings'].map(button)
  // The order is both renew buttons, then both save buttons: renewing is offered while saving is
  // blocked.
  expect([...renews, ...saves].map(({ hidden, disabled }) => hidden || disabled)).toEqual([false, false, true, true])
  renews[0]!.click()
  expect(bridge.renewBroadcastRoutes).toHaveBeenCalled()
})

test('outputs that can be read again are shown as they were saved', async () => {
  const { studio, bridge } = openFakeStudio()
  const watch = new OutputWatch({ studio, bridge, show() {}, watched: () => false })
  const settings = new OutputSettings(studio, new OutputSetup({ studio, bridge, watch }), () => {})
  document.body.append(settings.root)
  // Without this redraw the answer to the second reading would reach the state, but the form would
  // never move on to the saved output.
  studio.changed.add(() => settings.draw())
  studio.set({ status: readyStatus({ routes: null }) })
  settings.open()
  await vi.waitFor(() => expect(studio.now.status?.routes).not.toBeNull())
  expect(settings.root.textContent).toContain('Destination saved for this output')
})
