import type { ModuleId } from '../../core/service-contract.ts'
import type { Shell } from '../../window-shell/window/index.ts'

/** Leads to the feature's switch in the Feature Library. */
export function openFeatureSwitch({ navigation }: Pick<Shell, 'navigation'>, id: ModuleId): void {
  navigation.openSidebarRoute('feature-library')
  navigation.focusFoundControl(`[data-feature="${id}"]`)
}
