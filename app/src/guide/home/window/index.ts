/*
 * Puts Home together from its overview, the result of the pre-stream check and the list of
 * unfinished integrations. The parts are placed in one panel under one route, and numbers set
 * their order. The cards follow the shell's status by themselves, so mounting happens once and
 * returns nothing to keep.
 */
import './home.css'
import type { WindowAccount } from '../../../base/account/window/index.ts'
import { createCard, element, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { SetupRecord } from '../../first-setup/setup-record.ts'
import { roadmap } from '../roadmap.ts'
import { createOverview } from './overview.ts'
import { createPreflight } from './preflight-card.ts'

export { mountUnseenAlerts } from './unseen-alerts.ts'

/**
 * The rows come from a fixed list and are built once; later snapshots change only whether the card
 * is shown.
 */
function createRoadmap({ status }: Shell): HTMLElement {
  const card = createCard(
    {
      id: 'roadmap',
      title: 'Not here yet',
      aside: element('span', { class: 'badge', text: 'FUTURE ROADMAP' }),
    },
    element(
      'ul',
      { class: 'rows' },
      ...roadmap.map(({ title, text }) =>
        element(
          'li',
          { class: 'row', 'data-readiness': 'future' },
          element('div', {}, element('b', { text: title }), element('p', { class: 'help', text })),
        ),
      ),
    ),
  )
  // Before the computer is connected, Home shows only how to connect it.
  status.draw(({ paired }) => show(card, paired))
  return card
}

/** The page on which the window opens. */
export function mountHome(
  shell: Shell,
  account: Pick<WindowAccount, 'enterCode' | 'connectAccount'>,
  setup: SetupRecord,
): void {
  // Shared by all three placements, so that the cards appear on the same route. The const
  // assertion keeps the literal values, which plain strings would lose.
  const onHome = { panel: 'localPanel', routes: ['command'] } as const
  // Has to be made before the overview, because its two halves part here: the button goes among
  // the overview's actions, while the result is a card of its own right below.
  const preflight = createPreflight(shell, setup)
  shell.frame.place(createOverview(shell, account, setup, preflight.button), { ...onHome, order: 0 })
  shell.frame.place(preflight.result, { ...onHome, order: 1 })
  // The wide gap in the order leaves room for cards between the check and this one, which is meant
  // to stay near the end.
  shell.frame.place(() => createRoadmap(shell), { ...onHome, order: 900 })
  shell.navigation.provide('command', { panel: 'localPanel', ownHeading: true })
}
