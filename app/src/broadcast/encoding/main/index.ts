export { BroadcastEncodedFanout, BroadcastEncodedFormatError, LARGEST_CHUNK } from './encoded-fanout.ts'
export { BroadcastEncoderFailure } from './encoder-failure.ts'
export { BroadcastLiveTimeline } from './live-timeline.ts'
export type {
  BroadcastLauncher,
  BroadcastLiveOutputOptions,
  EncodedOutput,
  LiveEncoder,
  VerifiedBroadcastRuntime,
} from './services.ts'
export { createTestSource, type TestSourceOptions } from './test-source.ts'
