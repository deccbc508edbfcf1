/*
 * Finds and changes the pieces of the open layout's scene kit. Reading goes through pieceAt(),
 * which accepts only keys that begin with “kit:”, and writing goes through changeKit(), which
 * hands the edited kit to the editing state.
 */
import type { ProjectLayout } from '../../overlay-projects/project-layout.ts'
import {
  normalizeSceneKit,
  type SceneKit,
  type SceneKitPiece,
  sceneKitPieceLabel,
  withPiece,
} from '../../scenes/scene-kit.ts'
import { idOf } from '../canvas-item.ts'
import type { EditorTools } from './editor-tools.ts'

type Tools = Pick<EditorTools, 'editing' | 'selection'>

export interface SelectedPiece {
  kit: SceneKit
  piece: SceneKitPiece
  label: string
}

function pieceAt({ editing }: Pick<Tools, 'editing'>, key = ''): SelectedPiece | undefined {
  const kit = key.startsWith('kit:') ? normalizeSceneKit(editing.layout.sceneKit) : undefined
  const piece = kit?.pieces.find(({ id }) => id === idOf(key))
  return kit && piece && { kit, piece, label: sceneKitPieceLabel(piece, kit.pieces) }
}

/** The piece of the scene that is selected, as it is now. */
export function selectedPiece({ editing, selection }: Tools): SelectedPiece | undefined {
  return pieceAt({ editing }, selection.key)
}

export function changeKit(
  { editing }: Pick<Tools, 'editing'>,
  edit: (kit: SceneKit) => SceneKit,
  words?: string,
  gesture?: object,
): void {
  // The kit is taken from the layout that the change receives, not from one read earlier. A layout
  // without a usable kit gives no fields, so nothing is altered.
  const change = (layout: ProjectLayout) => {
    const kit = normalizeSceneKit(layout.sceneKit)
    return kit ? { sceneKit: edit(kit) } : {}
  }
  editing.change(change, words, gesture)
}

/** Takes a piece off the scene, in both formats. */
export function removePiece(tools: Tools, key: string): void {
  // The label has to be read before the change, while the kit still holds the piece.
  const words = `${pieceAt(tools, key)?.label} removed. Undo puts it back.`
  changeKit(tools, (kit) => withPiece(kit, idOf(key), () => undefined), words)
  if (tools.selection.key === key) tools.selection.select(undefined)
}
