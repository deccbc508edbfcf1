/** The platforms whose chat and events the assistant takes in, in the order in which it lists them. */
export const supportedSourcePlatforms = ['twitch', 'kick', 'youtube', 'tiktok', 'rumble'] as const

export type PlatformId = (typeof supportedSourcePlatforms)[number]

export const platformNames: Readonly<Record<PlatformId, string>> = {
  twitch: 'Twitch',
  kick: 'Kick',
  youtube: 'YouTube',
  tiktok: 'TikTok',
  rumble: 'Rumble',
}

export function isPlatform(value: unknown): value is PlatformId {
  return supportedSourcePlatforms.includes(value as PlatformId)
}
