import type { OverlayStudioScene } from './overlay-project.ts'
import type { OverlayStudioConfig } from './overlay-studio-config.ts'
import { projectOf, withFields } from './project-layout.ts'

function runOf({ countdownStartedAt, countdownEndsAt }: OverlayStudioScene) {
  return { countdownStartedAt, countdownEndsAt }
}

/**
 * The edited configuration with the countdowns that run now: an edit that began before a countdown did neither ends nor
 * restarts it.
 */
export function preserveCountdownRuns(saved: OverlayStudioConfig, edited: OverlayStudioConfig): OverlayStudioConfig {
  const known = new Map(saved.scenes.map((scene) => [scene.id, scene]))
  const scenes = edited.scenes.map((scene) => {
    const before = known.get(scene.id)
    return before ? withFields(scene, scene.canvasFormat, runOf(before)) : scene
  })
  const config = { ...edited, scenes }
  return { ...config, ...runOf(projectOf(config, config.activeScene)) }
}
