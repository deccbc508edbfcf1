import { type PlatformId, platformNames } from '@qiv/events/platforms'

export { isPlatform, type PlatformId, platformNames, supportedSourcePlatforms } from '@qiv/events/platforms'

/** Where a private sample can take place, in the order in which it is offered. */
export const previewPlatforms: Readonly<Record<PlatformId, string>> = {
  rumble: 'Rumble',
  twitch: 'Twitch',
  kick: 'Kick',
  youtube: 'YouTube',
  tiktok: 'TikTok · Direct TikTok',
}

export const previewPlatformChoices = Object.entries(previewPlatforms).map(([value, label]) => ({
  value: value as PlatformId,
  label,
}))

/** For a field in which the creator chooses among them. */
export function platformChoices<Platform extends PlatformId>(platforms: readonly Platform[]) {
  return platforms.map((value) => ({ value, label: platformNames[value] }))
}
