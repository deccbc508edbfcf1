import { withCapturesMoved } from './capture-sources.ts'
import type { OverlayStudioFormatLayout, OverlayStudioScene } from './overlay-project.ts'
import type { OverlayStudioConfig } from './overlay-studio-config.ts'
import { layoutFieldsAmong, sharedFieldsOf } from './project-fields.ts'
import { canvasFormats, type OverlayStudioCanvasFormat } from './widget-placement.ts'

export type { ProjectLayout } from './layout-record.ts'

/** The project of that id, or the open one when there is none. */
export function projectOf(config: OverlayStudioConfig, project: string): OverlayStudioScene {
  const find = (id: string) => config.scenes.find((scene) => scene.id === id)
  return find(project) ?? find(config.activeScene) ?? config.scenes[0]!
}

/** What a project shows in one format; of the open project when there is none of that id. */
export function projectLayout(
  config: OverlayStudioConfig,
  project: string,
  format: OverlayStudioCanvasFormat,
): OverlayStudioFormatLayout {
  return projectOf(config, project).formatLayouts[format]
}

type LayoutFields = Partial<OverlayStudioFormatLayout>

/** The project with these fields in one of its formats. Whatever both formats share is changed in both. */
export function withFields(
  scene: OverlayStudioScene,
  format: OverlayStudioCanvasFormat,
  edit: LayoutFields,
  entered = false,
): OverlayStudioScene {
  const { landscape, portrait } = scene.formatLayouts
  const [here, there] = format === 'landscape' ? [landscape, portrait] : [portrait, landscape]
  const fields = withCapturesMoved(here, edit)
  const shared = sharedFieldsOf(fields, here, there, entered)
  return {
    ...scene,
    ...(scene.canvasFormat === format ? fields : shared),
    formatLayouts: {
      landscape: { ...landscape, ...(format === 'landscape' ? fields : shared) },
      portrait: { ...portrait, ...(format === 'portrait' ? fields : shared) },
    },
  }
}

/** The project with other fields in each of its formats. */
export function withEachLayout(
  scene: OverlayStudioScene,
  edit: (layout: OverlayStudioFormatLayout, format: OverlayStudioCanvasFormat) => LayoutFields,
): OverlayStudioScene {
  return canvasFormats.reduce(
    (changed, format) => withFields(changed, format, edit(changed.formatLayouts[format], format)),
    scene,
  )
}

/**
 * What to save so that one layout of a project has these fields, and the other one stays as it is. What the creator has
 * `entered` themselves goes to both, where both share it.
 */
export function withLayoutFields(
  config: OverlayStudioConfig,
  project: string,
  format: OverlayStudioCanvasFormat,
  fields: LayoutFields,
  entered = false,
): Partial<OverlayStudioConfig> {
  const edited = (scene: OverlayStudioScene) => withFields(scene, format, fields, entered)
  const scenes = config.scenes.map((scene) => (scene.id === project ? edited(scene) : scene))
  const open = config.activeScene === project && config.canvasFormat === format
  return { ...(open && layoutFieldsAmong(fields)), scenes }
}
