import { expect, test, vi } from 'vitest'
import { inventoryOf, projectsWith, withCamera } from '../../devices/fake-projects.ts'
import { openFakeStudio, savedProjects } from './fake-studio.ts'
import { LayerPanels } from './layer-panels.ts'
import { ReadyInputs } from './ready-inputs.ts'

test.each([
  ['in the list of sources', true],
  ['another evening', false],
])('a camera that was chosen %s can be moved at once', async (_when, listed) => {
  const { studio } = openFakeStudio()
  const camera = inventoryOf({ id: 'cam', kind: 'camera', label: 'Webcam' })
  studio.set({ project: 'live', data: savedProjects(projectsWith({ landscape: withCamera })) })
  if (listed) studio.set({ inventory: camera })
  const save = vi.fn(async () => {})
  const files = { creatorId: 'nina', assets: [] }
  const bridge = { listBroadcastDevices: async () => camera, broadcastMedia: async () => files }
  const inputs = new ReadyInputs(studio, bridge)
  const panels = new LayerPanels({ studio, scenes: { save }, inputs, bridge, sound: studio.sound } as never)
  studio.changed.add(() => panels.draw())
  document.body.replaceChildren(panels.root)
  panels.open()
  panels.root.querySelector<HTMLElement>('.layerList button')!.click()
  const device = panels.root.querySelector('select')!
  await vi.waitFor(() => expect(device.selectedOptions[0]!.text).toBe('Webcam'))
  panels.root.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }))
  expect(save).toHaveBeenCalled()
})
