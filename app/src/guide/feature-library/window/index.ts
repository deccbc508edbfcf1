import type { Studio } from '../../../stream/overlay-studio/window/index.ts'
import { featureLibrary } from '../feature-library.ts'
import { widgetNavigationAvailable } from '../library-cards.ts'

/** The sidebar's entries for what viewers see, and the widget that each is about. */
const widgetPages = { 'alert-studio': 'widget-alerts', subathon: 'subathon' } as const

/** Leaves the pages of features that are switched off to the search. The open one keeps its entry. */
export function followFeatures({ tools }: Pick<Studio, 'tools'>): void {
  const { shell, switches } = tools
  const { navigation } = shell
  function follow(): void {
    for (const [page, widget] of Object.entries(widgetPages)) {
      const offered = navigation.route === page || widgetNavigationAvailable(widget, featureLibrary, switches.list)
      navigation.offer(page, offered ? 'sidebar' : 'search')
    }
  }
  switches.onChange(follow)
  navigation.onRoute(follow)
}
