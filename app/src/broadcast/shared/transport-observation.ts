import { type BroadcastConnectionCause, broadcastConnectionCauses, broadcastTransportStages } from './live-words.ts'
import { plainRecord } from './plain-record.ts'

export const LATEST_MS = 2_147_483_647

/** One failure on the way to a platform: fixed words and a time, never an address. */
export interface BroadcastTransportObservationV1 {
  readonly stage: (typeof broadcastTransportStages)[number]
  readonly cause: BroadcastConnectionCause
  /** Since the attempt began. */
  readonly atMs: number | null
}

/** The time of an attempt as records hold it; null for anything that is none. */
export function observedMs(value: unknown): number | null {
  return Number.isSafeInteger(value) && (value as number) >= 0 && (value as number) <= LATEST_MS
    ? (value as number)
    : null
}

export function broadcastTransportObservation(value: unknown): BroadcastTransportObservationV1 | null {
  const fields = plainRecord(value, ['stage', 'cause', 'atMs'])
  const stage = broadcastTransportStages.find((known) => known === fields?.stage)
  const cause = broadcastConnectionCauses.find((known) => known === fields?.cause)
  if (!fields || !stage || !cause) return null
  const atMs = observedMs(fields.atMs)
  return atMs === null && fields.atMs !== null ? null : Object.freeze({ stage, cause, atMs })
}
