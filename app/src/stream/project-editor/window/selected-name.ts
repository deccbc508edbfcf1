import { widgetOf } from '../../overlay-projects/layout-items.ts'
import { hostedEditorOf, hostedEditors } from '../hosted-editors.ts'
import { sceneEffectEntries } from '../scene-look.ts'
import { sceneMediaOf } from '../scene-media.ts'
import { pieceEntries } from '../scene-of-project.ts'
import type { EditorTools } from './editor-tools.ts'
import { designOf } from './open-design.ts'

/** What the creator calls that which is selected. */
export function selectedName({ editing, widgets, switches, selection }: EditorTools): string {
  const { key } = selection
  const widget = widgetOf(key)
  if (widget) return widgets.nameOf(widget, switches.list)
  const hosted = hostedEditorOf(key)
  if (hosted) return hostedEditors[hosted].title
  const media =
    editing.assets.find(({ id }) => key === `asset:${id}`) ??
    sceneMediaOf(editing.layout).find(({ id }) => key === `layer:${id}`)
  if (media) return media.name
  const entries = [...pieceEntries(editing.layout), ...sceneEffectEntries(designOf({ editing }))]
  return entries.find((entry) => entry.key === key)?.label ?? ''
}
