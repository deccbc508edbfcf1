/*
 * One keydown listener on the canvas root turns keys into selecting, opening settings, removing or
 * nudging. It works on the focused box, or on the selection when the focus is on none. A press
 * with Ctrl, Alt or Meta is left alone, and Enter and Space come before the lock check, so a
 * locked item can still be selected and opened.
 */
import { nudged } from '../canvas-box.ts'
import { withCanvasFields } from '../canvas-items.ts'
import { removeItem } from './add-item.ts'
import type { CanvasView } from './canvas-view.ts'
import type { EditorTools } from './editor-tools.ts'
import type { SelectionKey } from './selection.ts'

/** Enter selects what has the focus, arrow keys move it, and Delete takes it off the canvas. */
export function moveByKeys(editor: EditorTools, view: CanvasView, openSettings: () => void): void {
  const { editing, selection } = editor
  /** A key that is held down is undone at once. */
  let held = {}

  view.root.addEventListener('keydown', (event) => {
    const { key, shiftKey, ctrlKey, metaKey, altKey, repeat, target } = event
    const focused = target instanceof HTMLElement ? target.dataset.key : undefined
    const item = view.find((focused as SelectionKey | undefined) ?? selection.key)
    if (!item || ctrlKey || metaKey || altKey) return
    if (key === 'Enter' || key === ' ') {
      event.preventDefault()
      if (item.key === selection.key) openSettings()
      else selection.select(item.key)
      return
    }
    if (item.box.locked) return
    if (key === 'Delete' || key === 'Backspace') {
      event.preventDefault()
      removeItem(editor, item.key)
      // A focused box that leaves the page loses the focus, and later keys would no longer reach
      // this listener.
      view.root.focus({ preventScroll: true })
      return
    }
    const place = nudged(view.drawn(item), key, shiftKey, view.rules(item))
    if (!place) return
    event.preventDefault()
    selection.select(item.key)
    // Repeats hand over the same object as the first press, which ties the steps of one hold
    // together.
    if (!repeat) held = {}
    editing.changeAll((config) => withCanvasFields(config, item.key, place), undefined, held)
  })
}
