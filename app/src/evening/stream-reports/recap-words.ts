import { counted } from '../../base/core/counted.ts'
import { isPlatform, type PlatformId, platformNames } from '../../base/core/platforms.ts'
import { whenNeeded } from '../../base/core/when-needed.ts'
import { recapDurationSeconds } from './recap-session.ts'
import { durationLabel } from './stream-analytics.ts'
import type { StreamRecap } from './stream-recap.ts'
import { recordedSupporters } from './stream-thanks.ts'

/** In English also on a French computer: they stand in the middle of sentences. */
const day = whenNeeded(() => new Intl.DateTimeFormat('en-US', { weekday: 'long', day: 'numeric', month: 'long' }))
const shortDay = whenNeeded(
  () => new Intl.DateTimeFormat('en-US', { weekday: 'short', day: 'numeric', month: 'short' }),
)

export function dayOf(moment: string, short = false): string {
  const date = new Date(moment)
  return Number.isNaN(date.getTime()) ? '' : (short ? shortDay : day)().format(date)
}

export function readableDuration(recap: StreamRecap): string {
  return durationLabel(recapDurationSeconds(recap))
}

/** Where the stream was. A platform that was only connected, and neither live nor heard of, is no part of it. */
export function streamedOn(recap: StreamRecap): PlatformId[] {
  const { platforms, platformStates, chatByPlatform, eventsByPlatform, analytics } = recap
  const known = platforms.filter(isPlatform)
  const used = known.filter((platform) => {
    if (platformStates?.[platform]?.wasLive || chatByPlatform[platform]) return true
    if (platform === 'tiktok' && analytics?.directTikTok) return true
    // A hiccup of the service is told of every reader.
    const { connection: _, ...happened } = eventsByPlatform?.[platform] ?? {}
    return Object.values(happened).some((count) => count > 0)
  })
  return used.length > 0 ? used : known
}

/** How often somebody followed or gave. TikTok's gifts are known by their receipts alone, which are no events. */
export function supportOf({ totals, analytics }: Pick<StreamRecap, 'totals' | 'analytics'>): number {
  return totals.supporter + giftsOnTikTok(analytics)
}

export function giftsOnTikTok(analytics: StreamRecap['analytics']): number {
  return analytics?.directTikTok?.nativeGifts?.receipts ?? 0
}

export function platformsOf(recap: StreamRecap): string[] {
  return streamedOn(recap).map((platform) => platformNames[platform])
}

/** The whole evening in one line. */
export function recapHeadline(recap: StreamRecap, running = false): string {
  const { chat, raid } = recap.totals
  const thanks = recordedSupporters(recap).length
  if (chat + thanks + raid === 0) return running ? 'Your stream has just begun' : 'A quiet stream'
  const parts = [
    chat > 0 && counted(chat, 'message'),
    thanks > 0 ? `${counted(thanks, 'thank-you')} to say` : raid > 0 && counted(raid, 'raid'),
  ].filter((part) => part !== false)
  return parts.join(' and ')
}
