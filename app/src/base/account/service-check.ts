/*
 * Brings the result of the service's own check into a fixed shape. Both texts are limited in
 * length, and platform health goes through the same normalizer as in a check-in's answer.
 */
import { record, text } from '../core/normalize.ts'
import type { BridgeStatus } from '../core/status.ts'
import { normalizePlatformHealth } from './platform-observations.ts'

/** What the service says when it checks the creator's connections itself. */
export interface ServiceCheck {
  checkedAt: string
  service: string
  platformHealth: BridgeStatus['platformHealth']
}

export function normalizeServiceCheck(value: unknown): ServiceCheck {
  const { checkedAt, service, platformHealth } = record(value)
  return {
    checkedAt: text(checkedAt, 40),
    service: text(service, 240),
    platformHealth: normalizePlatformHealth(platformHealth),
  }
}
