import type { SettingsFields } from '../../../../base/page-tools/window/index.ts'
import { createEditingForm } from '../../../overlay-projects/window/index.ts'
import { type SceneKit, type SceneKitPiece, withPiece } from '../../../scenes/scene-kit.ts'
import type { EditorTools } from '../editor-tools.ts'
import { changeKit, type SelectedPiece, selectedPiece } from '../kit-deeds.ts'

/** One part of the selected piece's settings. */
export interface PiecePart {
  readonly root: HTMLElement
  update(selected: SelectedPiece): void
}

export interface PieceFormOptions<Settings extends object> {
  fields: SettingsFields<Settings>
  read(piece: SceneKitPiece, kit: SceneKit): Settings
  /** The piece with the edits; nothing where they belong to the whole kit. */
  write(piece: SceneKitPiece, edits: Partial<Settings>): SceneKitPiece
  writeKit?(kit: SceneKit, edits: Partial<Settings>): SceneKit
  /** What is said of an edit. */
  say?(edits: Partial<Settings>, label: string): string | undefined
  isOpen?(key: keyof Settings, piece: SceneKitPiece): boolean
}

/** Lets fields change the piece that is selected. A locked one stays as it is. */
export function createPieceForm<Settings extends object>(
  editor: EditorTools,
  { fields, read, write, writeKit = (kit) => kit, say, isOpen = () => true }: PieceFormOptions<Settings>,
): (selected: SelectedPiece) => void {
  let shown: SelectedPiece
  const update = createEditingForm<Settings>(editor.editing, {
    fields,
    read: () => read(shown.piece, shown.kit),
    edit(edits, gesture) {
      const selected = selectedPiece(editor)
      if (!selected || selected.piece.locked) return
      const change = (kit: SceneKit) =>
        withPiece(writeKit(kit, edits), selected.piece.id, (piece) => write(piece, edits))
      changeKit(editor, change, say?.(edits, selected.label), gesture)
      shown = selectedPiece(editor) ?? shown
    },
    isOpen: (key) => !shown.piece.locked && isOpen(key, shown.piece),
  })
  return (selected) => {
    shown = selected
    update()
  }
}
