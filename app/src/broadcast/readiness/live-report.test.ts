/*
 * Checks the live report and the sentences told about a running or failed stream. The report is
 * built from rows as large as possible, then from rows spoiled with forbidden text, and is parsed
 * again to see what was kept. The sentences get small changes to a plain state, so that each case
 * shows which cause is told when several are present.
 */
import { expect, test } from 'vitest'
import type { BroadcastLiveDiagnostic, BroadcastLiveOutputState } from '../shared/live-state.ts'
import type { SoundObservationV1 } from '../shared/sound-observation.ts'
import { emptySoundMain } from '../shared/sound-records.ts'
import { broadcastLiveReport } from './live-report.ts'
import {
  broadcastLiveFailureMessage,
  broadcastOverloadLabel,
  broadcastPreparationMessage,
  broadcastReconnectLabel,
} from './live-sentences.ts'

/**
 * The largest integer that JSON carries exactly, with 16 digits, so counters take up much room in
 * the size test.
 */
const MOST = Number.MAX_SAFE_INTEGER
/**
 * As many as a whole report keeps, here given to one output.
 */
const events = Array.from({ length: 64 }, () => ({ kind: 'stage', atMs: 3_600_000, stage: 'preroll' }) as const)
const ended = { kind: 'terminal', atMs: 0, stage: 'preroll', phase: 'failed' } as const
const overload = {
  state: 'recovering',
  events: MOST,
  skippedVideoFrames: MOST,
  syncDroppedAudioMs: MOST,
  silenceFilledAudioMs: MOST,
  maxDebtMs: MOST,
  longestOverloadMs: MOST,
  recoveries: MOST,
  halfRateMs: MOST,
} as const
const delivery = {
  version: 1,
  targetAgreement: 'mismatched',
  scheme: 'rtmps',
  portClass: 'explicit',
  processSpawned: false,
  muxProgress: 'observed',
  publicationEvidence: 'unknown',
  transport: { stage: 'opening', cause: 'tls-certificate', atMs: 2_147_483_647 },
} as const
/**
 * Fills the counters with their largest values and adds many causes at once, to make a row heavy.
 * The exit code is the largest unsigned number of 32 bits.
 */
const diagnostic: BroadcastLiveDiagnostic = {
  stage: 'preroll',
  failure: 'confirmation-timeout',
  stopReason: 'access-check-failed',
  bandwidthTest: false,
  elapsedMs: MOST,
  progressEvents: MOST,
  videoFrames: MOST,
  muxBytes: MOST,
  exitCode: 4_294_967_295,
  encoderCause: 'destination-rejected',
  encoderStage: 'output-open',
  encoderError: 'permission-denied',
  transportCause: 'video-buffer-full',
  audioFailure: { version: 1, kind: 'audio-failure', cause: 'selected-track-ended' },
  producerFrames: MOST,
  repeatedFrames: MOST,
  maxLatenessMs: MOST,
  events,
  firstTerminal: ended,
}
/**
 * The name holds the word that the test on forbidden text searches for, so a report that copied it
 * would fail there.
 */
const row = (changes: Partial<BroadcastLiveDiagnostic> = {}): BroadcastLiveOutputState => ({
  id: 'one',
  name: 'My secret channel',
  platform: 'youtube',
  canvas: 'landscape',
  phase: 'unconfirmed',
  live: false,
  liveStartedAt: null,
  maximumSeconds: null,
  attempt: 3,
  videoProfile: { width: 1920, height: 1080, fps: 60, videoKbps: 50_000, audioKbps: 320, quality: 'balanced' },
  reconnect: null,
  diagnostic: { ...diagnostic, ...changes },
})
const six = (changes?: Partial<BroadcastLiveDiagnostic>) => Array.from({ length: 6 }, () => row(changes))
const preparation = { stage: 'sources', failure: 'preparation', progressEvents: 0, videoFrames: 0 } as const

const sound: SoundObservationV1 = {
  version: 1,
  source: 1,
  generation: 2,
  state: 'ended',
  audioCause: 'selected-track-ended',
  freeze: 'audio-end',
  main: emptySoundMain(),
  renderer: null,
  worklet: null,
  rendererBasis: 'none',
  workletBasis: 'none',
  clipped: false,
}
/**
 * All six outputs point to the source and generation of the sound above, and to the attempt of the
 * rows.
 */
