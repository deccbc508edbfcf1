import { type CanvasFormat, canvasSizes } from './widget-placement.ts'

/** The address of a project's "Foreground & Sponsors" page is this path, the project's id and `?format=`. */
export const FOREGROUND_PAGE = '/browser/foreground/'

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

export function browserSource(page: string, project: string, format: CanvasFormat, layer: string): BrowserSource {
  const name = formatNames[format]
  const { width, height } = canvasSizes[format]
  const address = `${page}${encodeURIComponent(project)}?format=${format}`
  const drop = new URLSearchParams({
    'layer-name': `${layer} (${name})`,
    'layer-width': String(width),
    'layer-height': String(height),
  })
  return { format, name, width, height, address, dropAddress: `${address}&${drop}` }
}
