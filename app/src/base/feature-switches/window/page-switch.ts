import type { ModuleId } from '../../core/service-contract.ts'
import type { Shell } from '../../window-shell/window/index.ts'
import { createWidgetModuleControl, type FeatureSwitch } from './feature-switch.ts'
import type { FeatureSwitches } from './feature-switches.ts'

/** The switch on a feature's own page. It is made when the page is first seen, and reads at once how the feature stands. */
export function createPageSwitch(
  { frame, navigation }: Pick<Shell, 'frame' | 'navigation'>,
  switches: FeatureSwitches,
  id: ModuleId,
): FeatureSwitch {
  const made = createWidgetModuleControl(id, {
    switches,
    confirmInApp: frame.confirmInApp,
    connect: () => navigation.openSidebarRoute('connections'),
    ownPage: true,
  })
  made.refresh()
  return made
}
