/*
 * Shows the settings of whatever is selected in the editor. Each change of the selection is passed
 * on to the inspector, which takes a widget id, and to the form, which takes the whole key.
 */
import { type ItemKey, widgetOf } from '../../overlay-studio/layout-items.ts'
import { createInspectorPanel, createItemForm, type StudioCard } from '../../overlay-studio/window/index.ts'
import { createEmptyState, element, show } from '../../page-tools/window/index.ts'
import type { EditorTools } from './editor-tools.ts'

/** Place, look and settings of what is selected. */
export function createItemPanel({ editing, widgets, selection }: EditorTools): StudioCard {
  const inspector = createInspectorPanel(editing, widgets)
  const form = createItemForm(editing)
  const empty = createEmptyState('Nothing is selected', 'Select something on the canvas to change it.')
  const root = element('section', { class: 'card', 'aria-label': 'Selected item' }, empty, inspector.root, form.root)

  selection.onChange(() => {
    const key = selection.key as ItemKey | undefined
    inspector.select(widgetOf(key))
    form.select(key)
    show(empty, key === undefined)
  })
  // Updates reach the form alone; the empty state changes just with the selection.
  return { root, update: form.update }
}
