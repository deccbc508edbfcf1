import type { PlatformId } from '../../base/core/platforms.ts'

export interface BeginnerPlatformPreset {
  platform: PlatformId
  label: string
  summary: string
  /** What comes with this platform. */
  defaults: readonly string[]
}

/** The one of them that waits until the creator has switched the microphone on. */
export const CLIP_BY_VOICE = '“Clip that” voice command'

/** The platforms that the setup offers, in the order in which they are shown and kept. */
export const beginnerPlatformPresets: readonly BeginnerPlatformPreset[] = [
  {
    platform: 'twitch',
    label: 'Twitch',
    summary: 'Chat, follows, subscriptions, Bits, raids, and clips',
    defaults: ['Chat reading', 'Raid shoutouts', CLIP_BY_VOICE],
  },
  {
    platform: 'youtube',
    label: 'YouTube',
    summary: 'Chat, subscribers, memberships, and Super Chats',
    defaults: ['Chat reading', 'Membership alerts', 'Super Chat alerts'],
  },
  {
    platform: 'kick',
    label: 'Kick',
    summary: 'Chat, follows, subscriptions, Kicks, and shoutouts',
    defaults: ['Chat reading', 'Support alerts'],
  },
  {
    platform: 'tiktok',
    label: 'TikTok',
    summary: 'Use Direct TikTok with saved browser sign-in; official TikTok LIVE API access remains separate',
    defaults: ['Gift alerts', 'Viewer welcomes', 'TikTok source'],
  },
  {
    platform: 'rumble',
    label: 'Rumble',
    summary: 'Incoming chat, follows, subscriptions and paid Rants; no sending or moderation',
    defaults: ['Chat reading', 'Support alerts'],
  },
]

/** Anything that was stored as a choice of platforms, each once and in our order. */
export function normalizeBeginnerPlatforms(value: unknown): PlatformId[] {
  const chosen: readonly unknown[] = Array.isArray(value) ? value : []
  return beginnerPlatformPresets.map(({ platform }) => platform).filter((platform) => chosen.includes(platform))
}

export interface ConnectionProgress {
  ready: PlatformId[]
  missing: PlatformId[]
  /** Something is chosen, and all of it is connected. */
  complete: boolean
}

export function beginnerConnectionProgress(
  selected: readonly PlatformId[],
  connected: readonly string[],
): ConnectionProgress {
  const ready = selected.filter((platform) => connected.includes(platform))
  const missing = selected.filter((platform) => !connected.includes(platform))
  return { ready, missing, complete: selected.length > 0 && missing.length === 0 }
}
