/*
 * Chooses a camera and a display for one scene, in both orders, and expects the camera at the
 * front of the layer list on either canvas.
 */
import { expect, test } from 'vitest'
import { selectOverlayFormat } from '../../stream/overlay-projects/overlay-formats.ts'
import { studioCaptureLayers } from '../devices/capture-layers.ts'
import { projectsWith } from '../devices/fake-projects.ts'
import { applyBroadcastSceneEdit } from '../output/scene-edit.ts'
import { broadcastCanvases } from '../shared/canvas.ts'
import { chooseQuickSource, type QuickSource } from './quick-sources.ts'

test.each<QuickSource[][]>([[['camera', 'display']], [['display', 'camera']]])(
  'the camera is seen before the screen on both canvases when they are chosen in the order %s',
  (kinds) => {
    let config = projectsWith()
    // Each round looks the scene up again, because the second edit has to be built on the config
    // that already holds the first layer.
    for (const kind of kinds) {
      const scene = config.scenes.find(({ id }) => id === 'live')!
      // The edit names landscape alone; portrait gets its layer through restoreOtherCaptureLayers.
      const edit = chooseQuickSource(scene, 'landscape', kind, kind)!
      config = applyBroadcastSceneEdit(config, { creatorId: 'nina', ...edit })
    }
    const scene = config.scenes.find(({ id }) => id === 'live')!
    for (const canvas of broadcastCanvases) {
      const layers = studioCaptureLayers(selectOverlayFormat(scene, canvas))
      expect(layers.map(({ kind, deviceId }) => [kind, deviceId])).toEqual([
        ['camera', 'camera'],
        ['display', 'display'],
      ])
    }
  },
)
