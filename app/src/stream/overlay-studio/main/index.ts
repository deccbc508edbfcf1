export { outputPage } from './output-pages.ts'
export { type OverlayStudio, startOverlayStudio } from './overlay-studio.ts'
export { type ModulesChange, startWidgetModules, type WidgetModules } from './widget-modules.ts'
