import { withWidgetShown } from '../overlay-projects/layout-items.ts'
import type { OverlayStudioConfig, OverlayStudioScene } from '../overlay-projects/overlay-studio-config.ts'
import { projectOf, withLayoutFields } from '../overlay-projects/project-layout.ts'
import type { OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'

export const USUAL_MINUTES = 5
export const LONGEST_COUNTDOWN = 240

function wholeMinutes(minutes: unknown): number {
  const wanted = Number(minutes) || USUAL_MINUTES
  return Math.min(Math.max(Math.trunc(wanted), 1), LONGEST_COUNTDOWN)
}

/** The moment in which a countdown begins, in milliseconds. */
export interface CountdownStart {
  /** By this computer's clock, as pages count down. */
  now: number
  /** By the service's, which says when the feature was switched. */
  startedAt: number
}

function runOf(minutes: number, { now, startedAt }: CountdownStart) {
  return {
    countdownStartedAt: new Date(startedAt).toISOString(),
    countdownEndsAt: new Date(now + minutes * 60_000).toISOString(),
  }
}

/**
 * What to save so that the open project counts down from now on. Both of its formats share the countdown; only the open one
 * is made to show it.
 */
export function startCountdown(
  config: OverlayStudioConfig,
  minutes: unknown,
  start: CountdownStart,
): Partial<OverlayStudioConfig> {
  const { id, canvasFormat, formatLayouts } = projectOf(config, config.activeScene)
  const countdownMinutes = wholeMinutes(minutes)
  const run = runOf(countdownMinutes, start)
  const shown = withWidgetShown(formatLayouts[canvasFormat], 'countdown', true)
  return withLayoutFields(config, id, canvasFormat, { ...shown, countdownMinutes, ...run })
}

/** A page of a project that came on air. */
export interface CountdownTarget {
  project: string
  format: OverlayStudioCanvasFormat
}

/** Whether the countdown begins by itself when the streaming software shows the project. */
function startsOnScene({ countdownStartOnScene, formatLayouts }: OverlayStudioScene): boolean {
  const { landscape, portrait } = formatLayouts
  return countdownStartOnScene === true && (landscape.countdownEnabled || portrait.countdownEnabled)
}

export function hasSceneStart({ scenes }: Pick<OverlayStudioConfig, 'scenes'>): boolean {
  return scenes.some(startsOnScene)
}

/**
 * What to save so that a project counts down anew because it came on air; nothing when it doesn't start that way. A page
 * that was only just loaded (`initial`) leaves a countdown alone that still runs.
 */
export function restartCountdown(
  config: OverlayStudioConfig,
  { project, format }: CountdownTarget,
  start: CountdownStart,
  initial = false,
): Partial<OverlayStudioConfig> | undefined {
  const scene = config.scenes.find(({ id }) => id === project)
  if (!scene || !startsOnScene(scene)) return undefined
  if (initial && Date.parse(scene.formatLayouts[format].countdownEndsAt) > start.now) return undefined
  return withLayoutFields(config, project, scene.canvasFormat, runOf(wholeMinutes(scene.countdownMinutes), start))
}
