import { nudged } from '../canvas-box.ts'
import { withCanvasFields } from '../canvas-items.ts'
import { removeItem } from './add-item.ts'
import type { CanvasView } from './canvas.ts'
import type { EditorTools } from './editor-tools.ts'

/** Arrow keys move what is selected; Delete takes it off the canvas. */
export function moveByKeys(editor: EditorTools, view: CanvasView): void {
  const { editing, selection } = editor
  /** A key that is held down is undone at once. */
  let held = {}

  view.root.addEventListener('keydown', (event) => {
    const { key, shiftKey, ctrlKey, metaKey, altKey, repeat } = event
    const item = view.find(selection.key)
    if (!item || item.box.locked || ctrlKey || metaKey || altKey) return
    if (key === 'Delete' || key === 'Backspace') {
      event.preventDefault()
      removeItem(editor, item.key)
      view.root.focus({ preventScroll: true })
      return
    }
    const place = nudged(item.box, key, shiftKey, view.rules(item))
    if (!place) return
    event.preventDefault()
    if (!repeat) held = {}
    editing.changeAll((config) => withCanvasFields(config, item.key, place), undefined, held)
  })
}
