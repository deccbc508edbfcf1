export {
  observePlatformStreams as observeRecapPlatforms,
  parsePlatformStreams as parseRecapPlatformStates,
} from '../stream-session/platform-streams.ts'
