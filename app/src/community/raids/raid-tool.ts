import { isMoment, record, text, type UnknownRecord } from '../../base/core/normalize.ts'
import { platformNames } from '../../base/core/platforms.ts'
import type { RaidPlatform } from './raid-request.ts'

export interface RaidDestination {
  name: string
  login: string
}

/** What became of the creator's announcement on Discord, and when, by the service's clock. */
export interface RaidNews {
  status: string
  at: string
}

export interface RaidStatus {
  twitch: {
    connected: boolean
    account: string
    live: boolean
    needsReconnect: boolean
    destination: RaidDestination | undefined
    discord: RaidNews | undefined
  }
  kick: {
    connected: boolean
    account: string
    live: boolean
    destination: RaidDestination | undefined
    undoUntil: number | undefined
  }
}

/** Twitch counts a raid down for this long at most. */
export const twitchCountdownMs = 90_000

const LONGEST_NAME = 100
const LONGEST_LOGIN = 50

const trimmed = (value: unknown, most: number) => text(text(value, Infinity).trim(), most)

function destinationOf(value: unknown): RaidDestination | undefined {
  const { destinationName, displayName, destinationLogin, login } = record(value)
  const name = trimmed(destinationName, LONGEST_NAME) || trimmed(displayName, LONGEST_NAME)
  const own = trimmed(destinationLogin, LONGEST_LOGIN) || trimmed(login, LONGEST_LOGIN)
  return name || own ? { name: name || own, login: own || text(name, LONGEST_LOGIN) } : undefined
}

function newsOf(value: unknown): RaidNews | undefined {
  const { status, at } = record(value)
  return typeof status === 'string' && status ? { status: text(status, 40), at: text(at, 40) } : undefined
}

/** What the service says of raids. Whatever is missing reads as not connected, never as ready. */
export function readRaidStatus(body: unknown): RaidStatus {
  const [twitch, kick] = [record(record(body).twitch), record(record(body).kick)]
  const connected = twitch.connected === true
  return {
    twitch: {
      connected,
      account: text(twitch.displayName, LONGEST_NAME) || text(twitch.login, LONGEST_LOGIN),
      live: twitch.live === true,
      needsReconnect: connected && (twitch.needsReconnect === true || twitch.hasRaidScope === false),
      destination: destinationOf(twitch.destination),
      discord: newsOf(twitch.discord),
    },
    kick: {
      connected: kick.connected === true,
      account: text(kick.displayName, LONGEST_NAME),
      live: kick.live === true,
      destination: destinationOf(kick.destination),
      undoUntil: kick.undoAvailable === true ? momentOf(kick.undoUntil) : undefined,
    },
  }
}

export function momentOf(value: unknown): number | undefined {
  return isMoment(value) ? Date.parse(value) : undefined
}

/** The channel that a typed name, "@name" or link to its page means; nothing for what can't be one. */
function channelOf(typed: string, page: RegExp, name: RegExp): string | undefined {
  const value = typed.trim()
  const channel = (value.match(page)?.[1] ?? value.replace(/^@/, '')).toLowerCase()
  return name.test(channel) ? channel : undefined
}

export function cleanTwitchLogin(typed: string): string | undefined {
  return channelOf(typed, /^(?:https?:\/\/)?(?:www\.)?twitch\.tv\/([^/?#]+)/i, /^[a-z0-9_]{1,25}$/)
}

export function cleanKickSlug(typed: string): string | undefined {
  return channelOf(typed, /^(?:https?:\/\/)?(?:www\.)?kick\.com\/([^/?#]+)/i, /^[a-z0-9_-]{2,50}$/)
}

export function savedDestinationText(platform: RaidPlatform, destination: RaidDestination | undefined): string {
  if (destination) return `Saved: ${platformNames[platform]} → ${destination.name}`
  return platform === 'kick' ? 'No Kick raid saved yet.' : ''
}

export function undoRemainingMs(until: number | undefined, now: number): number {
  return until === undefined ? 0 : Math.max(0, until - now)
}

/** Whether connecting Twitch anew would help: only where the permission for raids, or the access itself, is gone. */
export function needsTwitchReconnect({ code }: UnknownRecord): boolean {
  return code === 'missing_scope' || code === 'reconnect_required'
}
