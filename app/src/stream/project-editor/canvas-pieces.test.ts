/*
 * Checks that scene pieces survive the way from their stored placement to a canvas box and back.
 * One test writes each box back unchanged, in both formats; the other moves a piece through the
 * config and looks at what is saved for each format.
 */
import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { createSceneKitPiece, createSceneKitStarter, sceneKitPlacement } from '../scenes/scene-kit.ts'
import { sceneKitKinds } from '../scenes/scene-pieces.ts'
import { canvasItems, withCanvasFields } from './canvas-items.ts'
import { withPieceBox } from './canvas-pieces.ts'

test.each(['landscape', 'portrait'] as const)(
  'a piece stays where it is when nothing of its box changes (%s)',
  (format) => {
    const config = { ...normalizeOverlayStudioConfig(undefined), canvasFormat: format }
    const pieces = sceneKitKinds.map((kind) => createSceneKitPiece(kind))
    // With no widget offered, the list has no widgets in it, and each piece is found by its `kit:`
    // key.
    const items = canvasItems({ ...config, sceneKit: { ...createSceneKitStarter(), pieces } }, [])
    for (const piece of pieces) {
      const { xPercent, yPercent, widthPercent } = items.find(({ key }) => key === `kit:${piece.id}`)!.box
      const before = sceneKitPlacement(piece, format)
      const after = sceneKitPlacement(withPieceBox(piece, format, { xPercent, yPercent, widthPercent }), format)
      // The height on the canvas may be off by less than 0.05 after the round trip, while x and
      // width must come back exactly.
      expect(after.y).toBeCloseTo(before.y, 1)
      expect(after).toMatchObject({ x: before.x, w: before.w })
    }
  },
)

test('a piece that is moved in one format stays where it was in the other', () => {
  const saved = normalizeOverlayStudioConfig(undefined)
  const scenes = saved.scenes.map((scene) => ({ ...scene, sceneKit: createSceneKitStarter() }))
  const config = normalizeOverlayStudioConfig({ ...saved, scenes })
  // `withCanvasFields` gives only the part of the config that changes, so it is laid over the
  // whole.
  const moved = { ...config, ...withCanvasFields(config, 'kit:penguin-1', { xPercent: 40, yPercent: 30 }) }
  const { formatLayouts } = moved.scenes.find(({ id }) => id === moved.activeScene)!
  const [wide, high] = [formatLayouts.landscape.sceneKit, formatLayouts.portrait.sceneKit]
  // Each piece holds its places for both formats, so both layouts must carry the same kit, and
  // only the piece's landscape place may differ from before.
  expect(wide).toEqual(high)
  const [, , penguin] = (wide as ReturnType<typeof createSceneKitStarter>).pieces
  expect(penguin?.layout.landscape.x).toBe(40)
  expect(penguin?.layout.portrait).toEqual(createSceneKitPiece('penguin').layout.portrait)
})
