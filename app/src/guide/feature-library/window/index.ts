import { openFeatureSwitch } from '../../../base/feature-switches/window/index.ts'
import type { StreamTools } from '../../../evening/stream-tools/window/index.ts'
import type { Studio } from '../../../stream/overlay-studio/window/index.ts'
import { featureLibrary } from '../feature-library.ts'
import { libraryParts, widgetNavigationAvailable } from '../library-cards.ts'

/** Takes the pages of features that are switched off out of sidebar, search and pins. The search leads to the switch. */
export function followFeatures({ tools: { shell, switches } }: Pick<Studio, 'tools'>, { serves }: StreamTools): void {
  const { navigation } = shell
  switches.onChange(() => navigation.offerFeatures((feature) => switches.isOff(feature)))
  navigation.provideControls(() =>
    featureLibrary.flatMap((item) => {
      const { id, name, description, route, moduleId, partOf } = item
      if (!route || !moduleId || partOf || serves(moduleId)) return []
      if (widgetNavigationAvailable(route, featureLibrary, switches.list)) return []
      return {
        id: `feature-${id}`,
        label: name,
        keywords: libraryParts(item).map((part) => part.name),
        description,
        route: 'feature-library',
        state: 'disabled',
        open: () => openFeatureSwitch(shell, moduleId),
      }
    }),
  )
}
