export { isPlatform, type PlatformId, platformNames, supportedSourcePlatforms } from '@qiv/events/platforms'
