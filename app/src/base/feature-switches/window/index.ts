export { createWidgetModuleControl, type FeatureSwitch } from './feature-switch.ts'
export { FeatureSwitches } from './feature-switches.ts'
export { openFeatureSwitch } from './open-feature-switch.ts'
export { createPageSwitch } from './page-switch.ts'
