/*
 * Places two things on the alerts panel: a notice about whether viewers see alerts, and a card
 * with the switch for all of them. The notice serves both routes, while the switch belongs to the
 * main one and is refreshed on arrival there.
 */
import { createPageSwitch, type FeatureSwitch } from '../../../base/feature-switches/window/index.ts'
import { createCard } from '../../../base/page-tools/window/index.ts'
import type { Studio } from '../../../stream/overlay-studio/window/index.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import { createUnseenNotice } from './unseen-notice.ts'

const ROUTE = 'alert-studio'

/** Switches all alerts on and off, on the page that holds them, and says there whether viewers see them. */
export function mountAlertSwitch({ tools }: Pick<Studio, 'tools'>, editor: Pick<ProjectEditor, 'unseen'>): void {
  const { shell, switches } = tools
  const { frame, navigation } = shell
  // Stays undefined until the frame calls `create`, so the route handler, which may run earlier,
  // has to allow for a missing switch.
  let made: FeatureSwitch | undefined
  function create(): HTMLElement {
    made = createPageSwitch(shell, switches, 'alerts')
    return createCard(
      {
        title: 'Alerts on and off',
        help: 'Disabling stops alerts and their sound. Games and giveaway results keep their own controls.',
        findBy: 'disable alerts, mute',
      },
      made.root,
    )
  }
  const routes = [ROUTE, 'alert-overrides']
  frame.place(() => createUnseenNotice({ tools }, editor), { panel: 'localAlertPanel', routes, order: 0 })
  frame.place(create, { panel: 'localAlertPanel', routes: [ROUTE], order: 4 })
  navigation.onRoute((route) => {
    if (route === ROUTE) made?.refresh()
  })
}
