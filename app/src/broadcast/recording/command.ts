/*
 * Defines the commands for recording and scene changes and checks an unknown value before it may
 * pass as one. validateBroadcastCommand tests the identity, the revision and the action first,
 * because checkPayload needs a known action to look up the allowed fields. The first broken rule
 * throws.
 */
import { isRecord, type UnknownRecord } from '../../base/core/normalize.ts'

export const recordingLengths = [30, 60, 300] as const
export type RecordingLength = (typeof recordingLengths)[number]

interface Payloads {
  'record.start': { planId: string; consent: true; seconds: RecordingLength }
  'record.stop': Record<string, never>
  'scene.take': { sceneId: string }
}
export type BroadcastAction = keyof Payloads

interface Command<Action extends BroadcastAction> {
  /** Another one for each wish, and the same when it is sent again. */
  requestId: string
  sessionId: string
  creatorId: string
  expectedRevision: number
  action: Action
  payload: Payloads[Action]
}
/**
 * A union with one member for each action, so that testing the action also narrows the payload.
 */
export type BroadcastCommand = { [Action in BroadcastAction]: Command<Action> }[BroadcastAction]

export interface BroadcastCommandResult {
  requestId: string
  revision: number
  ok: boolean
  /** "rejected": nothing was done. "unconfirmed": nobody knows. */
  code: 'completed' | 'rejected' | 'unconfirmed'
  message: string
}

/**
 * Both the list of known actions and the payload fields each may carry. "record.stop" takes none,
 * so its payload must be an empty object.
 */
const fields: Readonly<Record<BroadcastAction, readonly string[]>> = {
  'record.start': ['planId', 'consent', 'seconds'],
  'record.stop': [],
  'scene.take': ['sceneId'],
}

const LONGEST_ID = 100
const LONGEST_PAYLOAD = 4096

const isId = (value: unknown): value is string =>
  typeof value === 'string' && value !== '' && value.length <= LONGEST_ID && !/[\r\n\0]/.test(value)

/**
 * Object.hasOwn keeps inherited names such as "toString" from counting as actions.
 */
const isAction = (value: unknown): value is BroadcastAction => typeof value === 'string' && Object.hasOwn(fields, value)

function checkPayload(action: BroadcastAction, payload: unknown): asserts payload is UnknownRecord {
  if (!isRecord(payload) || JSON.stringify(payload).length > LONGEST_PAYLOAD)
    throw new Error('Invalid Broadcast payload.')
  if (!Object.keys(payload).every((field) => fields[action].includes(field)))
    throw new Error('Unexpected Broadcast command field.')
  const { planId, consent, seconds, sceneId } = payload
  // Consent must be exactly true, and 45 seconds is refused because only 30, 60 and 300 are
  // listed.
  const startable = isId(planId) && consent === true && recordingLengths.some((length) => length === seconds)
  if (action === 'record.start' && !startable)
    throw new Error('Choose a prepared plan, duration and explicit recording consent.')
  if (action === 'scene.take' && !isId(sceneId)) throw new Error('Choose a prepared scene.')
}

/** A copy of the command with nothing in it but what it may hold, or the sentence that refuses it. */
export function validateBroadcastCommand(value: unknown): BroadcastCommand {
  if (!isRecord(value)) throw new Error('Invalid Broadcast command.')
  const { requestId, sessionId, creatorId, expectedRevision, action, payload } = value
  if (![requestId, sessionId, creatorId].every(isId)) throw new Error('Invalid command identity.')
  if (!Number.isSafeInteger(expectedRevision) || (expectedRevision as number) < 0 || !isAction(action))
    throw new Error('Unsupported Broadcast action.')
  checkPayload(action, payload)
  // Unknown fields beside the payload are dropped silently, while those inside it have already
  // thrown. The clone keeps later changes to the caller's payload out of the command.
  const command = { requestId, sessionId, creatorId, expectedRevision, action, payload: structuredClone(payload) }
  return command as BroadcastCommand
}
