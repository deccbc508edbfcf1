/*
 * Follows a creator's projects through a plan into the composition input, with made-up devices in
 * place of real ones. The tests cover how percent boxes become pixels, which sources are captured
 * and in what order, and that a finished input stays as it was. The tables at the end hold the
 * refusals, first those of the input and then those of the plan it is built from.
 */
import { expect, test } from 'vitest'
import { cameraLayer as layer, songLayer as song } from '../../stream/overlay-projects/fake-layers.ts'
import type { BroadcastCanvasMode } from './broadcast-plan.ts'
import { capturePlacement, prepareBroadcastCompositionInput } from './composition-input.ts'
import type { BroadcastDeviceInventory } from './device-inventory.ts'
import { inventoryOf, projectsWith, withCamera } from './fake-projects.ts'
import { createBroadcastPlan } from './main/create-plan.ts'

const camera = { id: 'cam', kind: 'camera', label: 'Desk' } as const
const microphone = { id: 'mic', kind: 'audio-input', label: 'Voice' } as const
const devices = inventoryOf(camera, microphone)

const planOf = (config = projectsWith(), mode: BroadcastCanvasMode = 'dual') =>
  createBroadcastPlan('creator', config, { mode, sceneIds: ['live'] })

/**
 * Neither box has a height, so the id decides the shape: 4:3 for the camera, 16:9 for gameplay.
 */
const boxes = {
  camera: { id: 'camera', xPercent: 70, yPercent: 50, widthPercent: 20 },
  gameplay: { id: 'gameplay', xPercent: 50, yPercent: 50, widthPercent: 20 },
}

test('boxes become pixels of their canvas', () => {
  // 20 % of 1920 is 384 wide, and 4:3 makes that 288 high. The centre lies at 1344, 540, so the
  // corner is at 1344 - 192 = 1152 and 540 - 144 = 396.
  expect(capturePlacement(boxes.camera, 1920, 1080)).toEqual({ x: 1152, y: 396, width: 384, height: 288, opacity: 1 })
  expect(capturePlacement(boxes.camera, 1080, 1920)).toEqual({ x: 648, y: 879, width: 216, height: 162, opacity: 1 })
  expect(capturePlacement(boxes.gameplay, 1920, 1080)).toMatchObject({ x: 768, y: 432, width: 384, height: 216 })
  // A box 20 % wide with its centre at 10 % touches the left edge, so the argument is how many
  // pixels the box is moved from there. Half a thousandth outside is pulled back to 0, two
  // thousandths are refused.
  const atEdge = (pixels: number) => ({ ...boxes.gameplay, xPercent: 10 + (pixels / 1920) * 100 })
  expect(capturePlacement(atEdge(-0.0005), 1920, 1080).x).toBe(0)
  expect(() => capturePlacement(atEdge(-0.002), 1920, 1080)).toThrow('inside the canvas before preparing output.')
})

test('only what was chosen is captured, and later edits do not reach it', () => {
  expect(prepareBroadcastCompositionInput(planOf(), devices)).toMatchObject({
    audio: [],
    scenes: [{ canvases: [{ inputs: [] }, { inputs: [] }] }],
  })
  const config = projectsWith({ landscape: withCamera })
  const plan = planOf(config)
  const input = prepareBroadcastCompositionInput(plan, devices, ['mic'])
  const [landscape, portrait] = input.scenes[0]!.canvases
  expect(landscape!.inputs).toEqual([
    { device: camera, placement: { x: 1152, y: 396, width: 384, height: 288, opacity: 1 }, fit: 'contain' },
  ])
  expect(portrait!.inputs).toEqual([])
  expect(input.audio).toEqual([microphone])

  // Edits both the saved projects and the plan, since the input must share no objects with either.
  // The new plan made from the edited projects must then get another id.
  config.scenes[0]!.formatLayouts.landscape.widgets[0]!.widthPercent = 40
  plan.scenes[0]!.canvases[0]!.scene.widgets[0]!.widthPercent = 40
  expect(landscape!.inputs[0]!.placement.width).toBe(384)
  expect(landscape!.graphics.widgets[0]!.widthPercent).toBe(20)
  expect(planOf(config).id).not.toBe(plan.id)
})

test('layers take the place of the older choice, the first of them on top', () => {
  const back = { ...layer, id: 'capture-2', opacity: 0.5 }
  // Its device is in no inventory, yet nothing is thrown: a hidden layer needs no device.
  const hidden = { ...layer, id: 'capture-3', visible: false, deviceId: 'gone' }
  const config = projectsWith({ landscape: { ...withCamera, captureLayers: [layer, hidden, back] } })
  const [landscape] = prepareBroadcastCompositionInput(planOf(config), devices).scenes[0]!.canvases
  // Layers are saved topmost first and inputs run backmost first, so the half transparent one
  // comes out ahead.
  expect(landscape!.inputs.map(({ placement }) => placement.opacity)).toEqual([0.5, 1])
  // An empty list still counts as layers, so the older camera choice beside it is not captured.
  const none = projectsWith({ landscape: { ...withCamera, captureLayers: [] } })
  expect(prepareBroadcastCompositionInput(planOf(none), devices).scenes[0]!.canvases[0]!.inputs).toEqual([])
})

/**
 * The same song stands on both canvases of one scene, with different volumes.
 */
const loud = projectsWith({
  landscape: { mediaLayers: [song] },
  portrait: { mediaLayers: [{ ...song, volume: 0.5 }] },
})
const songs = [{ id: song.assetId, library: 'alert', name: 'Song', kind: 'audio' }] as const
const chosen = projectsWith({ landscape: withCamera })

test.each<[string, BroadcastDeviceInventory, string[], typeof chosen, string]>([
  ['a device twice', inventoryOf(camera, camera), [], chosen, 'Refresh the capture device list'],
  ['257 devices', inventoryOf(...Array.from({ length: 257 }, (_, id) => ({ id: `${id}` }))), [], chosen, 'Refresh'],
  ['a sound twice', devices, ['mic', 'mic'], chosen, 'Choose up to four distinct audio inputs.'],
  ['no camera', inventoryOf(microphone), [], chosen, 'unavailable. [QIV_MISSING_SOURCE:camera:0:landscape:0]'],
  ['a camera for a sound', devices, ['cam'], chosen, '[QIV_MISSING_SOURCE:audio-input:-1:none:0]'],
  ['no place', devices, [], projectsWith({ landscape: { ...withCamera, widgets: [] } }), 'Add a placement'],
  ['one file, two volumes', devices, [], loud, 'Use matching playback and Sound settings'],
])('an output is refused: %s', (_, inventory, sounds, config, words) => {
  // A string given to toThrow needs to be only a part of the message, so the table holds just the
  // telling words.
  expect(() => prepareBroadcastCompositionInput(planOf(config), inventory, sounds, songs)).toThrow(words)
})

// The first three fail on the shape of the choice, before any project is looked up. Only the last
// has a valid shape and fails because no saved scene has that id.
test.each([
  ['one scene twice', ['live', 'live'], 'Choose one or two saved scenes'],
  ['three scenes', ['live', 'brb', 'ending'], 'Choose one or two saved scenes'],
  ['a number', [7], 'Choose one or two saved scenes'],
  ['a scene that is gone', ['gone'], 'Saved scene no longer exists.'],
])('a plan is refused: %s', (_, sceneIds, words) => {
  expect(() => createBroadcastPlan('creator', projectsWith(), { mode: 'dual', sceneIds })).toThrow(words)
})
