/*
 * Lists buttons for the widgets that share a panel with the selected one. On each update the panel
 * policy for the layout and the feature switches decides who the members are, and buttons are made
 * as they are first needed. Pressing one selects that widget, which runs update() again and moves
 * the pressed state.
 */
import {
  createButton,
  element,
  placeChildren,
  setAttribute,
  setFlag,
  show,
} from '../../../base/page-tools/window/index.ts'
import { widgetOf } from '../../overlay-projects/layout-items.ts'
import { isSwitchedOn } from '../../overlay-projects/present-widgets.ts'
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import { streamPanelHost, streamPanelPolicy } from '../../stream-panels/stream-panels.ts'
import type { EditorTools } from './editor-tools.ts'

const labels: Partial<Record<OverlayStudioWidgetId, string>> = {
  goal: 'Edit goal & milestones',
  subathon: 'Edit timer',
  charity: 'Edit charity',
  'donor-scroller': 'Edit donor text',
  chat: 'Edit chat',
  events: 'Edit recent support',
  monthly: 'Edit standings',
}

/** Leads to the settings of each widget that shows in the selected panel. */
export function createPanelMembers(editor: EditorTools, reveal: () => void): StudioCard {
  const { editing, switches, selection } = editor
  const buttons = new Map<OverlayStudioWidgetId, HTMLButtonElement>()
  const title = 'Edit modules in selected group'
  const list = element('div', { class: 'panelMembers' })
  const root = element(
    'section',
    { id: 'streamPanelModuleEditors', class: 'card', role: 'group', 'aria-label': title },
    element('h4', { text: title }),
    list,
  )

  // The selected widget's host decides the group. With “subathon” selected, host “goal” and an
  // event in the policy, the answer is goal and subathon. A host that matches neither pair is
  // compared with the community host, and if that differs too the group is empty.
  function membersOf(id: OverlayStudioWidgetId): readonly OverlayStudioWidgetId[] {
    const { layout } = editing
    const { charity, event, communityHost, candidates } = streamPanelPolicy(layout, switches.list)
    const host = streamPanelHost(id, layout, switches.list)
    if (host === 'goal' && event) return ['goal', 'subathon']
    if (host === 'charity' && charity && isSwitchedOn(layout, 'donor-scroller')) return ['charity', 'donor-scroller']
    return host === communityHost ? candidates : []
  }

  function buttonOf(id: OverlayStudioWidgetId): HTMLButtonElement {
    const press = () => {
      selection.select(`widget:${id}`)
      reveal()
    }
    // Each widget keeps one button across updates. A widget without an entry in the labels shows
    // its id.
    const button = buttons.get(id) ?? createButton(labels[id] ?? id, 'secondary', press)
    buttons.set(id, button)
    return button
  }

  function update(): void {
    const selected = widgetOf(selection.key)
    const members = selected ? membersOf(selected) : []
    // A group of one offers nothing to switch to, so the card is hidden.
    show(root, members.length > 1)
    placeChildren(list, members.map(buttonOf))
    // This runs after the members' buttons were made, so new ones are covered. It also covers
    // buttons from earlier groups that aren't in the list now.
    for (const [id, button] of buttons) {
      setAttribute(button, 'aria-pressed', String(id === selected))
      setFlag(button, 'disabled', !editing.ready)
    }
  }

  selection.onChange(update)
  return { root, update }
}
