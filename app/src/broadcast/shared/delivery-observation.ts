import type { BroadcastDeliveryObservationV1 } from './live-state.ts'
import { plainRecord } from './plain-record.ts'
import { broadcastTransportObservation } from './transport-observation.ts'

/** What each field may say; `transport` is read by itself. */
const allowed: { readonly [Field in Exclude<keyof BroadcastDeliveryObservationV1, 'transport'>]: readonly unknown[] } =
  {
    version: [1],
    targetAgreement: ['matched', 'mismatched', 'unknown'],
    scheme: ['rtmp', 'rtmps', null],
    portClass: ['default', 'explicit', null],
    processSpawned: [true, false, null],
    muxProgress: ['observed', 'absent', 'unknown'],
    publicationEvidence: ['unknown'],
  }

const said = Object.keys(allowed) as (keyof typeof allowed)[]

/** A frozen copy of a record that says nothing but what it may; null for any other value. */
export function broadcastDeliveryObservation(value: unknown): BroadcastDeliveryObservationV1 | null {
  const fields = plainRecord(value, [...said, 'transport'])
  if (!fields || !said.every((field) => allowed[field].includes(fields[field]))) return null
  const transport = broadcastTransportObservation(fields.transport)
  if (fields.transport !== null && !transport) return null
  return Object.freeze({ ...fields, transport }) as BroadcastDeliveryObservationV1
}

/** The same for what an output's diagnostic holds of it. */
export function readBroadcastDelivery(diagnostic: unknown): BroadcastDeliveryObservationV1 | null {
  try {
    const field = Object.getOwnPropertyDescriptor(diagnostic, 'delivery')
    return field?.enumerable && 'value' in field ? broadcastDeliveryObservation(field.value) : null
  } catch {
    return null
  }
}
