/*
 * Checks, for goals with and without a platform filter, whether TikTok is among the sources of a
 * goal's subscriptions and whether it is the sole one.
 */
import { expect, test } from 'vitest'
import type { PlatformId } from '../../base/core/platforms.ts'
import { countsOnlyByHand, missesTikTokSubs } from './tiktok-subs.ts'

const subs = (...platforms: PlatformId[]) => ({ metric: 'subs', platforms })

// The expected pair is `[missesTikTokSubs, countsOnlyByHand]`; `subs()` has an empty platform
// list, which stands for the platforms in use.
test.each<[string, { metric: string; platforms: PlatformId[] }, PlatformId[], [boolean, boolean]]>([
  ['of whoever is on TikTok alone', subs(), ['tiktok'], [true, true]],
  ['of whoever is also on Twitch', subs(), ['twitch', 'tiktok'], [true, false]],
  ['that is kept to Twitch', subs('twitch'), ['twitch', 'tiktok'], [false, false]],
  ['that is kept to TikTok', subs('tiktok'), ['twitch', 'tiktok'], [true, true]],
  ['for coins', { metric: 'coins', platforms: [] }, ['tiktok'], [false, false]],
])('a goal %s', (_, goal, used, expected) => {
  expect([missesTikTokSubs(goal, used), countsOnlyByHand(goal, used)]).toEqual(expected)
})
