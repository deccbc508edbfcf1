/*
 * Fills the `command` route with an overview card at the top and a fixed roadmap card far below
 * it, then registers the route itself.
 */
import './home.css'
import { createCard, element } from '../../page-tools/window/index.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import { roadmap } from '../roadmap.ts'
import { createOverview } from './overview.ts'

function createRoadmap(): HTMLElement {
  return createCard(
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
}

/** The page on which the window opens. */
export function mountHome(shell: Shell): void {
  // `as const` keeps the panel name a literal type instead of widening it to any string.
  const onHome = { panel: 'localPanel', routes: ['command'] } as const
  shell.frame.place(createOverview(shell), { ...onHome, order: 0 })
  // The wide gap after 0 leaves room for cards that other features place on this route, such as
  // the alert notice with order 1.
  shell.frame.place(createRoadmap(), { ...onHome, order: 900 })
  shell.navigation.provide('command', { panel: 'localPanel', ownHeading: true })
}
