/*
 * Builds the page where the items of the open layout are switched on and off and one of them is
 * set up. The list reports a choice to `choose` and a switch to `place`. `choose` keeps the key,
 * fills the inspector, the feature switches, the advice and the form for it, and ends in `update`;
 * `place` edits the project through `editing`. `update` reads the project anew and redraws the
 * list, the heading and the form, so it has to run after a change from elsewhere too.
 */
import type { ModuleId } from '../../core/service-contract.ts'
import { createCard, createEmptyState, element, setText, show } from '../../page-tools/window/index.ts'
import { type ItemKey, widgetOf, withMediaShown, withWidgetShown } from '../layout-items.ts'
import { showsWidget } from '../overlay-formats.ts'
import { overlayPlacementAdvice } from '../overlay-starters.ts'
import type { OverlayStudioWidgetId } from '../widget-placement.ts'
import { createFeatureSwitch, type FeatureSwitch } from './feature-switch.ts'
import { createInspectorPanel } from './inspector-panel.ts'
import { createItemForm } from './item-form.ts'
import { createItemList, type ListedItem } from './item-list.ts'
import { mediaItem } from './media-page.ts'
import { createProjectPreview } from './preview/project-preview.ts'
import type { StudioCard, StudioTools } from './studio-card.ts'

export interface WidgetsPage extends StudioCard {
  /** Shows the settings of a widget, whether or not it is on the canvas. */
  choose(id: OverlayStudioWidgetId): void
  /** Puts a widget on the canvas, where it isn't yet, and shows its settings. */
  add(id: OverlayStudioWidgetId): void
}

/** What stands on the open layout, with a private preview and the settings of the item that is chosen. */
export function createWidgetsPage({ editing, widgets, switches, shell }: StudioTools): WidgetsPage {
  // Stays undefined until the first choice, which is when the empty state is shown.
  let chosen: ItemKey | undefined
  const preview = createProjectPreview({ overlayOrigin: shell.settings.overlayOrigin, editing })
  const list = createItemList({ label: 'Widgets and media of this project', choose, place })
  const inspector = createInspectorPanel(editing, widgets)
  const form = createItemForm(editing)
  /** A widget brings its own. */
  const heading = element('h3', { hidden: true })
  const advice = element('p', { class: 'help', hidden: true })
  const features = element('div', { class: 'featureSwitches', hidden: true })
  // Switches made so far by module, so that coming back to a widget finds the same one again.
  const made = new Map<ModuleId, FeatureSwitch>()
  const empty = createEmptyState('Nothing is chosen', 'Choose a widget, a picture or a video to change how it looks.')
  const root = element(
    'div',
    { class: 'studioColumns' },
    element('div', { class: 'staysInView' }, createCard({ title: 'Private preview' }, preview.root)),
    element(
      'div',
      { class: 'studioStack' },
      createCard({ title: 'On this canvas', findBy: 'add widget, layers' }, list.root),
      element(
        'section',
        { class: 'card', 'aria-label': 'Selected item' },
        empty,
        heading,
        inspector.root,
        features,
        advice,
        form.root,
      ),
    ),
  )

  // Makes the switch of a module when it is first needed and hands out the same one afterwards,
  // also to another widget that names the same module.
  function featureOf(id: ModuleId): FeatureSwitch {
    const known = made.get(id)
    if (known) return known
    const connect = () => shell.navigation.openSidebarRoute('connections')
    const created = createFeatureSwitch(id, { switches, confirmInApp: shell.frame.confirmInApp, connect })
    made.set(id, created)
    return created
  }

  function choose(key: ItemKey): void {
    chosen = key
    const id = widgetOf(key)
    inspector.select(id)
    // Media has no widget id, so it ends with an empty list here and the block of switches is
    // hidden.
    const parts = (id && widgets.find(id)?.modules) ?? []
    const shown = parts.map(featureOf)
    features.replaceChildren(...shown.map((feature) => feature.root))
    // A switch kept from an earlier choice may show an old state, so each one is brought up to
    // date when it is shown again.
    for (const feature of shown) feature.refresh()
    show(features, shown.length > 0)
    advice.textContent = (id && overlayPlacementAdvice[id]) ?? ''
    show(advice, advice.textContent !== '')
    form.select(key)
    update()
  }

  // Widget keys and media keys take different ways. `asset:a1` has no widget id, so its prefix is
  // cut off and `a1` is shown or hidden in the format that is open when the edit is applied; a
  // widget is changed in the open layout.
  function place(key: ItemKey, shown: boolean): void {
    const id = widgetOf(key)
    if (!id) {
      editing.changeAll((config) => withMediaShown(config, key.slice('asset:'.length), config.canvasFormat, shown))
      return
    }
    const words = `${widgets.find(id)?.label ?? 'Overlay widget'} ${shown ? 'on' : 'off'} · saving…`
    editing.change((layout) => withWidgetShown(layout, id, shown), words)
    // Switching a widget on also opens its settings. Switching one off leaves the choice as it
    // was.
    if (shown) choose(key)
  }

  function update(): void {
    const { layout, config } = editing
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
    // Widgets that are off stay listed with a note, so they can be switched on here; media that
    // isn't on this canvas is left out.
    list.show([...placed, ...pictures.filter(({ shown }) => shown)], chosen)
    show(empty, chosen === undefined)
    // Looked up at each update, so a renamed file gets its new heading and a removed one loses it.
    const media = config.assets.find(({ id }) => chosen === `asset:${id}`)
    setText(heading, media?.name ?? '')
    show(heading, media !== undefined)
    form.update()
  }

  return {
    root,
    update,
    choose: (id) => choose(`widget:${id}`),
    add(id) {
      // A widget that already stands on the canvas is just chosen, which spares an edit that would
      // change nothing.
      if (showsWidget(editing.layout, id)) choose(`widget:${id}`)
      else place(`widget:${id}`, true)
    },
  }
}
