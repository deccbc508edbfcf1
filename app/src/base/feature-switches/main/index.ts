export { type ModulesChange, startWidgetModules, type WidgetModules } from './widget-modules.ts'
