import type { AccountSession } from '../../account/main/index.ts'
import type { Core } from '../../core/main/index.ts'
import type { PlatformId } from '../../core/platforms.ts'
import type { BridgeStatus } from '../../core/status.ts'

/**
 * A reader that lost its access asks once a minute whether it has it back. When the service tells of a new grant, the
 * creator has just reconnected and is looking, so the platform is told at once.
 */
export function watchNewGrants(core: Core, account: AccountSession, granted: (platform: PlatformId) => void): void {
  const grants = new Map<string, string>()
  account.checkedIn.add(() => {
    const { platformHealth }: BridgeStatus = core.status.status()
    for (const [platform, { authorizationExpiresAt }] of Object.entries(platformHealth)) {
      const before = grants.get(platform)
      if (!authorizationExpiresAt || authorizationExpiresAt === before) continue
      grants.set(platform, authorizationExpiresAt)
      if (before) granted(platform as PlatformId)
    }
  })
}
