/*
 * Builds a segmented control with one choice per entry of `canvasFormats`, labelled from
 * `formatNames` as the source names are, and hands the picked format to `choose`.
 */
import { createSegments, type Segments } from '../../../base/page-tools/window/index.ts'
import { canvasFormats, type OverlayStudioCanvasFormat } from '../../overlay-projects/widget-placement.ts'
import { formatNames } from '../browser-source.ts'

/** Which of a project's two pictures is meant. */
export function createFormatChoice(
  choose: (format: OverlayStudioCanvasFormat) => void,
): Segments<OverlayStudioCanvasFormat> {
  return createSegments(
    'Format',
    canvasFormats.map((value) => ({ value, label: formatNames[value] })),
    choose,
  )
}
