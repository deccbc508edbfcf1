import type { LayoutItem } from '../overlay-projects/layout-items.ts'
import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import type { OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import {
  normalizeSceneKit,
  type SceneKitPiece,
  sceneKitPieceAspect,
  sceneKitPieceLabel,
  sceneKitPieceShown,
  sceneKitPlacement,
  withPiecePlace,
} from '../scenes/scene-kit.ts'
import type { SceneKitKind } from '../scenes/scene-pieces.ts'
import { riseOf } from './canvas-box.ts'
import type { CanvasItem } from './canvas-item.ts'

const hollowKinds: readonly SceneKitKind[] = ['border', 'camera-frame']
/** Behind the widgets and the media in front of the game, as on stream: lights never lie over a name or a sponsor. */
const BACK = 355

const shapeOf = (piece: SceneKitPiece, format: OverlayStudioCanvasFormat) => 1 / sceneKitPieceAspect(piece, format)

/** Pieces of the scene hang from their upper edge; on the canvas everything is placed by its centre. */
export function pieceItems({ sceneKit, canvasFormat }: OverlayStudioConfig): CanvasItem[] {
  const pieces = normalizeSceneKit(sceneKit)?.pieces ?? []
  const shown = pieces.filter((piece) => sceneKitPieceShown(piece, canvasFormat))
  return shown.map((piece, place) => {
    const { x, y, w } = sceneKitPlacement(piece, canvasFormat)
    const shape = shapeOf(piece, canvasFormat)
    const yPercent = y + (w * riseOf(shape, canvasFormat)) / 2
    return {
      key: `kit:${piece.id}`,
      kind: 'piece',
      name: sceneKitPieceLabel(piece, pieces),
      box: { xPercent: x, yPercent, widthPercent: w, locked: piece.locked === true },
      order: BACK + place,
      mostHeight: 100,
      shape,
      hollow: hollowKinds.includes(piece.kind),
    }
  })
}

/** The piece with these fields of its box on the canvas. */
export function withPieceBox(
  piece: SceneKitPiece,
  format: OverlayStudioCanvasFormat,
  fields: Partial<LayoutItem>,
): SceneKitPiece {
  const { x, y, w } = sceneKitPlacement(piece, format)
  const { xPercent = x, yPercent, widthPercent = w } = fields
  const halfOf = (width: number, shape: number) => (width * riseOf(shape, format)) / 2
  const centre = yPercent ?? y + halfOf(w, shapeOf(piece, format))
  const resized = withPiecePlace(piece, format, { x: xPercent, y, w: widthPercent })
  // Words fill other lines in another width.
  const top = centre - halfOf(widthPercent, shapeOf(resized, format))
  return withPiecePlace(resized, format, { x: xPercent, y: top, w: widthPercent })
}
