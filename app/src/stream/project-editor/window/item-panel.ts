/*
 * Shows the settings of the selected item: name, place and size, style, and the buttons that put
 * it on the canvas or take it off. Every change of selection first points the item form at the new
 * key and then runs update(), which looks the item up through the canvas view and decides which
 * sections are visible. A widget may be absent from the canvas, stand there in its own box, or
 * show inside the box of another widget, and each case shows different sections. Broadcast layers
 * have a section of their own in place of the tabs. The nested forms are refreshed only when the
 * view finds an item.
 */
import { createButton, createTabs, element, setFlag, setText, show } from '../../../base/page-tools/window/index.ts'
import { type ItemKey, widgetOf } from '../../overlay-projects/layout-items.ts'
import { overlayPlacementAdvice } from '../../overlay-projects/overlay-starters.ts'
import { createItemForm } from '../../overlay-projects/window/index.ts'
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import { formatNames } from '../../overlay-widgets/browser-source.ts'
import { shownColours } from '../../overlay-widgets/shown-colours.ts'
import { communityMembers } from '../../stream-panels/stream-panels.ts'
import { shownInNote } from '../shown-in.ts'
import { addItem, removeItem } from './add-item.ts'
import { createArrangeButtons } from './arrange-buttons.ts'
import { createBoxForm } from './box-form.ts'
import type { CanvasView } from './canvas-view.ts'
import type { EditorTools } from './editor-tools.ts'
import { selectedName, widgetName } from './selected-name.ts'

/** Place and look of what is selected. */
export function createItemPanel(editor: EditorTools, view: CanvasView): StudioCard {
  const { editing, widgets, switches, selection, shell } = editor
  const form = createItemForm(editing, shownColours)
  const box = createBoxForm(editor, view)
  const arrange = createArrangeButtons(editor, view)
  const name = element('h3', { id: 'overlaySelectedAssetName' })
  const shownIn = element('p', { id: 'overlaySelectedShownIn', class: 'help', role: 'status', hidden: true })
  const advice = element('p', { class: 'help', hidden: true })
  // The key is read when the button is pressed, not when the panel is made, so one button serves
  // whichever item is selected then. With no selection the press does nothing.
  const remove = createButton('', 'secondary', () => selection.key && removeItem(editor, selection.key), {
    id: 'removeSelectedWidget',
  })
  const add = createButton('Put it on the canvas', 'primary', () => selection.key && addItem(editor, selection.key))
  const place = element('div', { class: 'itemPart' }, arrange.align, form.place, box.root, arrange.layers, advice)
  /** Of a widget that stands in the box of another one. */
  const shared = element('p', { class: 'help' })
  const position = element('div', { class: 'inspectorPart' }, place, shared)
  const sharedStyle = element('p', { class: 'help' })
  const style = element('div', { class: 'inspectorPart' }, form.style, sharedStyle)
  const parts = createTabs('Selected item settings', 'overlayInspector', [
    { id: 'position', label: 'Position', panel: position },
    { id: 'style', label: 'Style', panel: style },
  ])
  const tabs = element('div', {}, parts.root, position, style)
  const broadcast = element(
    'div',
    { class: 'itemPart' },
    element('p', {
      class: 'help',
      text: 'Plays when you stream or record with Broadcast Studio. Its sound and playback are set there.',
    }),
    createButton('Open Broadcast Studio', 'secondary', () => shell.navigation.openSidebarRoute('broadcast')),
  )
  const root = element(
    'section',
    { class: 'card itemPanel', 'aria-labelledby': name.id },
    name,
    shownIn,
    add,
    tabs,
    broadcast,
    remove,
  )

  function update(): void {
    const { key } = selection
    const { config, project } = editing
    const id = widgetOf(key)
    // What is found need not carry the selected key: for a widget that shows inside another one,
    // the item found is that other one. The host below is worked out from this difference.
    const item = view.find(key)
    const isBroadcast = key?.startsWith('layer:') === true
    /** Its features are switched off: the widget's own settings say so, and switch them on. */
    const isOff = id !== undefined && !widgets.offered(switches.list).includes(id)
    setText(name, selectedName(editor))
    show(shownIn, id !== undefined && !isOff && item?.kind !== 'guide')
    setText(shownIn, id ? shownInNote(config, id) : '')
    // A selection that is no widget, or a widget without advice, gives an empty text, and the next
    // line hides the paragraph then.
    setText(advice, (id && overlayPlacementAdvice[id]) ?? '')
    show(advice, advice.textContent !== '')
    show(add, !item && !isOff)
    show(tabs, item !== undefined && !isBroadcast)
    // With “widget:goal” selected and an item found under “widget:charity”, the host is charity:
    // the place controls give way to a sentence that names it. When both keys are equal there is
    // no host.
    const host = item?.key === key ? undefined : widgetOf(item?.key)
    show(place, !host)
    show(shared, host !== undefined)
    // Those that take turns in one panel keep their own look there. The others become lines of it.
    const isLine = host !== undefined && !communityMembers.some((member) => member === id)
    show(form.style, !isLine)
    show(sharedStyle, isLine)
    if (host) {
      const where = `Shows in “${widgetName(editor, host)}”`
      setText(shared, `${where}, which has its place and size.`)
      setText(sharedStyle, `${where} and wears its look.`)
    }
    show(broadcast, isBroadcast)
    show(remove, item !== undefined)
    setText(remove, `Remove from ${formatNames[project.canvasFormat]}`)
    setFlag(remove, 'disabled', item?.box.locked === true)
    // The forms below describe an item on the canvas. Without one the tabs are hidden, so their
    // old values may stay until the next item is found.
    if (!item) return
    form.update()
    box.update()
    arrange.update()
  }

  selection.onChange(() => {
    // The form must know the new key before update() runs, since update() refreshes that same
    // form.
    form.select(selection.key as ItemKey | undefined)
    update()
  })
  return { root, update }
}
