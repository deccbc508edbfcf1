/*
 * Edits the height of the selected box with a toggle and a slider. The form reads both values from
 * the item in view, and boxFields turns an edit into the fields that are written under the
 * selected key. The two controls are tied together: locking the ratio and sliding to 0 clear the
 * same pair of fields. update() picks the controls that show and has to run when the selection or
 * the layout changes.
 */
import { createSliderField, createToggleField, element, show } from '../../../base/page-tools/window/index.ts'
import { createEditingForm } from '../../overlay-projects/window/index.ts'
import { canBeReshaped, withCanvasFields } from '../canvas-items.ts'
import type { CanvasView } from './canvas-view.ts'
import type { EditorTools } from './editor-tools.ts'

interface BoxSettings {
  aspectRatioLocked: boolean
  /** In percent; 0 where the height follows from the content. */
  heightPercent: number
}

/**
 * The least fixed height, in percent of the canvas.
 */
const LEAST_HEIGHT = 4

/** Which boxes have a height of their own, and which one. */
export function createBoxForm(
  { editing, selection }: EditorTools,
  view: CanvasView,
): { root: HTMLElement; update(): void } {
  const fields = {
    aspectRatioLocked: createToggleField('Lock aspect ratio', {
      id: 'overlayAspectRatioLocked',
      help: 'Fits the content by default. Unlock for a custom area; content fits inside without stretching.',
    }),
    heightPercent: createSliderField('Panel height', {
      id: 'overlayPanelHeight',
      least: 0,
      most: 60,
      step: 1,
      unit: (value) => (value === 0 ? 'Automatic' : `${value} %`),
      help: '0 uses automatic height. Fixed panels show the newest messages.',
    }),
  }
  const item = () => view.find(selection.key)
  // Both have to hold: the key is of a kind that can be reshaped, and the item in view may be up
  // to 100 high. The toggle shows the opposite of this.
  const isReshaped = () => canBeReshaped(selection.key) && item()?.mostHeight === 100
  const hasHeight = () => isReshaped() || selection.key === 'widget:chat' || selection.key === 'widget:events'

  /** A custom area without a height of its own would have none to show: its proportions follow the content again. */
  function boxFields({ aspectRatioLocked, heightPercent }: Partial<BoxSettings>) {
    const shown = item()
    if (aspectRatioLocked === true || heightPercent === 0)
      return { aspectRatioLocked: undefined, heightPercent: undefined }
    // Unlocking starts from the height that is drawn now, so the box keeps its size. Only one
    // below the least height grows: 2.5 becomes 4.
    if (aspectRatioLocked === false && shown)
      return { aspectRatioLocked, heightPercent: Math.min(100, Math.max(LEAST_HEIGHT, view.height(shown))) }
    // The slider has steps of 1, so 1, 2 and 3 all give 4. Its 0 was dealt with above.
    return { heightPercent: Math.max(LEAST_HEIGHT, heightPercent ?? LEAST_HEIGHT) }
  }

  const updateFields = createEditingForm<BoxSettings>(editing, {
    fields,
    read: () => ({ aspectRatioLocked: !isReshaped(), heightPercent: Math.round(item()?.box.heightPercent ?? 0) }),
    edit(edits, gesture) {
      const { key } = selection
      if (key) editing.changeAll((config) => withCanvasFields(config, key, boxFields(edits)), undefined, gesture)
    },
    // Without an item this compares undefined with false, so the form is closed then, just as it
    // is for a locked box.
    isOpen: () => item()?.box.locked === false,
  })

  const root = element('div', { class: 'itemPart' }, fields.aspectRatioLocked.root, fields.heightPercent.root)
  return {
    root,
    update() {
      // A shared panel isn't shaped by hand.
      show(root, item()?.shape === undefined && (canBeReshaped(selection.key) || hasHeight()))
      show(fields.aspectRatioLocked.root, canBeReshaped(selection.key))
      show(fields.heightPercent.root, hasHeight())
      updateFields()
    },
  }
}
