import { type CanvasFormat, canvasSizes } from './widget-placement.ts'

/** Below it lies one "Foreground & Sponsors" browser source a project; `?format=` says in which of its two formats. */
export const FOREGROUND_PAGE = '/browser/foreground/'

export const formatNames: Readonly<Record<CanvasFormat, string>> = { landscape: 'Landscape', portrait: 'Portrait' }

/** One page of a project as a person adds it to their streaming software. */
export interface BrowserSource {
  format: CanvasFormat
  name: string
  width: number
  height: number
  /** What the streaming software is given. */
  address: string
  /** The same for a source that is made by dropping a link: its name and size travel along. */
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
