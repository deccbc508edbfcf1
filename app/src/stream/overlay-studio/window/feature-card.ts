/*
 * Builds a card with a switch for the features behind the overlay widgets, and a prompt to connect
 * that takes the list's place while no creator is known. `update` swaps the two, while `refresh`
 * passes on to the switches themselves.
 */
import type { ModuleId } from '../../../base/core/service-contract.ts'
import { createFeatureSwitch } from '../../../base/feature-switches/window/index.ts'
import { createCard, element, show } from '../../../base/page-tools/window/index.ts'
import { overlayWidgetIds } from '../../overlay-projects/widget-placement.ts'
import { createConnectFirst, type StudioCard, type StudioTools } from './studio-card.ts'

/** Every feature that can put something on stream, with its switch. */
export function createFeatureCard({ widgets, switches, shell }: StudioTools): StudioCard & { refresh(): void } {
  // The set leaves one switch for a module that several widgets share. A widget that isn't
  // provided adds none, and the list is fixed here, so widgets have to be provided before this
  // card is made.
  const ids = new Set<ModuleId>(overlayWidgetIds.flatMap((id) => widgets.find(id)?.modules ?? []))
  const connect = () => shell.navigation.openSidebarRoute('connections')
  const features = Array.from(ids, (id) =>
    createFeatureSwitch(id, { switches, confirmInApp: shell.frame.confirmInApp, connect }),
  )
  const unpaired = createConnectFirst(
    shell,
    'Your features will be here',
    'Connect this computer to your creator account to change availability.',
  )
  const list = element('ul', { class: 'rows' }, ...features.map(({ root }) => element('li', { class: 'row' }, root)))
  return {
    root: createCard(
      {
        title: 'What your stream can show',
        help: 'A feature that is off keeps its settings and its place in your projects.',
      },
      unpaired,
      list,
    ),
    update() {
      // An empty `creator` means that no account is connected, so exactly one of the prompt and
      // the list shows.
      show(unpaired, switches.creator === '')
      show(list, switches.creator !== '')
    },
    refresh() {
      for (const feature of features) feature.refresh()
    },
  }
}
