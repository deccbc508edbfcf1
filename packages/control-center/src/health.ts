/*
 * Works out, for each platform a creator has linked, what can be done there right now. readingsOf
 * gives the platform's usual states, some of which depend on whether the stream is live, and
 * healthOf lays a revoked link over them. Nothing is stored, so the result follows the links and
 * feeds at the time of the call.
 */
import type { CheckIn, Health, HealthState, Platform } from './contract.ts'
import type { Creator, Link } from './creator.ts'
import type { Feeds } from './stream/feeds.ts'

/** What each linked platform allows just now. */
export function platformHealth(creator: Creator, feeds: Feeds): CheckIn['platformHealth'] {
  const entries = Object.entries(creator.links) as [Platform, Link][]
  return Object.fromEntries(entries.map(([platform, link]) => [platform, healthOf(platform, link, feeds)]))
}

function healthOf(platform: Platform, link: Link, feeds: Feeds): Health {
  // TikTok is tested first because it has no stream to look up; it counts as not live, which its
  // readings ignore.
  const readings = readingsOf(platform, platform !== 'tiktok' && feeds.streams[platform].live)
  const revoked = { authorization: 'reconnect_needed', chat: 'reconnect_needed' } as const
  // Spread after the readings so that a revoked link overrides authorization and chat; the other
  // states stay as they were.
  return { ...readings, ...(link.revoked && revoked), authorizationExpiresAt: link.grantedUntil }
}

function readingsOf(platform: Platform, live: boolean): Health {
  const whenLive: HealthState = live ? 'ready' : 'ready_when_live'
  const all = (state: HealthState): Health => ({
    authorization: state,
    chat: state,
    replies: state,
    deleteMessages: state,
    timeoutBan: state,
    liveDetection: state,
  })
  if (platform === 'youtube') return { ...all('ready'), chat: whenLive, replies: whenLive }
  if (platform === 'tiktok') return all('requires_local_bridge')
  if (platform === 'rumble') {
    const readOnly = { replies: 'read_only', deleteMessages: 'unsupported', timeoutBan: 'unsupported' } as const
    // Later keys replace those from all('ready'), so just liveDetection keeps "ready" here.
    return { ...all('ready'), authorization: 'api_key', chat: whenLive, ...readOnly }
  }
  return all('ready')
}
