/*
 * Builds a row of two tabs and their panels, with one panel shown at a time. Clicks and keys both
 * end in `select`, which remembers the tab and sets the attributes and the visibility of both
 * parts together. The caller hands in the contents of each panel and may switch tabs itself.
 */
import { element, setAttribute, show } from '../../page-tools/window/index.ts'

export type InspectorTab = 'position' | 'style'

const order = ['position', 'style'] as const
const names = { position: 'Position', style: 'Style' } as const

export interface InspectorTabs {
  readonly root: HTMLElement
  select(tab: InspectorTab): void
}

/** Splits the settings of the selected item in two, one of which is in view. */
export function createInspectorTabs(panels: Record<InspectorTab, readonly HTMLElement[]>): InspectorTabs {
  let selected: InspectorTab = 'position'
  const parts = order.map((tab) => {
    // Button and panel point at each other by id: `position` gives the panel
    // `overlayInspectorPosition` and the button `overlayInspectorPositionTab`.
    const id = `overlayInspector${names[tab]}`
    const button = element('button', {
      type: 'button',
      id: `${id}Tab`,
      class: 'inspectorTab',
      role: 'tab',
      text: names[tab],
      'aria-controls': id,
      onclick: () => select(tab),
    })
    const panel = element(
      'div',
      { id, class: 'inspectorTabPanel', role: 'tabpanel', 'aria-labelledby': button.id },
      ...panels[tab],
    )
    return { tab, button, panel }
  })
  const list = element(
    'div',
    { class: 'inspectorTabs', role: 'tablist', 'aria-label': 'Selected item settings' },
    ...parts.map(({ button }) => button),
  )

  function select(wanted: InspectorTab): void {
    selected = wanted
    for (const { tab, button, panel } of parts) {
      const chosen = tab === wanted
      setAttribute(button, 'aria-selected', String(chosen))
      // Just the selected tab is reached with the Tab key; the arrow keys lead to the other one.
      setAttribute(button, 'tabindex', chosen ? '0' : '-1')
      show(panel, chosen)
    }
  }

  list.addEventListener('keydown', (event) => {
    // With two tabs both arrows lead to the other one, so the row wraps: ArrowRight on `style`
    // goes to `position`.
    const other = selected === 'position' ? 'style' : 'position'
    const ways: Partial<Record<string, InspectorTab>> = {
      ArrowLeft: other,
      ArrowRight: other,
      Home: 'position',
      End: 'style',
    }
    const wanted = ways[event.key]
    if (!wanted) return
    // Keeps Home and End from scrolling the page as well. Other keys have returned by now and keep
    // their effect.
    event.preventDefault()
    select(wanted)
    parts.find(({ tab }) => tab === wanted)?.button.focus()
  })
  // The tabs are built without a selected state, so this first call sets it.
  select(selected)
  return { root: element('div', { class: 'inspectorTabbed' }, list, ...parts.map(({ panel }) => panel)), select }
}
