import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { projectOf, withLayoutFields } from '../overlay-projects/project-layout.ts'

export const USUAL_MINUTES = 5
export const LONGEST_COUNTDOWN = 240

function wholeMinutes(minutes: unknown): number {
  const wanted = Number(minutes) || USUAL_MINUTES
  return Math.min(Math.max(Math.trunc(wanted), 1), LONGEST_COUNTDOWN)
}

/**
 * What to save so that the open project counts down from `now`, in milliseconds. Both of its formats share the countdown;
 * only the open one is made to show it.
 */
export function startCountdown(
  config: OverlayStudioConfig,
  minutes: unknown,
  now: number,
): Partial<OverlayStudioConfig> {
  const { id, canvasFormat } = projectOf(config, config.activeScene)
  const countdownMinutes = wholeMinutes(minutes)
  return withLayoutFields(config, id, canvasFormat, {
    countdownEnabled: true,
    countdownMinutes,
    countdownStartedAt: new Date(now).toISOString(),
    countdownEndsAt: new Date(now + countdownMinutes * 60_000).toISOString(),
  })
}
