import type { BridgeStatus } from '../core/status.ts'

/** What the decision reads of a status snapshot. */
export type YouTubeSnapshot = Pick<
  BridgeStatus,
  'creatorId' | 'paired' | 'activePlatforms' | 'readerHealth' | 'platformHealth'
>

function blockedByAuthorization({ readerHealth, platformHealth }: YouTubeSnapshot): boolean {
  const reader = readerHealth.youtube
  if (!reader) return false
  return platformHealth.youtube?.authorization === 'reconnect_needed' || /\breconnect youtube\b/i.test(reader.detail)
}

function reads(snapshot: YouTubeSnapshot): boolean {
  return snapshot.activePlatforms.includes('youtube')
}

function stopped(snapshot: YouTubeSnapshot): boolean {
  return snapshot.readerHealth.youtube?.state === 'off'
}

/** Every new grant expires at another time, which is how a renewed one is told from the one that was revoked. */
function grantRenewed(before: YouTubeSnapshot, after: YouTubeSnapshot, now: number): boolean {
  const old = before.platformHealth.youtube?.authorizationExpiresAt
  const grant = after.platformHealth.youtube
  if (!old || grant?.authorization !== 'ready' || !grant.authorizationExpiresAt) return false
  return grant.authorizationExpiresAt !== old && Date.parse(grant.authorizationExpiresAt) > now
}

/** Whether the YouTube reader, blocked in `before`, may start again by itself because the creator renewed its grant. */
export function resumeYouTubeAfterAuthorization(
  before: YouTubeSnapshot | undefined,
  after: YouTubeSnapshot,
  requested: boolean,
  now = Date.now(),
): boolean {
  if (!requested || !before?.paired || !after.paired) return false
  if (!before.creatorId || before.creatorId !== after.creatorId) return false
  if (reads(before) || reads(after) || stopped(before)) return false
  return blockedByAuthorization(before) && grantRenewed(before, after, now)
}

export interface YouTubeAuthorizationRecovery {
  observe(status: YouTubeSnapshot, requested: boolean): void
  shouldResume(before: YouTubeSnapshot | undefined, after: YouTubeSnapshot, requested: boolean, now?: number): boolean
}

/**
 * Remembers how the YouTube reader was blocked. The first such snapshot stays the measure: a later one may already carry
 * the renewed grant, and would hide that anything changed.
 */
export function createYouTubeAuthorizationRecovery(): YouTubeAuthorizationRecovery {
  let blocked: YouTubeSnapshot | undefined

  function observe(status: YouTubeSnapshot, requested: boolean): void {
    if (!requested || !status.paired || !status.creatorId || reads(status) || stopped(status)) {
      blocked = undefined
      return
    }
    if (blocked?.creatorId !== status.creatorId) blocked = undefined
    if (!blocked && blockedByAuthorization(status)) blocked = status
  }

  return {
    observe,
    shouldResume(before, after, requested, now) {
      if (before) observe(before, requested)
      const resume = resumeYouTubeAfterAuthorization(blocked ?? before, after, requested, now)
      if (resume) blocked = undefined
      return resume
    },
  }
}
