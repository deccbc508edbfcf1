/*
 * Checks how a device that is gone is described by its place in a plan, and how that place
 * survives being sent as the text of an error. A place is a kind, a scene, a canvas and an index;
 * whatever does not fit that exactly is answered with undefined.
 */
import { expect, test } from 'vitest'
import { inventoryOf, projectsWith, withCamera } from './fake-projects.ts'
import { createBroadcastPlan } from './main/create-plan.ts'
import {
  type MissingBroadcastSource,
  missingBroadcastSource,
  unavailableBroadcastSource,
  unavailableSourceError,
  unavailableSourceFromError,
} from './missing-source.ts'

/**
 * A sound belongs to no scene or canvas, hence -1 and null. Index 3 is still accepted, while 4 is
 * refused below.
 */
const sound: MissingBroadcastSource = { kind: 'audio-input', sceneIndex: -1, canvas: null, index: 3 }

test('a camera that was unplugged is found before a sound that is gone', () => {
  const config = projectsWith({ portrait: withCamera })
  const { scenes } = createBroadcastPlan('creator', config, { mode: 'dual', sceneIds: ['brb', 'live'] })
  const camera = { id: 'cam', kind: 'camera' } as const
  expect(unavailableBroadcastSource(scenes, inventoryOf(), ['mic'])).toEqual({
    kind: 'camera',
    sceneIndex: 1,
    canvas: 'portrait',
    index: 0,
  })
  // With the camera back in the inventory the search goes on to the sounds, where "mic" is the
  // first, at index 0.
  expect(unavailableBroadcastSource(scenes, inventoryOf(camera), ['mic'])).toEqual({ ...sound, index: 0 })
  expect(unavailableBroadcastSource(scenes, inventoryOf(camera), [])).toBeUndefined()
})

test('its place travels inside an error, whatever is put in front, and carries nothing else', () => {
  const { message } = unavailableSourceError(sound)
  expect(unavailableSourceFromError(new Error(`Error invoking remote method: ${message}`))).toEqual(sound)
  // Two places in one message are ambiguous, so neither is taken.
  expect(unavailableSourceFromError(new Error(message + message))).toBeUndefined()
  expect(unavailableSourceFromError(message)).toBeUndefined()
  expect(missingBroadcastSource({ ...sound, label: 'Webcam of Anna' })).toEqual(sound)
  // The getter fails the test if it runs: a computed field has to be refused without being read.
  const computed = Object.defineProperty({ ...sound }, 'kind', { get: () => expect.unreachable() })
  expect(missingBroadcastSource(computed)).toBeUndefined()
})

// In turn: a sound index too high, a sound with a canvas, a camera without a scene, a scene index
// of 2, and a display index of 16.
test.each([
  { ...sound, index: 4 },
  { ...sound, canvas: 'portrait' },
  { ...sound, kind: 'camera' },
  { kind: 'camera', sceneIndex: 2, canvas: 'portrait', index: 0 },
  { kind: 'display', sceneIndex: 1, canvas: 'portrait', index: 16 },
])('%j is no place', (value) => {
  expect(missingBroadcastSource(value)).toBeUndefined()
})
