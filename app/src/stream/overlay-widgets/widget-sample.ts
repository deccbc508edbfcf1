import type { OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'

/** The page that shows one widget alone, to the window around it. */
export const WIDGET_SAMPLE_PAGE = '/browser/widget-sample'

export type SampledWidget = 'charity' | 'chat' | 'sponsor'

export function widgetSampleAddress(
  overlayOrigin: string,
  widget: SampledWidget,
  format: OverlayStudioCanvasFormat,
): string {
  return `${overlayOrigin}${WIDGET_SAMPLE_PAGE}?widget=${widget}&format=${format}`
}

/** What the window tells it: a `config` as `STUDIO_STATE` has it, and the widget's `live` parts. */
export const WIDGET_SAMPLE_MESSAGE = 'qiv-widget-sample'
