import { type CanvasFormat, canvasSizes } from '../overlay-projects/widget-placement.ts'

/** The address of one of a project's pages is such a path, the project's id or readable name, and `?format=`. */
export const BACKGROUND_PAGE = '/browser/background/'
export const FOREGROUND_PAGE = '/browser/foreground/'
export const CREDITS_PAGE = '/browser/credits/'

export const formatNames: Readonly<Record<CanvasFormat, string>> = { landscape: 'Landscape', portrait: 'Portrait' }

/** A page of a project, with what somebody needs to add it to their streaming software. */
export interface BrowserSource {
  format: CanvasFormat
  name: string
  width: number
  height: number
  /** To be pasted into a browser source. */
  address: string
  /** To be dragged into a scene: the streaming software reads the source's name and size from it. */
  dropAddress: string
}

/** The address with the source's name and size for streaming software. */
export function dropAddress(address: string, sourceName: string, format: CanvasFormat): string {
  const { width, height } = canvasSizes[format]
  const layer = new URLSearchParams({
    'layer-name': sourceName,
    'layer-width': String(width),
    'layer-height': String(height),
  })
  return `${address}&${layer}`
}

export function browserSource(page: string, project: string, format: CanvasFormat, layer: string): BrowserSource {
  const name = formatNames[format]
  const address = `${page}${encodeURIComponent(project)}?format=${format}`
  return {
    format,
    name,
    ...canvasSizes[format],
    address,
    dropAddress: dropAddress(address, `${layer} (${name})`, format),
  }
}
