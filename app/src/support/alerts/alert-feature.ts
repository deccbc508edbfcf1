import type { ModuleId } from '../../base/core/service-contract.ts'
import { type AlertEvent, CONTROL_PLATFORM } from '../stream-events/alert-event.ts'

/** The feature whose switch decides whether an event shows on stream. */
export function alertFeature({
  platform,
  charityModuleRevision,
}: Pick<AlertEvent, 'platform' | 'charityModuleRevision'>): Extract<ModuleId, 'alerts' | 'rewards' | 'charity'> {
  if (charityModuleRevision !== undefined) return 'charity'
  return platform === CONTROL_PLATFORM ? 'rewards' : 'alerts'
}

/** The control center silences the stream's alerts with rows of its own, which have no card. */
export function isMuteSwitch({ platform, eventType = '' }: Pick<AlertEvent, 'platform' | 'eventType'>): boolean {
  return platform === CONTROL_PLATFORM && ['Mute', 'Unmute'].includes(eventType)
}
