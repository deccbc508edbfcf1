/** The platforms that an output can be meant for. "custom" is any other server. */
export const broadcastPlatformIds = ['custom', 'twitch', 'youtube', 'kick', 'rumble', 'tiktok'] as const
export type BroadcastPlatformId = (typeof broadcastPlatformIds)[number]
