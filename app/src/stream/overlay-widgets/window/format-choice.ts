import { createSegments, type Segments } from '../../../base/page-tools/window/index.ts'
import { type CanvasFormat, canvasFormats } from '../../overlay-projects/widget-placement.ts'
import { formatNames } from '../browser-source.ts'

/** Which of a project's two pictures is meant. */
export function createFormatChoice(choose: (format: CanvasFormat) => void): Segments<CanvasFormat> {
  return createSegments(
    'Format',
    canvasFormats.map((value) => ({ value, label: formatNames[value] })),
    choose,
  )
}
