/*
 * Finds the words for a selection key. `selectedName` tries the widget first, then a hosted
 * editor, then media, and last the labels of pieces and scene effects; the first match answers. It
 * reads the editor's tools anew at each call and keeps nothing itself.
 */
import { widgetOf } from '../../overlay-projects/layout-items.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import { panelWidgetLabel, streamPanelPolicy } from '../../stream-panels/stream-panels.ts'
import { hostedEditorOf, hostedEditors } from '../hosted-editors.ts'
import { sceneEffectEntries } from '../scene-look.ts'
import { sceneMediaOf } from '../scene-media.ts'
import { pieceEntries } from '../scene-of-project.ts'
import type { EditorTools } from './editor-tools.ts'
import { designOf } from './open-design.ts'

/** What the creator calls a widget on the open canvas, or the panel that it has become. */
export function widgetName({ editing, widgets, switches }: Omit<EditorTools, 'selection'>, id: OverlayStudioWidgetId) {
  const panels = streamPanelPolicy(editing.layout, switches.list)
  // The panel's label comes first; the widget's own name is asked for only where there is none.
  return panelWidgetLabel(id, panels) ?? widgets.nameOf(id, switches.list)
}

/** What the creator calls that which is selected. */
export function selectedName(editor: EditorTools): string {
  const { editing, selection } = editor
  const { key } = selection
  const widget = widgetOf(key)
  if (widget) return widgetName(editor, widget)
  const hosted = hostedEditorOf(key)
  if (hosted) return hostedEditors[hosted].title
  const media =
    editing.assets.find(({ id }) => key === `asset:${id}`) ??
    sceneMediaOf(editing.layout).find(({ id }) => key === `layer:${id}`)
  if (media) return media.name
  const entries = [...pieceEntries(editing.layout), ...sceneEffectEntries(designOf({ editing }))]
  // A key that no list knows gives an empty string, so callers need no check for undefined.
  return entries.find((entry) => entry.key === key)?.label ?? ''
}
