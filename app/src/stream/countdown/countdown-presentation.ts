import type { WidgetModulePreference } from '../../base/core/service-contract.ts'
import type { ProjectLayout } from '../overlay-projects/layout-record.ts'

export interface CountdownPresentation {
  visible: boolean
  /** Minutes and seconds, as in "05:00". */
  text: string
}

type Countdown = Pick<ProjectLayout, 'countdownEnabled' | 'countdownEndsAt' | 'countdownStartedAt'>

/** What a preview shows while no countdown runs. */
const SAMPLE_SECONDS = 300

/** A countdown that began before its feature was last switched isn't shown again. `now` is in milliseconds. */
export function countdownPresentation(
  { countdownEnabled, countdownEndsAt, countdownStartedAt = '' }: Countdown,
  module: Pick<WidgetModulePreference, 'enabled' | 'changedAt'> | undefined,
  preview: boolean,
  now: number,
): CountdownPresentation {
  const left = Date.parse(countdownEndsAt) - now
  const runs = left > 0
  const switched = Date.parse(module?.changedAt ?? '')
  const fresh = Number.isNaN(switched) || Date.parse(countdownStartedAt) > switched
  const seconds = runs ? Math.ceil(left / 1000) : preview ? SAMPLE_SECONDS : 0
  const digits = (value: number) => String(value).padStart(2, '0')
  return {
    visible: countdownEnabled && (preview || (module?.enabled === true && runs && fresh)),
    text: `${digits(Math.floor(seconds / 60))}:${digits(seconds % 60)}`,
  }
}
