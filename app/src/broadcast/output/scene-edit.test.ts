/*
 * Applies edits to the landscape view of the scene `live` and compares what both formats hold
 * afterwards. edit() builds a request from the config it is given and returns it with a function
 * that applies it. Because applying is a separate step, a test can send the same request to
 * another config or expect it to throw.
 */
import { expect, test } from 'vitest'
import { cameraLayer, songLayer } from '../../stream/overlay-projects/fake-layers.ts'
import { selectOverlayFormat } from '../../stream/overlay-projects/overlay-formats.ts'
import type { OverlayStudioConfig } from '../../stream/overlay-projects/overlay-studio-config.ts'
import { studioCaptureLayers } from '../devices/capture-layers.ts'
import { projectsWith, withCamera } from '../devices/fake-projects.ts'
import type { BroadcastCanvas } from '../shared/canvas.ts'
import { applyBroadcastSceneEdit, type BroadcastSceneEdit } from './scene-edit.ts'

const front = { ...cameraLayer, id: 'capture-front' }
const song = { ...songLayer, kind: 'video' }

const viewOf = (config: OverlayStudioConfig, format: BroadcastCanvas) =>
  selectOverlayFormat(config.scenes.find(({ id }) => id === 'live')!, format)

function edit(config: OverlayStudioConfig, changes: object, more: Partial<BroadcastSceneEdit> = {}) {
  const view = viewOf(config, 'landscape')
  // `expectedScene` is the view before the changes, which is how a stale edit is noticed. `more`
  // is spread last, so it can add or replace any field.
  const request: BroadcastSceneEdit = {
    creatorId: 'ann',
    projectId: 'live',
    format: 'landscape',
    expectedScene: JSON.stringify(view),
    scene: { ...view, ...changes },
    ...more,
  }
  return { request, edited: () => applyBroadcastSceneEdit(config, request) }
}

test('an edit changes only the layers of its format, and is refused once the scene has changed', () => {
  const config = projectsWith({ landscape: withCamera })
  // The label goes along to show that a field outside the layers is not taken over.
  const { request, edited } = edit(config, { captureLayers: [front], creatorLabel: 'nobody' })
  const saved = edited()
  expect(viewOf(saved, 'landscape')).toMatchObject({
    captureLayers: [front],
    captureSources: withCamera.captureSources,
  })
  expect(viewOf(saved, 'landscape').creatorLabel).toBe(viewOf(config, 'landscape').creatorLabel)
  expect(viewOf(saved, 'portrait').captureLayers).toBeUndefined()
  // The saved landscape now has the new layer and no longer matches the request's `expectedScene`,
  // so the same request can't be applied twice.
  expect(() => applyBroadcastSceneEdit(saved, request)).toThrow('This scene changed. Reload the saved project')
  // An empty list is an edit too: the scene began with a camera, and no capture layer may remain.
  const cleared = edit(config, { captureLayers: [] }).edited()
  expect(studioCaptureLayers(viewOf(cleared, 'landscape'))).toEqual([])
})

test('a file sounds the same in both formats, and stands where each of them has it', () => {
  const config = projectsWith({
    landscape: { mediaLayers: [song] },
    portrait: { mediaLayers: [{ ...song, widthPercent: 60 }] },
  })
  const quieter = { ...song, volume: 0.3, loop: false }
  const saved = edit(config, { mediaLayers: [quieter] }).edited()
  // Volume 0.3 and the switched-off loop cross over to portrait, while its own width of 60 stays.
  expect(viewOf(saved, 'portrait').mediaLayers).toEqual([{ ...quieter, widthPercent: 60 }])
})

test('a device is shared with the other format, whose own box stays, and taken back by Undo', () => {
  // The same layer id as in landscape, but without a device and at another position.
  const there = { ...front, deviceId: null, xPercent: 65 }
  const config = projectsWith({ landscape: { captureLayers: [front] }, portrait: { captureLayers: [there] } })
  const shareDevice = { layerId: front.id, deviceId: 'new' }
  const shared = edit(config, { captureLayers: [{ ...front, deviceId: 'new' }] }, { shareDevice }).edited()
  // Only the device crosses over: `null` becomes `new`, and the position stays at 65.
  expect(viewOf(shared, 'portrait').captureLayers).toEqual([{ ...there, deviceId: 'new' }])

  // Undo starts from the shared state and sends the other format's earlier layers along, so
  // portrait gets its `null` device back too.
  const back = edit(shared, { captureLayers: [front] }, { restoreOtherCaptureLayers: [there] as never }).edited()
  expect([viewOf(back, 'landscape').captureLayers, viewOf(back, 'portrait').captureLayers]).toEqual([[front], [there]])

  const alone = edit(
    projectsWith(),
    { captureLayers: [front] },
    { shareDevice: { layerId: front.id, deviceId: 'cam' } },
  )
  // Portrait was given no capture layers here, so it ends up with the whole layer, box included.
  expect(viewOf(alone.edited(), 'portrait').captureLayers).toEqual([front])
  // The edit leaves the layer as it was in `config`, while `shareDevice` names the device `new`,
  // so sharing is refused.
  expect(edit(config, {}, { shareDevice }).edited).toThrow('Select a saved layer device before sharing it.')
})
