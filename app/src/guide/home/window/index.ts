import './home.css'
import type { WindowAccount } from '../../../base/account/window/index.ts'
import { createCard, element, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { roadmap } from '../roadmap.ts'
import { createOverview } from './overview.ts'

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
export function mountHome(shell: Shell, account: Pick<WindowAccount, 'enterCode' | 'connectAccount'>): void {
  const onHome = { panel: 'localPanel', routes: ['command'] } as const
  shell.frame.place(createOverview(shell, account), { ...onHome, order: 0 })
  shell.frame.place(() => createRoadmap(shell), { ...onHome, order: 900 })
  shell.navigation.provide('command', { panel: 'localPanel', ownHeading: true })
}
