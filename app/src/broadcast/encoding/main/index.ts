export type {
  BroadcastLaunch,
  BroadcastLiveOutputOptions,
  EncodedFanout,
  EncodedOutput,
  LiveEncoder,
  VerifiedBroadcastRuntime,
} from './services.ts'
export { createTestSource, type TestSourceOptions } from './test-source.ts'
