import { colour, listed, record } from '../core/normalize.ts'
import type { OverlayStudioConfig } from './overlay-studio-config.ts'
import { normalizeProjectLayout, type ProjectLayout, projectLayout } from './project-layout.ts'
import { defaultAccent } from './suggested-accent.ts'
import { type CanvasFormat, canvasFormats } from './widget-placement.ts'

/** Where an output page reads how its project looks, in the format that it draws. */
export const STUDIO_STATE = '/studio-state'

/** One project in one format. */
export interface StudioState extends ProjectLayout {
  activeScene: string
  canvasFormat: CanvasFormat
  accentColor: string
}

export function studioState(config: OverlayStudioConfig, project: string, format: CanvasFormat): StudioState {
  const known = config.scenes.some(({ id }) => id === project)
  return {
    activeScene: known ? project : config.activeScene,
    canvasFormat: format,
    accentColor: config.accentColor,
    ...projectLayout(config, project, format),
  }
}

/** The state in an answer of `STUDIO_STATE`. */
export function normalizeStudioState(answer: unknown): StudioState {
  const config = record(record(answer).config)
  return {
    activeScene: String(config.activeScene ?? ''),
    canvasFormat: listed(config.canvasFormat, canvasFormats, 'landscape'),
    accentColor: colour(config.accentColor, defaultAccent),
    ...normalizeProjectLayout(config),
  }
}
