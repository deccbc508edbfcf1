export { featureScope } from './feature-scope.ts'
export { type ModulesChange, startWidgetModules, type WidgetModules } from './widget-modules.ts'
