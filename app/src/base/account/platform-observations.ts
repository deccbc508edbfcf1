/*
 * Turns loosely typed answers into typed observations. `noObservations` gives an empty start, and
 * `normalizeObservations` makes the next state from an answer and the state before it. A platform
 * list or health record of the right shape replaces the earlier one whole, without merging; one of
 * the wrong shape leaves the earlier one in force.
 */
import { flag, isMoment, isRecord, record } from '../core/normalize.ts'
import { isPlatform, type PlatformId, supportedSourcePlatforms } from '../core/platforms.ts'
import { type CheckIn, HEALTH_STATES } from '../core/service-contract.ts'
import type { BridgeStatus, PlatformReadings } from '../core/status.ts'

/** What the service sees of the creator's platforms and setup. */
export type PlatformObservations = Pick<
  BridgeStatus,
  'connectedPlatforms' | 'livePlatforms' | 'platformHealth' | 'discordConfigured' | 'overlayConfigured'
>

export function noObservations(): PlatformObservations {
  return {
    connectedPlatforms: [],
    livePlatforms: [],
    platformHealth: {},
    discordConfigured: false,
    overlayConfigured: false,
  }
}

const readings = ['authorization', 'chat', 'replies', 'deleteMessages', 'timeoutBan', 'liveDetection'] as const

/**
 * An empty array is an answer too and clears the list; only something that isn't an array keeps
 * `before`. Unknown names and repeats are dropped, so ['tiktok', 'nowhere', 'tiktok'] gives
 * ['tiktok'].
 */
function platforms(value: unknown, before: PlatformId[]): PlatformId[] {
  return Array.isArray(value) ? [...new Set(value.filter(isPlatform))] : before
}

function normalizeReadings(value: unknown): PlatformReadings {
  const said = record(value)
  const known: PlatformReadings = {}
  for (const name of readings) {
    // Searching the list narrows the type without a cast, and a state that isn't listed leaves the
    // reading out.
    const state = HEALTH_STATES.find((state) => state === said[name])
    if (state) known[name] = state
  }
  const expires = said.authorizationExpiresAt
  if (isMoment(expires)) known.authorizationExpiresAt = expires
  return known
}

/**
 * A platform without a record is left out, while one whose record holds nothing readable stays,
 * with no readings.
 */
export function normalizePlatformHealth(value: unknown): BridgeStatus['platformHealth'] {
  const health = record(value)
  const linked = supportedSourcePlatforms.filter((platform) => isRecord(health[platform]))
  return Object.fromEntries(linked.map((platform) => [platform, normalizeReadings(health[platform])]))
}

/** The observations of a check-in's answer. What it doesn't say stays as it was known before. */
export function normalizeObservations(
  answer: { readonly [Field in keyof CheckIn]?: unknown },
  before: PlatformObservations,
): PlatformObservations {
  return {
    connectedPlatforms: platforms(answer.connectedPlatforms, before.connectedPlatforms),
    livePlatforms: platforms(answer.livePlatforms, before.livePlatforms),
    platformHealth: isRecord(answer.platformHealth)
      ? normalizePlatformHealth(answer.platformHealth)
      : before.platformHealth,
    discordConfigured: flag(answer.discordConfigured, before.discordConfigured),
    overlayConfigured: flag(answer.overlayConfigured, before.overlayConfigured),
  }
}
