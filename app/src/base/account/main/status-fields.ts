/*
 * Gives the status snapshot its account part: a table of functions over the connection state, the
 * saved settings and the assistant profile. Nothing is read while `accountFields` builds the
 * table; each function reads its source when it is called, so one table keeps answering with the
 * values of that moment. The saved settings may be absent, so each field taken from them has a
 * fallback.
 */
import type { Core, StatusFields } from '../../core/main/index.ts'
import type { PlatformId } from '../../core/platforms.ts'
import type { AccountStatus } from './account-status.ts'
import type { AssistantProfile } from './assistant-profile.ts'
import { type ConnectionState, currentAppMessages } from './connection-state.ts'

/** This computer holds a device key, and the service has not refused it. */
export function isPaired({ settings }: Pick<Core, 'settings'>, { keyRejected }: ConnectionState): boolean {
  return settings.token() !== '' && !keyRejected
}

/** What the account adds to the snapshot that the window draws. */
export function accountFields(
  core: Core,
  state: ConnectionState,
  profile: AssistantProfile,
  { requiredUpdate }: AccountStatus,
): StatusFields {
  const { settings, status } = core
  // The service may know a TikTok channel, but only Direct TikTok can read it.
  const readable = (platform: PlatformId) => platform !== 'tiktok' || status.provides('directTikTok')
  return {
    paired: () => isPaired(core, state),
    serverOnline: () => state.serverOnline,
    lastHeartbeatAt: () => state.lastHeartbeatAt,
    accountEntitlement: () => state.accountEntitlement,
    appMessages: () => currentAppMessages(state),
    minimumSupportedVersion: () => requiredUpdate.minimumSupportedVersion,
    upgradeRequired: () => requiredUpdate.upgradeRequired,
    upgradeRequiredMessage: () => requiredUpdate.upgradeRequiredMessage,
    // `status.provides` is asked again at each call, so TikTok joins the list as soon as something
    // provides `directTikTok`.
    connectedPlatforms: () => state.connectedPlatforms.filter(readable),
    // A copy, so that changing the returned list leaves the state's own alone.
    livePlatforms: () => [...state.livePlatforms],
    platformHealth: () => state.platformHealth,
    discordConfigured: () => state.discordConfigured,
    overlayConfigured: () => state.overlayConfigured,
    mode: () => settings.saved?.mode ?? 'tavrin',
    // The profile's voice goes first, then the saved one. With `||` an empty name falls through as
    // well, which `??` would keep.
    desktopVoiceName: () => profile.tavrinProfile.voiceName || settings.saved?.desktopVoiceName || '',
    naturalVoicesInstalled: () => settings.saved?.naturalVoicesInstalled ?? false,
    deviceName: () => settings.saved?.deviceName ?? '',
    // After a sign-out the id is withheld, whatever the account still holds.
    creatorId: () => (state.signedOut ? '' : core.account.creatorId),
    accountDisplayName: () => settings.saved?.accountDisplayName ?? '',
    tavrinName: () => profile.tavrinName,
    tavrinProfile: () => profile.tavrinProfile,
    installedVersion: () => core.host.version,
  }
}
