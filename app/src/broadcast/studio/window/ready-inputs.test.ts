/*
 * Holds two device listings open to check that overlapping refreshes settle together, on the
 * newest answer.
 */
import { expect, test } from 'vitest'
import { inventoryOf } from '../../devices/fake-projects.ts'
import { openFakeStudio } from './fake-studio.ts'
import { ReadyInputs } from './ready-inputs.ts'

test('nothing starts before the newest list of devices is there', async () => {
  const { studio } = openFakeStudio()
  const lists = [1, 2].map(() => Promise.withResolvers<ReturnType<typeof inventoryOf>>())
  let asked = 0
  const inputs = new ReadyInputs(studio, {
    listBroadcastDevices: () => lists[asked++]!.promise,
    broadcastMedia: async () => ({ creatorId: 'nina', assets: [] }),
  })
  let approved = false
  const approval = inputs.refresh().then(() => {
    approved = true
  })
  const again = inputs.refresh()
  // The older listing answers while the newer one is still open. Its answer must neither end the
  // check nor become the inventory.
  lists[0]!.resolve(inventoryOf({ id: 'cam', kind: 'camera', label: 'Camera' }))
  await lists[0]!.promise
  await Promise.resolve()
  expect([approved, studio.now.checking, studio.now.inventory]).toEqual([false, true, undefined])

  // A refused listing is an answer as well: both callers go on, without an inventory.
  lists[1]!.reject(new Error('No access.'))
  await Promise.all([approval, again])
  expect([approved, studio.now.checking, studio.now.inventory]).toEqual([true, false, undefined])
})
