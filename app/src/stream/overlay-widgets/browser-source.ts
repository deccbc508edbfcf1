import type { OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'

/** The address of one of a project's pages is such a path, the project's id or readable name, and `?format=`. */
export const BACKGROUND_PAGE = '/browser/background/'
export const FOREGROUND_PAGE = '/browser/foreground/'
export const CREDITS_PAGE = '/browser/credits/'

export const formatNames: Readonly<Record<OverlayStudioCanvasFormat, string>> = {
  landscape: 'Landscape',
  portrait: 'Portrait',
}
