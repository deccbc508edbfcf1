import type { AccountSession } from '../../account/main/index.ts'
import type { Core } from '../../core/main/index.ts'
import { type PlatformId, supportedSourcePlatforms } from '../../core/platforms.ts'
import type { SavedSettings } from '../../core/saved-settings.ts'

/**
 * A reader that lost its access asks once a minute whether it has it back. When the service tells of a new grant, or
 * this computer was connected anew, the creator has just done that and is looking, so the platform is told at once.
 */
export function watchNewGrants(core: Core, account: AccountSession, granted: (platform: PlatformId) => void): void {
  const grants = new Map<PlatformId, string>()
  let connection: SavedSettings | undefined
  account.checkedIn.add(({ scope }) => {
    const { platformHealth } = core.status.status()
    const connectedAnew = connection !== undefined && connection !== scope.saved
    connection = scope.saved
    for (const platform of supportedSourcePlatforms) {
      const before = grants.get(platform)
      const grant = platformHealth[platform]?.authorizationExpiresAt ?? before
      if (grant) grants.set(platform, grant)
      if (connectedAnew || (before && grant !== before)) granted(platform)
    }
  })
}
