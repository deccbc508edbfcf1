/*
 * After a check-in, compares the expiry stamp of each supported platform's access with the one
 * noted last; the notes live in memory, so the first check-in tells of every stamp.
 */
import type { AccountSession } from '../../../base/account/main/index.ts'
import type { Listeners } from '../../../base/core/listeners.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { type PlatformId, supportedSourcePlatforms } from '../../../base/core/platforms.ts'

/** Tells of each platform for which the service has a grant that it didn't have before. */
export function watchNewGrants(core: Core, account: AccountSession, granted: Listeners<PlatformId>): void {
  const grants = new Map<PlatformId, string>()
  account.checkedIn.add(() => {
    const { platformHealth } = core.status.status()
    for (const platform of supportedSourcePlatforms) {
      const grant = platformHealth[platform]?.authorizationExpiresAt
      // A missing stamp leaves the noted one in place, so its return unchanged tells nothing.
      if (!grant || grant === grants.get(platform)) continue
      grants.set(platform, grant)
      void granted.tell(platform)
    }
  })
}