const soundAssociations = [1, 2, 3, 4, 5, 6].map((output) => ({ output, source: 1, generation: 2, attempt: 3 }))
const snapshot = { platform: 'win32', architecture: 'x64', soundObservation: sound, soundAssociations }

/**
 * Adds up over all outputs, because the limit on events is for the report and not for each output.
 */
const eventsIn = (report: { outputs: { diagnostic: { events: unknown[] } }[] }) =>
  report.outputs.reduce((sum, { diagnostic: { events: kept } }) => sum + kept.length, 0)

test('a report of the largest outputs stays small, and keeps how each of them ended', () => {
  // Six rows with 64 events each bring 384 events in, of which 64 may stay in the whole report.
  const text = broadcastLiveReport(six(), 'h264_mf', null, { ...preparation, muxBytes: null }, '0.98.12', snapshot)
  expect(new TextEncoder().encode(text).length).toBeLessThanOrEqual(24_576)
  const report = JSON.parse(text)
  expect(eventsIn(report)).toBe(64)
  expect(report.soundAssociations).toHaveLength(6)
  expect(report).toMatchObject({ schemaVersion: 5, encoderKind: 'software', platform: 'win32', appVersion: '0.98.12' })
  // The end of an output has its own field, so it must survive even where events were dropped.
  for (const { diagnostic: told } of report.outputs) expect(told.firstTerminal).toEqual(ended)
  // A single output with 65 events is refused with an error, not shortened.
  expect(() => broadcastLiveReport([row({ events: [...events, events[0]!] })], null)).toThrow('safe size')
})

test('how far the outputs got is added to a report without changing the rest of it', () => {
  // Nine events for each of six outputs make 54, below the limit of 64, so the two reports differ
  // by the delivery alone.
  const nine = { events: events.slice(0, 9) }
  const without = broadcastLiveReport(six(nine), null)
  const added = broadcastLiveReport(six({ ...nine, delivery }), null)
  // Counts the characters that one delivery takes with its indentation, times six. Another value
  // or field in the delivery above changes the 420.
  expect(added.length - without.length).toBe(6 * 420)
  const report = JSON.parse(added)
  for (const { diagnostic: told } of report.outputs) delete told.delivery
  expect(report).toEqual(JSON.parse(without))
})

test('a report says nothing that it may not: no name, no address, no key and nobody’s own words', () => {
  const secret = 'rtmp://host/live_123'
  // The casts let wrong values past the type check, so that the report itself has to drop them.
  const spoiled = {
    ...row({ overload: { ...overload, key: secret } as never, exitCode: secret as never, delivery: secret as never }),
    platform: secret,
    server: secret,
    videoProfile: { ...row().videoProfile, key: secret },
  }
  const source = { kind: 'camera', sceneIndex: 1, canvas: 'portrait', index: 0 } as const
  const failure = { stage: 'prepare-graphics', reason: 'source-unavailable', message: secret } as const
  const text = broadcastLiveReport([spoiled], secret, { ...failure, source }, null, secret, {
    platform: secret,
    localCheck: { version: 1, stage: 'binary', reason: 'hash-mismatch', encoder: null, key: secret },
    soundObservation: { ...sound, key: secret },
  })
  expect(text).not.toMatch(/rtmp|live_123|secret/)
  const report = JSON.parse(text)
  // An overload with an extra key is kept without that key, whereas the local check becomes null
  // and the sound observation is left out altogether.
  expect(report.outputs[0].diagnostic.overload).toEqual(overload)
  expect(report).toMatchObject({ encoder: null, appVersion: null, platform: null, localCheck: null })
  expect(report.startFailure).toEqual({ stage: 'prepare-graphics', reason: 'source-unavailable', source })
  expect(report.soundObservation).toBeUndefined()
})

/**
 * 54 skipped frames at 30 a second are 1.8 s, and so are 1800 ms of dropped sound. The label tells
 * 1.8 s once; it doesn't add them up to 3.6.
 */
const skipped = { ...overload, events: 2, skippedVideoFrames: 54, syncDroppedAudioMs: 1800, silenceFilledAudioMs: 0 }

