import { record } from '../../base/core/normalize.ts'
import { normalizeStreamDesign, type StreamDesignSettings } from './stream-design.ts'

/**
 * The design that a widget wears; goals and charity can have one of their own. Nothing where the project has one for frames
 * alone.
 */
export function widgetDesign(layout: object, widget?: string): StreamDesignSettings | undefined {
  const saved = record(layout)
  const project = normalizeStreamDesign(saved.design)
  const own = widget === 'goal' || widget === 'charity' ? normalizeStreamDesign(saved[`${widget}Design`]) : undefined
  if (!own) return project?.parts === 'frames' ? undefined : project
  // Only a project has a scene. Where none runs, the widget has the figures of its season.
  const seasonalScene = project?.collection === own.collection && project.seasonalScene === true
  return { ...own, seasonalScene, parts: 'widgets' }
}
