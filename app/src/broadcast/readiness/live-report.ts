/*
 * Builds the text of a support report from a stream's outputs, its preparation, its start failure
 * and a wider snapshot. Fields are mostly read through tables that pair a name with a check, so a
 * value that fails its check is left out. The rows and the preparation are made first, then their
 * event lists are cut in place to one shared limit, and the report is written as text and
 * measured. Sound is added next if it still fits, and delivery observations come last.
 */
import type { UnknownRecord } from '../../base/core/normalize.ts'
import { broadcastPlatformIds } from '../destinations/platforms.ts'
import { missingBroadcastSource } from '../devices/missing-source.ts'
import {
  BROADCAST_SOFTWARE_ENCODER_LABEL,
  broadcastQualities,
  isBroadcastSoftwareEncoder,
  isBroadcastVideoEncoder,
} from '../encoding/encoders.ts'
import { localEncoderDiagnostic } from '../encoding/local-diagnostic.ts'
import { broadcastCanvases } from '../shared/canvas.ts'
import { readBroadcastDelivery } from '../shared/delivery-observation.ts'
import {
  type BroadcastDiagnosticEvent,
  MOST_EVENTS,
  safeBroadcastEvent,
  safeBroadcastEvents,
} from '../shared/diagnostic-timeline.ts'
import type { BroadcastLiveOutputState, BroadcastPreparation } from '../shared/live-state.ts'
import {
  broadcastEncoderCauses,
  broadcastEncoderErrors,
  broadcastEncoderStages,
  broadcastLiveFailures,
  broadcastLivePhases,
  broadcastLiveStages,
  broadcastOverloadStates,
} from '../shared/live-words.ts'
import { plainFields } from '../shared/plain-record.ts'
import { broadcastRecordingFailures } from '../shared/recording-failure.ts'
import { broadcastAudioFailure } from '../shared/sound.ts'
import { projectSoundObservation, soundObservation } from '../shared/sound-records.ts'
import { broadcastStopReasons } from '../shared/stop-reason.ts'
import { broadcastTransportCauses } from '../shared/transport-error.ts'
import { LARGEST_REPORT, projectBroadcastDeliveryObservations, reportBytes, reportText } from './delivery-projection.ts'
import { type BroadcastStartFailure, broadcastStartReasons, broadcastStartStages } from './start-failure.ts'

/**
 * The report that a creator copies when they ask for help, and pastes who knows where. Nothing gets into it but what is
 * named here: fixed words and bounded numbers.
 */

type Check = (value: unknown) => boolean

/**
 * Compares without converting, so the text 'true' does not pass oneOf(true, false).
 */
const oneOf =
  (...words: readonly unknown[]): Check =>
  (value) =>
    words.includes(value)
/**
 * Takes zero and fractions, but not -1, NaN, Infinity or the text '5', since Number.isFinite
 * converts nothing. MOST is declared below, which works because it is read when a check runs and
 * not here.
 */
const amount: Check = (value) => Number.isFinite(value) && (value as number) >= 0 && (value as number) <= MOST
const MOST = Number.MAX_SAFE_INTEGER
const positive: Check = (value) => Number.isSafeInteger(value) && (value as number) > 0

/** Those of the fields that pass their check. */
function checked(value: unknown, checks: Readonly<Record<string, Check>>): UnknownRecord {
  // Asks for the names in the table and no others, which is why a check can be looked up for each
  // field that comes back.
  const fields = plainFields(value, Object.keys(checks))
  return Object.fromEntries(Object.entries(fields).filter(([name, field]) => checks[name]!(field)))
}

/** All of the fields, or nothing. */
function whole(value: unknown, checks: Readonly<Record<string, Check>>): UnknownRecord | undefined {
  const fields = checked(value, checks)
  // A field that failed is already gone, so a smaller count means that something was bad or
  // absent. Of the six fields of a profile, five good ones still give undefined.
  return Object.keys(fields).length === Object.keys(checks).length ? fields : undefined
}

/**
 * These are judged one by one: a bad value costs its own field and the rest stay. A new field of
 * the diagnostic stays out of the report until it has a check here or is read in
 * reportedDiagnostic.
 */
