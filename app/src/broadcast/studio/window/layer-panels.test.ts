/*
 * Checks the arranging panels against a fake studio and a small bridge whose media list grows with
 * an import. One test saves a camera layer with and without a known device list, the other adds a
 * song and looks at what the studio then knows of its files.
 */
import { expect, test, vi } from 'vitest'
import { songLayer } from '../../../stream/overlay-projects/fake-layers.ts'
import type { BroadcastMediaAsset } from '../../../stream/overlay-projects/media-layer.ts'
import { inventoryOf, projectsWith, withCamera } from '../../devices/fake-projects.ts'
import { openFakeStudio, savedProjects } from './fake-studio.ts'
import { LayerPanels } from './layer-panels.ts'
import { ReadyInputs } from './ready-inputs.ts'

const inventory = inventoryOf({ id: 'cam', kind: 'camera', label: 'Webcam' })
const song: BroadcastMediaAsset = { id: songLayer.assetId, library: 'alert', name: 'Song', kind: 'audio' }

/** The studio of somebody who chose a camera, with its sources being arranged. */
function openPanels() {
  const { studio } = openFakeStudio()
  studio.set({ project: 'live', data: savedProjects(projectsWith({ landscape: withCamera })) })
  const assets: BroadcastMediaAsset[] = []
  const save = vi.fn(async () => {})
  const bridge = {
    listBroadcastDevices: async () => inventory,
    // A copy, so that an answer given earlier doesn't grow when the song is pushed.
    broadcastMedia: async () => ({ creatorId: 'nina', assets: [...assets] }),
    async importBroadcastMedia() {
      assets.push(song)
      return song
    },
  }
  const inputs = new ReadyInputs(studio, bridge)
  const panels = new LayerPanels({ studio, scenes: { save }, inputs, bridge, sound: studio.sound } as never)
  // Redraws with each change of the state; the device list that arrives later reaches the form
  // this way.
  studio.changed.add(() => panels.draw())
  document.body.replaceChildren(panels.root)
  return { studio, inputs, save, panels }
}

test.each([
  ['in the list of sources', true],
  ['another evening', false],
])('a camera that was chosen %s can be moved at once', async (_when, listed) => {
  const { studio, save, panels } = openPanels()
  // In the other case the inventory is still missing, so open() has to fetch it.
  if (listed) studio.set({ inventory })
  panels.open()
  panels.root.querySelector<HTMLElement>('.layerList button')!.click()
  const device = panels.root.querySelector('select')!
  // The label comes from the inventory, so waiting for it also waits for the device to be known.
  await vi.waitFor(() => expect(device.selectedOptions[0]!.text).toBe('Webcam'))
  panels.root.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
  expect(save).toHaveBeenCalled()
})

test('a song that is added is not missed by the check of its scene', async () => {
  const { studio, inputs, save, panels } = openPanels()
  // Looks once while there are no files yet, the state in which the new song would seem to be
  // gone.
  await inputs.refresh()
  panels.open()
  const add = [...panels.root.querySelectorAll('button')].find(({ textContent }) => textContent === 'Add audio')!
  add.click()
  await vi.waitFor(() => expect(save).toHaveBeenCalled())
  expect(studio.now.media).toEqual([song])
})
