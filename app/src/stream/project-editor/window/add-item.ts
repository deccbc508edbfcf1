/*
 * Puts items on the open canvas and takes them off again, telling by the prefix of the key which
 * way each one goes. placeItem leaves a widget alone that already shows, and answers false when
 * the widget could not be joined to the project. addItem selects the item only after a true
 * answer, which includes one that was there before. removeItem clears the selection when the item
 * that went was the selected one.
 */
import { widgetOf, withMediaShown, withWidgetShown } from '../../overlay-projects/layout-items.ts'
import { type ProjectLayout, widgetSwitch } from '../../overlay-projects/layout-record.ts'
import { showsWidget } from '../../overlay-projects/present-widgets.ts'
import { withFields } from '../../overlay-projects/project-layout.ts'
import { withProject } from '../../overlay-projects/project-list.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import { sharedPlaceNote } from '../../overlay-studio/window/index.ts'
import { withCanvasFields } from '../canvas-items.ts'
import type { EditorTools } from './editor-tools.ts'
import { removePiece } from './kit-deeds.ts'
import { addEffect, removeEffect } from './scene-effects.ts'
import type { SelectionKey } from './selection.ts'

const texts = {
  added: 'Item added to this project · saving automatically…',
  widget: 'Widget added to this project · saving…',
  donors: 'Donor scrolling text added · choose your Extra Life campaign in its settings.',
  restored: 'Item restored to this project format · saving…',
  removed: 'Removed from this project format. Saved files and widget settings are kept. Use Undo to restore it.',
} as const

type Tools = Pick<EditorTools, 'editing' | 'selection' | 'widgets' | 'switches'>

/**
 * Reads the layout as it is before the change, so it has to run before the widget is shown. The
 * order of the checks counts: a box with opacity 0 reads as restored even when the widget's switch
 * is off, and only a widget with neither a box nor a switch that is off gets the words for a new
 * one.
 */
function wordsFor(layout: ProjectLayout, id: OverlayStudioWidgetId): string {
  if (id === 'donor-scroller') return texts.donors
  const box = layout.widgets.find((widget) => widget.id === id)
  if (box?.opacity === 0) return texts.restored
  const name = widgetSwitch(id)
  if (name && !layout[name]) return texts.added
  return box ? texts.restored : texts.widget
}

/**
 * Puts a widget, a picture, a video or an effect of the theme on the open canvas, unless it is there. Answers false where
 * the creator is asked for something first.
 */
export function placeItem(tools: Omit<Tools, 'selection'>, key: SelectionKey): boolean {
  const { editing } = tools
  const id = widgetOf(key)
  // Effects have to be caught first, because the next branch takes any key without a widget id for
  // media.
  if (key.startsWith('effect:')) addEffect({ editing }, key)
  else if (!id) {
    // 'asset:42' becomes '42'.
    const media = key.slice('asset:'.length)
    editing.changeAll((config) => withMediaShown(config, media, config.canvasFormat, true), texts.added)
  } else if (!showsWidget(editing.layout, id)) {
    const project = tools.widgets.joined(id, editing.project)
    // Nothing has been written here yet, so the caller can simply stop.
    if (!project) return false
    const words = wordsFor(editing.layout, id) + sharedPlaceNote(tools, editing.layout, id)
    const { canvasFormat, formatLayouts } = project
    // Built on the project that joined() returned and not on editing.layout, so what joining put
    // into it is saved in the same change.
    const shown = withFields(project, canvasFormat, withWidgetShown(formatLayouts[canvasFormat], id, true))
    editing.changeAll((config) => withProject(config, shown), words)
  }
  return true
}

export function addItem(tools: Tools, key: SelectionKey): void {
  if (placeItem(tools, key)) tools.selection.select(key)
}

/** Takes it off the open canvas. It comes back as it was. */
export function removeItem({ editing, selection }: Pick<Tools, 'editing' | 'selection'>, key: SelectionKey): void {
  const id = widgetOf(key)
  if (key.startsWith('kit:')) removePiece({ editing, selection }, key)
  else if (key.startsWith('effect:')) removeEffect({ editing }, key)
  else if (id) editing.change((layout) => withWidgetShown(layout, id, false), texts.removed)
  else if (key.startsWith('layer:')) {
    // The layer stays in the config and is only made invisible.
    editing.changeAll((config) => withCanvasFields(config, key, { visible: false }), texts.removed)
  } else {
    const media = key.slice('asset:'.length)
    editing.changeAll((config) => withMediaShown(config, media, config.canvasFormat, false), texts.removed)
  }
  // Compared after the removal, so a selection that has moved on by then is kept.
  if (selection.key === key) selection.select(undefined)
}