const diagnosticChecks = {
  stage: oneOf(...broadcastLiveStages),
  failure: oneOf(null, ...broadcastLiveFailures),
  startReason: oneOf('sound-display', 'media-broken'),
  stopReason: oneOf(...broadcastStopReasons),
  bandwidthTest: oneOf(true, false),
  elapsedMs: amount,
  progressEvents: amount,
  videoFrames: amount,
  producerFrames: amount,
  repeatedFrames: amount,
  maxLatenessMs: amount,
  // Null passes here and is reported as null, while the other amounts lose their field when they
  // are null.
  muxBytes: (value) => value === null || amount(value),
  exitCode: Number.isSafeInteger,
  encoderCause: oneOf(...broadcastEncoderCauses),
  encoderStage: oneOf(...broadcastEncoderStages),
  encoderError: oneOf(...broadcastEncoderErrors),
  transportCause: oneOf(...broadcastTransportCauses),
  reconnectAttempts: amount,
  reconnects: amount,
  reconnectExhausted: oneOf(true),
} satisfies Record<string, Check>

/**
 * Used through whole, so one bad counter drops the entire overload.
 */
const overloadChecks = {
  state: oneOf(...broadcastOverloadStates),
  events: amount,
  skippedVideoFrames: amount,
  syncDroppedAudioMs: amount,
  silenceFilledAudioMs: amount,
  maxDebtMs: amount,
  longestOverloadMs: amount,
  recoveries: amount,
  halfRateMs: amount,
} satisfies Record<string, Check>

const profileChecks = {
  width: positive,
  height: positive,
  fps: oneOf(30, 60),
  videoKbps: positive,
  audioKbps: positive,
  quality: oneOf(...broadcastQualities),
} satisfies Record<string, Check>

const rowChecks = {
  platform: oneOf(...broadcastPlatformIds),
  canvas: oneOf(...broadcastCanvases),
  phase: oneOf(...broadcastLivePhases),
} satisfies Record<string, Check>

/**
 * Platform and architecture start as null in the report and are overwritten if they pass. A
 * recordingFailure that does not pass leaves no field at all.
 */
const computerChecks = {
  platform: oneOf('win32', 'darwin', 'linux'),
  architecture: oneOf('x64', 'arm64', 'ia32'),
  recordingFailure: oneOf(...broadcastRecordingFailures),
} satisfies Record<string, Check>

/**
 * The event list is named apart from the other fields because boundEvents shortens it after the
 * diagnostic is built.
 */
interface ReportedDiagnostic extends UnknownRecord {
  events: BroadcastDiagnosticEvent[] | null
}

function reportedDiagnostic(value: unknown): ReportedDiagnostic {
  const { audioFailure, overload, events, firstTerminal } = plainFields(value, [
    'audioFailure',
    'overload',
    'events',
    'firstTerminal',
  ])
  const skipped = whole(overload, overloadChecks)
  // The nested values each go through a reader of their own, since the flat table has no check for
  // them. An overload that is not whole leaves no key behind.
  return {
    ...checked(value, diagnosticChecks),
    audioFailure: broadcastAudioFailure(audioFailure),
    ...(skipped && { overload: skipped }),
    events: safeBroadcastEvents(events),
    firstTerminal: safeBroadcastEvent(firstTerminal),
  }
}

function reportedRow(row: unknown) {
  const { videoProfile, diagnostic } = plainFields(row, ['videoProfile', 'diagnostic'])
  // A width without its height or frame rate tells little, so the profile goes in complete or not
  // at all.
  const profile = whole(videoProfile, profileChecks)
  return {
    ...checked(row, rowChecks),
    ...(profile && { videoProfile: profile }),
    diagnostic: reportedDiagnostic(diagnostic),
  }
}

/** Shares the room for events: the longest list gives up its oldest until all fit. Answers how many are left. */
function boundEvents(diagnostics: readonly ReportedDiagnostic[]): number {
  // These are the very arrays that the diagnostics hold, not copies, so a shift below also
  // shortens what the report will show. A diagnostic whose events are null has no list to give.
  const lists = diagnostics.flatMap(({ events }) => (events ? [events] : []))
  let count = lists.reduce((sum, { length }) => sum + length, 0)
  // With room for 6, lists of 5 and 3 events go to 4 and 3, then to 3 and 3, and the loop ends.
  // Between equally long lists the earlier one loses its event, because the comparison is strict.
  // The reduce has no start value, but it runs only while there are events, so there is a list to
  // find.
  for (; count > MOST_EVENTS; count -= 1) {
    lists.reduce((longest, list) => (list.length > longest.length ? list : longest)).shift()
  }
  return count
}

/**
 * Stage and reason are needed together, otherwise the answer is null. The source is a bonus:
 * without a usable one the failure is still reported.
 */
