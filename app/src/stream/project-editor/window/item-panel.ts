import {
  createButton,
  createEmptyState,
  createTabs,
  element,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { type ItemKey, isAsset, layoutItem, widgetOf } from '../../overlay-projects/layout-items.ts'
import { overlayPlacementAdvice } from '../../overlay-projects/overlay-starters.ts'
import { createItemForm } from '../../overlay-projects/window/index.ts'
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import { formatNames } from '../../overlay-widgets/browser-source.ts'
import { shownInNote } from '../shown-in.ts'
import { addItem, removeItem } from './add-item.ts'
import { createArrangeButtons } from './arrange-buttons.ts'
import { createBoxForm } from './box-form.ts'
import type { CanvasView } from './canvas-view.ts'
import type { EditorTools } from './editor-tools.ts'

/** Place and look of what is selected. */
export function createItemPanel(editor: EditorTools, view: CanvasView): StudioCard {
  const { editing, widgets, switches, selection } = editor
  const form = createItemForm(editing)
  const box = createBoxForm(editor, view)
  const arrange = createArrangeButtons(editor, view)
  const name = element('h3', { id: 'overlaySelectedAssetName' })
  const shownIn = element('p', { id: 'overlaySelectedShownIn', class: 'help', role: 'status', hidden: true })
  const advice = element('p', { class: 'help', hidden: true })
  const remove = createButton('', 'secondary', () => selection.key && removeItem(editor, selection.key), {
    id: 'removeSelectedWidget',
  })
  const add = createButton('Put it on the canvas', 'primary', () => selection.key && addItem(editor, selection.key))
  const position = element(
    'div',
    { class: 'inspectorPart' },
    ...[arrange.align, form.place, box.root, arrange.layers, advice],
  )
  const style = element('div', { class: 'inspectorPart' }, form.style)
  const parts = createTabs('Selected item settings', 'overlayInspector', [
    { id: 'position', label: 'Position', panel: position },
    { id: 'style', label: 'Style', panel: style },
  ])
  const tabs = element('div', {}, parts.root, position, style)
  const empty = createEmptyState(
    'No item selected',
    'Select something on the canvas or in the list to move it and to change how it looks.',
  )
  const root = element(
    'section',
    { class: 'card itemPanel', 'aria-labelledby': name.id },
    name,
    shownIn,
    empty,
    add,
    tabs,
    remove,
  )

  function update(): void {
    const { key } = selection
    const { config, project } = editing
    const id = widgetOf(key)
    const item = layoutItem(config, key)
    const onCanvas = view.find(key) !== undefined
    const known = key !== undefined && (item !== undefined || id !== undefined)
    setText(name, id ? widgets.nameOf(id, switches.list) : item && isAsset(item) ? item.name : 'Selected item')
    show(name, known)
    show(empty, !known)
    show(shownIn, id !== undefined && view.find(key)?.kind !== 'guide')
    setText(shownIn, id ? shownInNote(config, id) : '')
    setText(advice, (id && overlayPlacementAdvice[id]) ?? '')
    show(advice, advice.textContent !== '')
    show(add, known && !onCanvas)
    show(tabs, onCanvas)
    show(remove, onCanvas)
    setText(remove, `Remove from ${formatNames[project.canvasFormat]}`)
    setFlag(remove, 'disabled', item?.locked === true)
    if (!onCanvas) return
    form.update()
    box.update()
    arrange.update()
  }

  selection.onChange(() => {
    form.select(selection.key as ItemKey | undefined)
    update()
  })
  return { root, update }
}
