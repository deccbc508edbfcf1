import type { Navigation } from '../shell.ts'
import type { NavigationControlEntry } from './navigation-search.ts'

type Opening = Pick<Navigation, 'openSidebarRoute' | 'focusFoundControl'>

const words = (element: Element | null) => element?.textContent.trim() ?? ''

/** What stands on the page for the stream itself counts as a stream control. */
const LIVE = 'live'

/**
 * Every card of every page, read when somebody searches: creators look for what a card does ("mute", "OBS"), not for
 * the page that holds it.
 */
export function findableCards(navigation: Opening, { makeCards }: { makeCards(): void }): NavigationControlEntry[] {
  makeCards()
  return [...document.querySelectorAll<HTMLElement>('[data-local-sections] .card, .card[data-local-sections]')].flatMap(
    (card) => {
      const heading = card.querySelector<HTMLElement>(':scope > .cardHead > :is(h2, h3)')
      const routes = card.closest<HTMLElement>('[data-local-sections]')!.dataset.localSections!.split(' ')
      const live = routes.includes(LIVE)
      const route = live ? LIVE : routes[0]
      if (!heading?.id || !route || card.closest('[hidden]:not(.panel)')) return []
      return {
        id: heading.id,
        label: words(heading),
        keywords: card.dataset.findBy?.split(', ') ?? [],
        // What has a name of its own changes with the state of things.
        description: words(card.querySelector(':scope > .cardHead + .help:not([id], [hidden])')),
        route,
        state: 'ready',
        card: !live,
        open() {
          navigation.openSidebarRoute(route)
          heading.tabIndex = -1
          navigation.focusFoundControl(`#${heading.id}`)
        },
      }
    },
  )
}