function reportedStart(failure: unknown) {
  const fields = whole(failure, { stage: oneOf(...broadcastStartStages), reason: oneOf(...broadcastStartReasons) })
  if (!fields) return null
  const source = missingBroadcastSource(plainFields(failure, ['source']).source)
  return { ...fields, ...(source && { source }) }
}

function reportedEncoder(encoder: unknown) {
  const software = { encoderKind: 'software', encoderLabel: BROADCAST_SOFTWARE_ENCODER_LABEL }
  return {
    encoder: isBroadcastVideoEncoder(encoder) ? encoder : null,
    ...(isBroadcastSoftwareEncoder(encoder) && software),
  }
}

/**
 * Two to four numbers with dots between, then perhaps a lowercase tag with a number: 1.2 and
 * 1.20.3-beta.4 pass, while 1, v1.2 and 1.2.3-Beta do not. Both ends are anchored, so no other
 * text can ride along.
 */
const VERSION = /^\d{1,5}(\.\d{1,5}){1,3}(-[a-z]{1,10}(\.\d{1,5})?)?$/

/** How far the sound got, where it belongs to these outputs and there is room for it. */
function withSound(text: string, report: object, snapshot: unknown, attempts: readonly unknown[], eventCount: number) {
  const fields = plainFields(snapshot, ['soundObservation', 'soundAssociations'])
  const observation = soundObservation(fields.soundObservation)
  // The loose comparison covers a missing observation as well as a generation that is null or
  // undefined.
  if (observation?.generation == null) return text
  // Outputs are numbered from 1 in the order of the rows. The size of the text so far and the
  // count of events left go along, so the projection knows what is already used.
  const sound = projectSoundObservation(observation, fields.soundAssociations, {
    source: 1,
    generation: observation.generation,
    routes: attempts.map((attempt, place) => ({ output: place + 1, attempt: attempt as number })),
    reportBytes: reportBytes(text),
    eventCount,
  })
  const longer = sound && reportText({ ...report, ...sound })
  // Sound is optional: if it would push the report over the limit, the text without it is returned
  // and nothing is thrown.
  return longer && reportBytes(longer) <= LARGEST_REPORT ? longer : text
}

export function broadcastLiveReport(
  outputs: readonly BroadcastLiveOutputState[],
  encoder: string | null | undefined,
  startFailure?: BroadcastStartFailure | null,
  preparation?: BroadcastPreparation | null,
  appVersion?: string,
  snapshot?: unknown,
): string {
  // One error serves two cases: rows or a preparation that could not be read, and a finished text
  // that is too long.
  const tooLarge = new Error('This stream report could not be made at a safe size.')
  let rows: ReturnType<typeof reportedRow>[]
  let prepared: ReportedDiagnostic | null
  try {
    rows = outputs.map(reportedRow)
    prepared = preparation ? reportedDiagnostic(preparation) : null
  } catch {
    throw tooLarge
  }
  // Must come before reportText, since it shortens the lists inside rows and prepared. The
  // preparation shares the limit with the outputs and comes last, so on a tie an output gives way
  // first.
  const events = boundEvents([...rows.map(({ diagnostic }) => diagnostic), ...(prepared ? [prepared] : [])])
  // The order of the spreads matters: the checked computer fields must follow the nulls for
  // platform and architecture, or the nulls would replace them.
  const report = {
    schemaVersion: 5,
    ...reportedEncoder(encoder),
    appVersion: appVersion && VERSION.test(appVersion) ? appVersion : null,
    platform: null,
    architecture: null,
    ...checked(snapshot, computerChecks),
    audio: { selectedExternalInputs: null, continueWithoutInputs: null, sceneMediaPresent: null },
    startFailure: reportedStart(startFailure),
    preparation: prepared,
    outputs: rows,
    localCheck: localEncoderDiagnostic(plainFields(snapshot, ['localCheck']).localCheck),
  }
  const text = reportText(report)
  if (reportBytes(text) > LARGEST_REPORT) throw tooLarge
  // Attempts and deliveries are read from the outputs as given, because the rows do not carry
  // them. Both keep the order of the outputs, so a place in the list still points to the same
  // output.
  const attempts = outputs.map((row) => plainFields(row, ['attempt']).attempt)
  const deliveries = outputs.map((row) => readBroadcastDelivery(plainFields(row, ['diagnostic']).diagnostic))
  return projectBroadcastDeliveryObservations(withSound(text, report, snapshot, attempts, events), deliveries)
}
