import type { PlatformId } from '../../base/core/platforms.ts'

/** TikTok tells of gifts alone. */
export const NO_TIKTOK_SUBS = 'TikTok tells of gifts alone, so its subscriptions don’t count by themselves.'

interface Counted {
  metric: string
  platforms: readonly string[]
}

/** Where the subscriptions come from that a goal is for: by itself from every platform that the creator uses. */
function subscribedOn({ metric, platforms }: Counted, used: readonly PlatformId[]): readonly string[] {
  if (metric !== 'subs') return []
  return platforms.length > 0 ? platforms : used
}

export const missesTikTokSubs = (goal: Counted, used: readonly PlatformId[]) =>
  subscribedOn(goal, used).includes('tiktok')

/** Nothing moves it but its creator. */
export const countsOnlyByHand = (goal: Counted, used: readonly PlatformId[]) =>
  subscribedOn(goal, used).join() === 'tiktok'
