import { canvasSizes, type OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import { outputLabels } from './project-outputs.ts'

export interface StreamSource {
  key: string
  name: string
  /** What it carries, and where it lies among the others. */
  role: string
}

/** The browser sources that every project needs, from the lower one to the upper one. */
export const requiredStreamSources = [
  {
    key: 'foreground',
    name: outputLabels.foreground,
    role: 'your project graphics, above your game and camera',
  },
  {
    key: 'alerts',
    name: outputLabels['alerts-giveaways'],
    role: 'alerts and interactive widgets, above Foreground & Sponsors',
  },
] as const satisfies StreamSource[]

/** Nothing in the app shows it yet. */
export const optionalBackgroundSource: StreamSource = {
  key: 'background',
  name: outputLabels.background,
  role: 'artwork behind your game and camera',
}

export const streamSourceRequirement =
  'Add Foreground & Sponsors and Alerts & Giveaways as browser sources. Background is optional: add it only if your project uses background artwork.'

export const backgroundSourceOptionalNote = 'Optional. Add it only if your project uses background artwork.'

/** How a copied link gets into any streaming software. */
export function browserSourceHowTo(format: OverlayStudioCanvasFormat = 'landscape'): string[] {
  const { width, height } = canvasSizes[format]
  return [
    'In your broadcasting software, add a Browser source.',
    'Paste the copied link as its URL.',
    `Set its width and height to ${width} × ${height}.`,
  ]
}