test('an overload is told in seconds that viewers missed', () => {
  expect(broadcastOverloadLabel({ ...skipped, state: 'overloaded' }, 30)).toBe(
    'Your computer is overloaded. Tavrin skipped 1.8 s to keep the stream live and in sync. Close heavy apps or lower the frame rate.',
  )
  expect(broadcastOverloadLabel(skipped, 30)).toBe(
    'Recovered. Tavrin skipped 1.8 s to keep the stream live and in sync across 2 overloads. The stream is running normally again.',
  )
  // With nothing skipped or dropped, the 900 ms of filled silence are what is left to tell.
  const silence = { ...skipped, skippedVideoFrames: 0, syncDroppedAudioMs: 0, silenceFilledAudioMs: 900 }
  expect(broadcastOverloadLabel(silence, 60)).toContain('filled 0.9 s of missing sound with silence')
  // A strained computer has an empty label, even though the counts are not zero.
  expect(broadcastOverloadLabel({ ...skipped, state: 'strained' }, 30)).toBe('')
})

test('a lost destination is named only when its name is a platform’s', () => {
  // 1800 ms are told as 2 s, in whole seconds.
  const waiting = { state: 'waiting', attempt: 1, maxAttempts: 4, retryInMs: 1800 } as const
  expect(broadcastReconnectLabel('Twitch', waiting)).toBe(
    'Connection lost. Reconnecting to Twitch in 2 s (attempt 1 of 4). Other outputs keep streaming.',
  )
  // A refusal replaces the opening sentence, and without other streams the last sentence goes.
  expect(broadcastReconnectLabel('Twitch', waiting, { othersStream: false, refused: true })).toBe(
    'The platform refused the stream. Reconnecting to Twitch in 2 s (attempt 1 of 4).',
  )
  // This name isn't a platform's and could be a key, so it is told as "this destination". Without
  // a time to wait, no seconds are named.
  expect(broadcastReconnectLabel('live-123', { ...waiting, state: 'connecting', retryInMs: null })).toBe(
    'Reconnecting to this destination… (attempt 1 of 4) Other outputs keep streaming.',
  )
})

// The failure is the same in both rows; only the stage decides which sentence is told.
test.each([
  ['readiness', 'Your encoder did not pass its check'],
  ['sources', 'Check your camera'],
] as const)('a start that fails is blamed on what failed: %s', (stage, sentence) => {
  const preparation = { stage, failure: 'preparation', progressEvents: 0, videoFrames: 0, muxBytes: null } as const
  expect(broadcastPreparationMessage(preparation)).toContain(sentence)
})

// Many rows hold two causes, and the sentence shows which one wins. A failed access check goes
// before a lost network, and the network before a write timeout. The stage of the transport
// matters as well: a certificate error while opening points to server and key, the same one while
// writing points to the internet connection. A late video clock is blamed on overload only if an
// overload was recorded.
test.each<[string, Partial<BroadcastLiveDiagnostic>]>([
  ['could no longer verify Broadcast access', { failure: 'access-check-failed', encoderCause: 'network' }],
  ['scene change could not be confirmed', { failure: 'scene-change-failed', transportCause: 'write-timeout' }],
  ['lost its connection', { encoderCause: 'network', transportCause: 'write-timeout' }],
  ['Check its server and stream key', { encoderCause: 'network', delivery }],
  [
    'Check your internet connection, then',
    { encoderCause: 'network', delivery: { ...delivery, transport: { ...delivery.transport, stage: 'writing' } } },
  ],
  ['destination rejected this stream. Check its server', { encoderCause: 'destination-rejected' }],
  ['rejected this stream when it came back', { encoderCause: 'destination-rejected', reconnectExhausted: true }],
  ['stayed overloaded for more than a minute', { transportCause: 'video-clock-late', overload }],
  ['fell behind its frame clock', { transportCause: 'video-clock-late' }],
  ['stopped accepting frames', { transportCause: 'write-timeout', exitCode: 0 }],
  ['exited before sending video', { exitCode: -5 }],
  ['lost its connection', { failure: 'encoder-exit', stage: 'live', exitCode: 1, reconnectExhausted: true }],
  ['A camera, screen or sound of this stream stopped', { failure: 'audio-delivery' }],
  [
    'Check the Audio Mixer',
    { failure: 'audio-delivery', audioFailure: { version: 1, kind: 'audio-failure', cause: 'selected-track-ended' } },
  ],
])('the first cause of a failure is told: %s', (sentence, changes) => {
  // Names no failure and no cause, so whatever is told comes from the changes of the row.
  const plain = {
    stage: 'preroll',
    failure: null,
    elapsedMs: 0,
    progressEvents: 0,
    videoFrames: 0,
    muxBytes: 0,
  } as const
  expect(broadcastLiveFailureMessage({ ...plain, ...changes })).toContain(sentence)
})
