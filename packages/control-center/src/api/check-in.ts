/*
 * Answers the app's regular check-in, its question about the account and a request for
 * diagnostics. The check-in is the one that also writes: TikTok's state isn't among
 * `feeds.streams`, so the app's own confirmation keeps it live for a limited time in
 * `feeds.tiktokLiveUntil`.
 */
import type { ObservedPlatform, Platform } from '../contract.ts'
import { platformHealth } from '../health.ts'
import type { Answers, Service } from '../service.ts'
import { isOlder } from '../versions.ts'

const TIKTOK_STAYS_LIVE = 60_000

export function checkInAnswers(service: Service): Answers<'/api/bridge/heartbeat' | 'account' | 'diagnostics'> {
  return {
    '/api/bridge/heartbeat': (asked, { creator, feeds }) => {
      const confirmed = Array.isArray(asked.confirmedLive) && asked.confirmedLive.includes('tiktok')
      // Each confirmation starts a new minute, and this happens before the list is built, so the
      // same answer already shows TikTok as live. Confirmed at 12:00:00, it is still listed at
      // 12:00:59 and gone at 12:01:00 unless confirmed again.
      if (confirmed) feeds.tiktokLiveUntil = Date.now() + TIKTOK_STAYS_LIVE
      const streams = Object.entries(feeds.streams) as [ObservedPlatform, { live: boolean }][]
      // A stream counts only while its platform is linked, even if the feed says that it is live.
      const live: Platform[] = streams
        .filter(([platform, { live }]) => live && creator.links[platform])
        .map(([id]) => id)
      if (feeds.tiktokLiveUntil > Date.now()) live.push('tiktok')
      return {
        connectedPlatforms: Object.keys(creator.links) as Platform[],
        livePlatforms: live,
        platformHealth: platformHealth(creator, feeds),
        discordConfigured: creator.discordConfigured,
        overlayConfigured: creator.overlayConfigured,
        modules: creator.modules,
        teamControl: creator.teamControl,
        serviceMessages: creator.messages,
        tavrinName: creator.tavrinName,
        tavrinProfile: creator.profile,
      }
    },

    account: (asked, { creator }) => ({
      serviceAdministrator: creator.role !== '',
      serviceAdministratorRole: creator.role,
      desktop: {
        minimumSupportedVersion: service.saved.minimumVersion,
        upgradeRequired: isOlder(String(asked.desktopVersion ?? ''), service.saved.minimumVersion),
      },
    }),

    diagnostics: (_asked, { creator, feeds }) => ({
      checkedAt: new Date().toISOString(),
      service: 'The control center for this computer answers.',
      platformHealth: platformHealth(creator, feeds),
    }),
  }
}
