import { selectOverlayFormat } from './overlay-formats.ts'
import type { OverlayStudioScene } from './overlay-project.ts'
import type { OverlayStudioConfig } from './overlay-studio-config.ts'
import { readProjects } from './placed-projects.ts'
import { canvasFormats, type OverlayStudioCanvasFormat } from './widget-placement.ts'
import { isSame } from './with-edit.ts'

/** What a new creator finds. Working it out takes a moment, and only the setup asks. */
let firstProjects: readonly OverlayStudioScene[] | undefined

/** What its creator sees of a project. It gets its addresses by itself. */
function designOf({ formatLayouts }: OverlayStudioScene) {
  return canvasFormats.map((format) => ({ ...formatLayouts[format], browserSlug: undefined }))
}

/** Whether a project still is as every creator finds it. */
function isUnedited(project: OverlayStudioScene): boolean {
  firstProjects ??= readProjects(undefined).scenes
  const first = firstProjects.find(({ id }) => id === project.id)
  return first !== undefined && isSame(designOf(first), designOf(project))
}

/**
 * What to save for a creator who streams in this format: it opens the project that is open in it, and each that nobody has
 * edited yet. The scenes between games belong to the same stream.
 */
export function withStreamFormat(
  { scenes, activeScene }: OverlayStudioConfig,
  format: OverlayStudioCanvasFormat,
): Partial<OverlayStudioConfig> {
  const turns = (scene: OverlayStudioScene) => scene.id === activeScene || isUnedited(scene)
  return { scenes: scenes.map((scene) => (turns(scene) ? selectOverlayFormat(scene, format) : scene)) }
}
