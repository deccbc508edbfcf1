/*
 * Judges a finished recording from evidence gathered elsewhere: how the capture ended, what the
 * decoder said and how the packets were timed. Each fault found adds a sentence, and the recording
 * passes only when there is none. Missing evidence counts against it. A separate function asks an
 * FFmpeg program which filters and encoders it lists.
 */
import { execute } from './execute.ts'
import type { PacketTiming, RecordingValidation } from './inspect-recording.ts'

/**
 * The tail `.*` swallows the rest of the line, so a line that holds the phrase twice still counts
 * as one warning.
 */
const WARNING = /non[-\s,]+monoton.*/gi

export interface TimingEvidence {
  captureDiagnostic?: string
  /** Counted while the capture ran; more than its kept words may hold. */
  captureWarningCount?: number | null
  validation?: RecordingValidation | null
  timing?: PacketTiming | null
  canceled?: boolean
  exitCode?: number | null
}

const warningsIn = (text = '') => text.match(WARNING)?.length ?? 0

/**
 * Every packet must carry both timestamps. With 300 packets of which 299 have a DTS, the timing is
 * incomplete, though the figures it does have are still judged.
 */
function isComplete(timing: PacketTiming | null): timing is Extract<PacketTiming, { available: true }> {
  return Boolean(timing?.available && timing.ptsAvailable === timing.packets && timing.dtsAvailable === timing.packets)
}

/** Whether the picture of a recording was spaced well, and what speaks against it. */
export function assessTiming(evidence: TimingEvidence = {}) {
  const {
    captureDiagnostic,
    captureWarningCount,
    validation = null,
    timing = null,
    canceled,
    exitCode = null,
  } = evidence
  // A count of 0 is kept as a real result; only null or undefined leads to counting in the
  // diagnostic text.
  const capture = captureWarningCount ?? warningsIn(captureDiagnostic)
  const inValidation = warningsIn(validation?.diagnostic)
  const repeated = timing?.available && (timing.duplicatePts > 0 || timing.nonIncreasingDts > 0)
  // Called without evidence, this finds the first three faults: the exit code is null and not 0,
  // and validation and timing are both absent. The last two need something positive to complain
  // of, such as 2 capture warnings and 1 from validation, which make a total of 3 but a single
  // reason.
  const faults: readonly (readonly [boolean, string])[] = [
    [exitCode !== 0 || canceled === true, 'Capture failed or was canceled.'],
    [!validation?.valid, 'Decode validation failed or is unavailable.'],
    [!isComplete(timing), 'Complete packet timing is unavailable.'],
    [capture + inValidation > 0 || repeated === true, 'Repeated timestamps or timestamp warnings detected.'],
    [timing?.available === true && timing.gapsOver50ms > 0, 'Presentation gaps above 50 ms detected.'],
  ]
  const reasons = faults.filter(([found]) => found).map(([, sentence]) => sentence)
  return {
    timestampWarnings: {
      capture,
      validation: inValidation,
      countScope:
        'capture warning lines counted while streaming; validation count uses retained diagnostic text and may be truncated',
    },
    timestampWarningCount: capture + inValidation,
    timingAcceptance: {
      passed: reasons.length === 0,
      reasons,
      scope:
        'Video file timing only; does not establish visual correctness, source image uniqueness or game performance.',
    },
  }
}

/**
 * What an installed FFmpeg was built with. Nothing is opened, so whether it works here stays open.
 * Nothing in the app calls it yet.
 */
export async function modernSupport(ffmpeg = 'ffmpeg') {
  // Both lists are asked for at the same time; `Promise.all` keeps their order, so the first
  // result is that of the filters.
  const [filters, encoders] = await Promise.all(
    ['-filters', '-encoders'].map((list) => execute(ffmpeg, ['-hide_banner', list])),
  )
  // The word boundaries keep a longer name that merely contains the word from matching.
  const names = (run: typeof filters, word: string) =>
    new RegExp(`\\b${word}\\b`).test(`${run?.stdout} ${run?.diagnostic}`)
  return {
    runtimeAvailable: filters?.code === 0 && encoders?.code === 0,
    desktopDuplicationCompiled: names(filters, 'ddagrab'),
    quickSyncCompiled: names(encoders, 'h264_qsv'),
    captureInitialization: 'not-tested',
    encoderInitialization: 'not-tested',
  } as const
}
