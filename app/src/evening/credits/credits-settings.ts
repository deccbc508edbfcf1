import { boundedNumber, record } from '../../base/core/normalize.ts'
import { type PlatformId, platformNames } from '../../base/core/platforms.ts'
import type { WidgetModulePreference } from '../../base/core/service-contract.ts'
import { type CreditCategory, type CreditEntry, creditCategories } from '../stream-reports/stream-recap.ts'

export interface CreditsSettings {
  enabled: boolean
  /** How long the roll takes. */
  seconds: number
  closing: string
  categories: CreditCategory[]
  /** Play has put them on a project that shows something else all evening. */
  onlyByPlay?: true
}

export const SHORTEST_ROLL = 15
export const LONGEST_ROLL = 300
export const LONGEST_CLOSING = 160

/** A layout's credits, whatever it holds. */
export function normalizeCredits(value: unknown): CreditsSettings {
  const { enabled, seconds, closing, categories, onlyByPlay } = record(value)
  return {
    enabled: enabled === true,
    seconds: boundedNumber(seconds || undefined, SHORTEST_ROLL, LONGEST_ROLL, 60),
    closing: String(closing ?? 'Thank you for supporting Orvale!').slice(0, LONGEST_CLOSING),
    categories: creditCategories.filter((category) => !Array.isArray(categories) || categories.includes(category)),
    ...(onlyByPlay === true && { onlyByPlay }),
  }
}

/** The last press of Play or Stop for a project in one format. */
export interface CreditPlayback {
  creatorId: string
  /** The switch of the feature under which Play was pressed. */
  moduleRevision?: string
  /** Counts the presses. */
  revision: number
  stopped: boolean
}

export interface CreditsPresentation {
  enabled: boolean
  stopped: boolean
  /** Another one is another roll. */
  revision: string
}

/**
 * Whether credits roll. Once the creator has switched the feature, only a Play pressed since then lets them: nobody wants
 * names on stream because something was switched on again.
 */
export function creditsPresentation(
  { enabled }: Pick<CreditsSettings, 'enabled'>,
  module: WidgetModulePreference | undefined,
  playback: CreditPlayback | undefined,
  preview = false,
): CreditsPresentation {
  const fresh = !module?.changedAt || playback?.moduleRevision === module.revision
  const under = preview ? 'sample' : (module?.revision ?? 'unavailable')
  return {
    enabled: preview || (enabled && module?.enabled === true),
    stopped: !preview && (!fresh || playback?.stopped === true),
    revision: `${under}:${playback?.revision ?? 0}`,
  }
}

const sample = (category: CreditCategory, title: string, platform: string, reference: string): CreditEntry => {
  return { category, title, platform, reference }
}

/** What a preview rolls. */
export const sampleCredits: readonly CreditEntry[] = [
  sample('donations', 'Sample viewer sent a paid Rant', 'Rumble', 'sample-rumble'),
  sample('followers', 'Skyler followed', 'Twitch', 'sample-1'),
  sample('subscriptions', 'River subscribed', 'Kick', 'sample-2'),
  sample('gifts', 'Avery sent Roses', 'TikTok', 'sample-3'),
  sample('donations', 'Jordan cheered', 'Twitch', 'sample-4'),
  sample('subscriptions', 'Sample member joined', 'YouTube', 'sample-youtube'),
  sample('raids', 'Nova raided with their community', 'Twitch', 'sample-5'),
]

/** The same as if everybody came from one platform. */
export function sampleCreditsFrom(platform: PlatformId): readonly CreditEntry[] {
  const name = platformNames[platform]
  return [
    sample('followers', `Skyler followed on ${name}`, name, 'sample-1'),
    sample('subscriptions', `River subscribed on ${name}`, name, 'sample-2'),
    sample('gifts', `Avery sent a gift on ${name}`, name, 'sample-3'),
    sample('donations', `Jordan gave support on ${name}`, name, 'sample-4'),
    sample('raids', `Nova raided on ${name}`, name, 'sample-5'),
  ]
}
