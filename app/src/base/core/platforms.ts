import { type PlatformId, platformNames } from '@qiv/events/platforms'

export { isPlatform, type PlatformId, platformNames, supportedSourcePlatforms } from '@qiv/events/platforms'

/** For a field in which the creator chooses among them. */
export function platformChoices<Platform extends PlatformId>(platforms: readonly Platform[]) {
  return platforms.map((value) => ({ value, label: platformNames[value] }))
}
