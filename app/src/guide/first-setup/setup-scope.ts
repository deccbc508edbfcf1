import type { BridgeStatus } from '../../base/core/status.ts'

/** Whose setup it is as long as nobody is known. */
export const PENDING_SCOPE = 'pending'

/** Names whose setup is kept, so that creators who share a computer each have their own. */
export function beginnerSetupScope({
  creatorId = '',
  accountDisplayName = '',
}: Partial<Pick<BridgeStatus, 'creatorId' | 'accountDisplayName'>>): string {
  const name = creatorId.trim() || accountDisplayName.trim()
  return name ? encodeURIComponent(name.toLowerCase()) : PENDING_SCOPE
}

export interface LegacySetup {
  scopedStateInitialized: boolean
  /** An older release kept one completion for the whole computer. */
  legacyComplete: boolean
  /** The scope that took it over. */
  legacyOwner: string
  scope: string
  /** The creator has used the app before. */
  established: boolean
}

/** The older completion passes to one creator, once. */
export function shouldAdoptLegacyBeginnerSetup(legacy: LegacySetup): boolean {
  const { scopedStateInitialized, legacyComplete, legacyOwner, scope, established } = legacy
  return !scopedStateInitialized && legacyComplete && !legacyOwner && scope !== PENDING_SCOPE && established
}

export function isEstablished(status: BridgeStatus): boolean {
  return status.connectedPlatforms.length > 0 || status.overlayConfigured || status.discordConfigured
}
