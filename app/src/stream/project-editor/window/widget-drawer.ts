/*
 * Shows the selected widget's settings and the switches of its modules in one section that folds.
 * A change of selection drives it: the key becomes a widget id, the switches are swapped, the
 * inspector is told, and the section hides where neither has anything to offer. `open` folds only
 * the body, while `root.hidden` says whether there is anything to open.
 */
import type { ModuleId } from '../../../base/core/service-contract.ts'
import { createWidgetModuleControl } from '../../../base/feature-switches/window/index.ts'
import { createButton, element, setAttribute, setText, show } from '../../../base/page-tools/window/index.ts'
import { widgetOf } from '../../overlay-projects/layout-items.ts'
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import { createInspectorPanel } from '../../overlay-widgets/window/index.ts'
import type { EditorTools } from './editor-tools.ts'

type FeatureSwitch = ReturnType<typeof createWidgetModuleControl>

export interface WidgetDrawer extends StudioCard {
  /** Opens it and brings it into view. */
  reveal(): void
}

/** The selected widget's own settings, as its feature brings them, and the switches of what shows in it. */
export function createWidgetDrawer({ editing, widgets, switches, shell, selection }: EditorTools): WidgetDrawer {
  const inspector = createInspectorPanel(editing, widgets)
  const features = element('div', { class: 'featureSwitches', hidden: true })
  const made = new Map<ModuleId, FeatureSwitch>()
  let opened = true
  const toggle = createButton('', 'quiet', () => open(!opened), { 'aria-controls': 'widgetDrawerBody' })
  const body = element('div', { id: 'widgetDrawerBody', class: 'widgetDrawerBody' }, inspector.root, features)
  const heading = element('h3', { id: 'widgetDrawerTitle', text: 'Widget editor', tabIndex: -1 })
  const root = element(
    'section',
    { id: 'projectWidgetEditor', class: 'card', 'aria-labelledby': heading.id, hidden: true },
    element('header', { class: 'cardHead' }, heading, toggle),
    body,
  )

  function open(wanted: boolean): void {
    opened = wanted
    show(body, opened)
    setText(toggle, opened ? 'Collapse editor' : 'Open editor')
    setAttribute(toggle, 'aria-expanded', String(opened))
  }

  function featureOf(id: ModuleId): FeatureSwitch {
    // One switch is made for each module and kept, so that selecting a widget again puts the same
    // element back.
    const known = made.get(id)
    if (known) return known
    const connect = () => shell.navigation.openSidebarRoute('connections')
    const created = createWidgetModuleControl(id, { switches, confirmInApp: shell.frame.confirmInApp, connect })
    made.set(id, created)
    return created
  }

  selection.onChange(() => {
    const id = widgetOf(selection.key)
    // No widget, an unknown one or one without modules gives an empty list, which also clears the
    // switches of the one before.
    const parts = ((id && widgets.find(id)?.modules) ?? []).map(featureOf)
    features.replaceChildren(...parts.map((feature) => feature.root))
    for (const feature of parts) feature.refresh()
    show(features, parts.length > 0)
    // The inspector hears of an undefined id as well. A widget without settings of its own still
    // shows the section if it has a switch.
    const editable = inspector.select(id)
    show(root, editable || parts.length > 0)
    // Other settings than those that were put away.
    open(true)
  })
  switches.onChange(inspector.update)
  // Gives the toggle its first text and `aria-expanded`; the section itself stays hidden until
  // something is selected.
  open(true)

  return {
    root,
    update() {},
    reveal() {
      // Nothing inside a hidden section can take focus.
      if (root.hidden) return
      open(true)
      root.scrollIntoView({ block: 'nearest' })
      // The heading takes focus from code only, by its tabIndex of -1; `preventScroll` keeps the
      // position chosen just before.
      heading.focus({ preventScroll: true })
    },
  }
}
