import type { Area } from '../../routes.ts'
import type { Navigation } from '../shell.ts'

type Destinations = Pick<Navigation, 'openSidebarRoute' | 'showArea' | 'showStreamSection'>

/**
 * Lets any button of the page lead somewhere by saying where: `data-route`, or `data-go` with an area and, for the
 * stream area, `data-stream-section`.
 */
export function followShortcutButtons(root: HTMLElement, navigation: Destinations): void {
  root.addEventListener('click', (event) => {
    const button = (event.target as Element).closest<HTMLElement>(
      'button:is([data-route], [data-go], [data-stream-section])',
    )
    if (!button) return
    const { route, go = 'home', streamSection } = button.dataset
    if (route) navigation.openSidebarRoute(route)
    else if (go === 'stream' && streamSection) navigation.showStreamSection(streamSection)
    else navigation.showArea(go as Area)
  })
}
