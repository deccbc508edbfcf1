export { AttemptRecord } from './attempt-record.ts'
export { BroadcastEncodedFanout, BroadcastEncodedFormatError, LARGEST_CHUNK } from './encoded-fanout.ts'
export { quietFfmpeg, type RecordedCanvas, recordingArguments } from './encoder-arguments.ts'
export { BroadcastEncoderFailure } from './encoder-failure.ts'
export { primeBroadcastEncoder } from './encoder-preroll.ts'
export type { StageRuntime } from './encoder-setup.ts'
export { FfmpegReports } from './ffmpeg-reports.ts'
export { BroadcastLiveOutput, type SoundReference } from './live-output.ts'
export { BroadcastLiveTimeline } from './live-timeline.ts'
export { ProgressLines, progressCount } from './progress-lines.ts'
export { type RecordingPumpsOptions, runRecordingPumps } from './recording-pumps.ts'
export type { StagedRuntime } from './runtime-initialization.ts'
export type { BroadcastRuntimeManifest } from './runtime-manifest.ts'
export type {
  BroadcastLauncher,
  BroadcastLiveOutputOptions,
  DirectIngest,
  EncodedOutput,
  VerifiedBroadcastRuntime,
} from './services.ts'
export { type BroadcastEncoding, startEncoding } from './start-encoding.ts'
export { createTestSource, type TestSourceOptions } from './test-source.ts'
