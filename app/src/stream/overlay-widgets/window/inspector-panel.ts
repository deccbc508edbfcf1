import './inspector-panel.css'
import { element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../overlay-projects/editing.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import type { StudioWidgets, WidgetInspector } from './studio-widgets.ts'

export interface InspectorPanel {
  readonly root: HTMLElement
  /** Shows the settings of this widget, or none. Answers whether it has any. */
  select(id: OverlayStudioWidgetId | undefined): boolean
  /** Something beside the project has changed, such as a feature's switch. */
  update(): void
}

/** The settings of the widget that is selected, as its feature brings them. */
export function createInspectorPanel(editing: Editing, widgets: StudioWidgets): InspectorPanel {
  const heading = element('h3')
  const help = element('p', { class: 'help' })
  const root = element('section', { class: 'widgetInspector', hidden: true }, heading, help)
  let open: WidgetInspector | undefined

  const update = () => open?.update()
  editing.onChange(update)
  return {
    root,
    update,
    select(id) {
      const widget = id && widgets.find(id)
      const next = id && widgets.inspector(id, editing)
      setText(heading, widget?.label ?? '')
      setText(help, widget?.help ?? '')
      show(root, widget !== undefined)
      if (next !== open) root.replaceChildren(heading, help, ...(next ? [next.root] : []))
      open = next
      open?.update()
      return open !== undefined
    },
  }
}
