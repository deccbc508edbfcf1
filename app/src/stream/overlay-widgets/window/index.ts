export { allowStart, type FeatureOff } from './allow-start.ts'
export { createFormatChoice } from './format-choice.ts'
export { createInspectorPanel, type InspectorPanel } from './inspector-panel.ts'
export { linkInspector } from './link-inspector.ts'
export { type OnAir, OnStream, type SeenLayout, type Sight } from './on-stream.ts'
export { type Look, type LookPreview, previewOverlayTheme } from './preview/overlay-theme-preview.ts'
export { createPreviewDialog } from './preview/preview-dialog.ts'
export { createPreviewFrame, type PreviewedProject, type PreviewFrame } from './preview/preview-frame.ts'
export { createPreviewState } from './preview/preview-state.ts'
export { createPrivatePreview } from './preview/private-preview.ts'
export { createProjectPreview, type ProjectPreview, type ProjectPreviewOptions } from './preview/project-preview.ts'
export { simpleWidgets } from './simple-widgets.ts'
export { createSourceAddress } from './source-address.ts'
export {
  type StudioWidget,
  StudioWidgets,
  WIDGET_OFF,
  type WidgetInspector,
  type WidgetPage,
  type WidgetTest,
} from './studio-widgets.ts'
export { createWidgetPage } from './widget-page.ts'
export { createWidgetSample } from './widget-sample.ts'
