/*
 * Lists the widgets on offer and the media on the open canvas, and keeps the list in step with the
 * editor's selection. Choosing a row changes just the shared selection, whose listeners include
 * `update`, and so the row gets marked. Switching a row adds or removes the item by its key.
 */
import type { ItemKey } from '../../overlay-studio/layout-items.ts'
import { showsWidget } from '../../overlay-studio/overlay-formats.ts'
import { createItemList, type ListedItem, mediaItem, type StudioCard } from '../../overlay-studio/window/index.ts'
import { createCard } from '../../page-tools/window/index.ts'
import { addItem, removeItem } from './add-item.ts'
import type { EditorTools } from './editor-tools.ts'

/** Everything that can stand on the canvas. */
export function createSceneColumn(tools: EditorTools): StudioCard {
  const { editing, widgets, switches, shell, selection } = tools
  const list = createItemList({
    label: 'Widgets and media of this project',
    choose: (key) => selection.select(key),
    place,
  })

  function place(key: ItemKey, shown: boolean): void {
    if (shown) addItem(tools, key)
    else removeItem(tools, key)
  }

  function update(): void {
    const { layout, config } = editing
    // Widgets that are off stay in the list with a note, as this is where they can be switched on.
    const placed = widgets.offered(switches.list).map((id): ListedItem => {
      const shown = showsWidget(layout, id)
      return {
        key: `widget:${id}`,
        name: widgets.find(id)?.label ?? id,
        note: shown ? 'Widget' : 'Widget · not on this canvas',
        shown,
      }
    })
    const pictures = config.assets.map((asset) => mediaItem(asset, config, shell.settings.overlayOrigin))
    // Media that isn't on the canvas is dropped here, after `mediaItem` has worked out whether it
    // is shown.
    list.show([...placed, ...pictures.filter(({ shown }) => shown)], selection.key as ItemKey | undefined)
  }

  selection.onChange(update)
  return { root: createCard({ title: 'On this canvas', findBy: 'add widget, layers' }, list.root), update }
}
