import type { OverlayStudioScene } from '../overlay-projects/overlay-project.ts'
import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { projectBrowserSlugs } from '../overlay-projects/project-links.ts'
import { canvasSizes, type OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'
import { formatNames } from './browser-source.ts'

/** The pages of a project that are added to streaming software, from the one behind everything to the topmost. */
export const outputLabels = {
  background: 'Background',
  foreground: 'Foreground & Sponsors',
  'alerts-giveaways': 'Alerts & Giveaways',
} as const

export type OverlayOutputKind = keyof typeof outputLabels

export interface OverlayBrowserOutput {
  kind: OverlayOutputKind
  label: string
  /** To be pasted into a browser source. */
  url: string
  /** To be dragged into a scene: the streaming software reads the source's name and size from it. */
  dropAddress: string
  /** What to call the source in the streaming software. */
  sourceName: string
}

/** The address with the source's name and size for streaming software. */
function dropAddress(address: string, sourceName: string, format: OverlayStudioCanvasFormat): string {
  const { width, height } = canvasSizes[format]
  const layer = new URLSearchParams({
    'layer-name': sourceName,
    'layer-width': String(width),
    'layer-height': String(height),
  })
  return `${address}&${layer}`
}

/** `project` is its readable name, or its id as long as it has none. Of `origin`, any path is dropped. */
export function overlayProjectOutputs(
  origin: string,
  project: string,
  name: string,
  format: OverlayStudioCanvasFormat,
): OverlayBrowserOutput[] {
  return Object.entries(outputLabels).map(([kind, label]) => {
    const url = new URL(`/browser/${kind}/${encodeURIComponent(project)}?format=${format}`, origin).href
    const sourceName = [name, formatNames[format], label].join(' · ')
    return {
      kind: kind as OverlayOutputKind,
      label,
      url,
      dropAddress: dropAddress(url, sourceName, format),
      sourceName,
    }
  })
}

/** A project among all of them, as `Editing` has the one that is open. */
export interface ProjectAmongAll {
  project: OverlayStudioScene
  config: Pick<OverlayStudioConfig, 'scenes'>
}

/** Those of a project, usually in the format in which it is open. */
export function projectOutputs(
  origin: string,
  { project, config }: ProjectAmongAll,
  format = project.canvasFormat,
): OverlayBrowserOutput[] {
  const slug = projectBrowserSlugs(config.scenes).get(project.id) ?? project.id
  return overlayProjectOutputs(origin, slug, projectTitle(project), format)
}

/** One of them. */
export function projectOutput(
  kind: OverlayOutputKind,
  ...where: Parameters<typeof projectOutputs>
): OverlayBrowserOutput {
  return projectOutputs(...where).find((output) => output.kind === kind)!
}

export const projectTitle = ({ name }: Pick<OverlayStudioScene, 'name'>) => name.trim() || 'Untitled project'
