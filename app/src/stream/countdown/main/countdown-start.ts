import type { Core } from '../../../base/core/main/index.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { CountdownStart } from '../start-countdown.ts'

/**
 * Now, for a countdown that begins: after the switch that allows it, though this computer's clock may be behind the one that
 * noted the switch. Pages take an older countdown for one that was switched off.
 */
export function countdownStart(
  { serviceClock }: Pick<Core, 'serviceClock'>,
  { list }: Pick<WidgetModules, 'list'>,
): CountdownStart {
  const switched = Date.parse(list.find(({ id }) => id === 'countdown')?.changedAt ?? '') || 0
  return { now: Date.now(), startedAt: Math.max(serviceClock.now(), switched + 1) }
}
