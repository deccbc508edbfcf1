/*
 * Drives the destination form through its real fields and buttons, with the setup and watch behind
 * it and a fake bridge at the end. The tests look at what reaches updateBroadcastRoute, at the
 * notice that a refusal leaves, and at what the fields hold afterwards.
 */
import { expect, test } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { DestinationForm } from './destination-form.ts'
import { openFakeStudio } from './fake-studio.ts'
import { OutputSetup } from './output-setup.ts'
import { OutputWatch } from './output-watch.ts'

function openForm() {
  const { studio, bridge } = openFakeStudio()
  const watch = new OutputWatch({ studio, bridge, show() {}, watched: () => false })
  const form = new DestinationForm(studio, new OutputSetup({ studio, bridge, watch }))
  // The form doesn't redraw itself when the studio's state changes, so the test connects the two.
  studio.changed.add(() => form.draw())
  document.body.append(form.root)
  form.edit('primary')
  const field = (label: string) =>
    [...form.root.querySelectorAll('label')].find(({ textContent }) => textContent === label)!
      .control as HTMLInputElement
  // Presses Save and answers the changes sent by this press. Earlier calls are cleared first, and
  // the wait lets the asynchronous save get through; an empty list means that nothing was sent.
  async function save(): Promise<unknown> {
    bridge.updateBroadcastRoute.mockClear()
    ;[...form.root.querySelectorAll('button')].find(({ textContent }) => textContent!.startsWith('Save'))!.click()
    await wait(0)
    return bridge.updateBroadcastRoute.mock.calls.map(([change]: unknown[]) => change)
  }
  return { studio, form, field, save }
}

test('a saved key is never shown, and stays with its own server', async () => {
  const { studio, field, save } = openForm()
  expect([field('Server').value, field('Stream key').value]).toEqual(['rtmps://a.example/app', ''])
  // Platform, server and key are missing because none of them was changed.
  const kept = { id: 'primary', name: 'Twitch', canvas: 'landscape' }
  expect(await save()).toEqual([kept])
  // The final slash makes no other server: the address is compared by its identity, so no key is
  // asked for.
  field('Server').value = 'rtmps://a.example/app/'
  expect(await save()).toEqual([kept])

  field('Server').value = 'rtmps://b.example/app'
  expect(await save()).toEqual([])
  expect(studio.now.notice).toContain('Enter the stream key of this server')

  field('Stream key').value = ' new-key '
  expect(await save()).toEqual([{ ...kept, server: 'rtmps://b.example/app', key: 'new-key' }])
  expect(field('Stream key').value).toBe('')
})

test('a Kick server without its path is refused before anything is sent', async () => {
  const { studio, form, field, save } = openForm()
  // Setting the value fires no change event, so no preset is filled in and the server is the one
  // written next.
  form.platform.value = 'kick'
  field('Server').value = 'rtmps://kick.example:443'
  field('Stream key').value = 'key'
  expect(await save()).toEqual([])
  expect(studio.now.notice).toMatch(/missing its \/app path/)
  expect(form.root.textContent).not.toContain('not confirmed')
})

test('an output is named after its platform only for as long as that is chosen', () => {
  const { form, field } = openForm()
  // The saved name is Twitch, itself a platform's name, so it may be replaced; each name set here
  // can be replaced in turn.
  const names = ['kick', 'custom', 'youtube'].map((platform) => {
    form.platform.value = platform
    form.platform.dispatchEvent(new Event('change', { bubbles: true }))
    return field('Output name').value
  })
  expect(names).toEqual(['Kick', 'New output', 'YouTube'])
})
