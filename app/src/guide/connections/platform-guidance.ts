/*
 * Turns what is known of a platform, a feature and the service into one piece of guidance: a short
 * state, a sentence of help and two flags. platformCapability asks its questions in a fixed order
 * and returns at the first that applies, from the computer's pairing down to the single
 * permission. TikTok leaves that path early for its own rules, and what passes all the general
 * checks is looked up in a table by permission. Nothing is stored or changed between calls.
 */
import type { PlatformId } from '../../base/core/platforms.ts'
import type { HealthState } from '../../base/core/service-contract.ts'

export type PlatformFeature = 'chat' | 'replies' | 'deleteMessages' | 'timeoutBan'

export interface PlatformCapabilityInput {
  platform: PlatformId
  feature: PlatformFeature
  /** The creator's channel on this platform is added in the control center. */
  configured: boolean
  /**
   * This and online are asked before anything about a platform, so either being false hides all
   * later reasons.
   */
  paired: boolean
  online: boolean
  /** What the service says of this feature. */
  permission?: HealthState
  /**
   * Health of the sign-in as a whole, beside the one feature's permission. Only reconnect_needed
   * has an effect here; any other value falls through to the permission.
   */
  authorization?: HealthState
  /** Direct TikTok is connected. */
  bridgeConnected?: boolean
  /**
   * Only the exact value “direct” counts as reading; “other” or undefined gives “Direct TikTok
   * stopped” even while the bridge is connected.
   */
  tiktokSource?: string
}

export interface CapabilityGuidance {
  state: string
  help: string
  /** The feature works now. */
  ready: boolean
  /** The platform's own connection controls can change the outcome. */
  setup: boolean
}

/**
 * The three pairs of flags in use. Ready and setup are never both true, so a caller can treat them
 * as three outcomes: works, can be set up, or neither.
 */
const blocked = { ready: false, setup: false }
const needsSetup = { ready: false, setup: true }
const works = { ready: true, setup: false }

/**
 * Looks at neither configured, permission nor authorization: TikTok chat can be ready with
 * configured false and no permission at all.
 */
function tiktokCapability({ feature, bridgeConnected, tiktokSource }: PlatformCapabilityInput): CapabilityGuidance {
  if (feature === 'deleteMessages' || feature === 'timeoutBan') {
    return {
      state: 'Not available in QIV',
      help: 'Direct TikTok LIVE moderation is not available through this integration.',
      ...blocked,
    }
  }
  // Past this point the feature can only be chat, so the bridge is asked about reading alone.
  if (feature === 'replies') {
    return { state: 'Receiving only', help: 'Direct TikTok cannot send replies.', ...blocked }
  }
  // Both must hold. An undefined bridgeConnected counts as not connected.
  if (bridgeConnected && tiktokSource === 'direct') {
    return {
      state: 'Direct TikTok observing',
      help: 'Reads available chat, gifts and viewer displays from your LIVE page; completeness and identities are unverified.',
      ...works,
    }
  }
  return {
    state: 'Direct TikTok stopped',
    help: 'Save your TikTok handle and start Dazivo Dirududov. Open its window if TikTok asks you to sign in.',
    ...needsSetup,
  }
}

/**
 * One object shared by four entries of the table below, so it must not be changed in place.
 */
const permissionNeeded: CapabilityGuidance = {
  state: 'Permission needed',
  help: 'Use this platform’s connection controls below to review authorization for the channel owner.',
  ...needsSetup,
}

/**
 * Partial on purpose of the lookup: a health state without an entry, such as “limited”, ends in
 * notConfirmed. A new state therefore gives cautious guidance until it gets its own entry.
 */
const byPermission: Partial<Record<HealthState, CapabilityGuidance>> = {
  ready_when_live: {
    state: 'Waiting for a live stream',
    help: 'Start a public stream with live chat enabled on the connected channel. You do not need to reconnect for this state.',
    ...blocked,
  },
  ready: {
    state: 'Permission ready',
    help: 'Start Dazivo Dirududov when streaming. Delivery still depends on the live channel, platform rules and your enabled settings.',
    ...works,
  },
  permission_missing: permissionNeeded,
  permissions_missing: permissionNeeded,
  authorization_missing: permissionNeeded,
  reconnect_needed: permissionNeeded,
  not_configured: {
    state: 'Not ready',
    help: 'Review this platform’s setup below. QIV has not confirmed that this feature is ready.',
    ...needsSetup,
  },
  read_only: {
    state: 'Read-only connection',
    help: 'Authorize channel controls below if you want to use this action.',
    ...needsSetup,
  },
}

/**
 * Setup stays false because the cause is unknown, and sending the creator to reconnect could be
 * wasted effort.
 */
const notConfirmed: CapabilityGuidance = {
  state: 'Not confirmed',
  help: 'Refresh the status. QIV has not confirmed the cause, so do not reconnect solely for this message.',
  ...blocked,
}

function permissionCapability({ feature, permission }: PlatformCapabilityInput): CapabilityGuidance {
  // A missing permission and one without an entry end the same way: undefined and “limited” both
  // give “Not confirmed”.
  const guidance = (permission && byPermission[permission]) ?? notConfirmed
  // Only the “ready” entry has ready set, so chat with “ready” becomes “Reading permission ready”
  // while replies keep “Permission ready”. The spread makes a copy, which leaves the shared entry
  // untouched for other features.
  return feature === 'chat' && guidance.ready ? { ...guidance, state: 'Reading permission ready' } : guidance
}

/**
 * Whether one feature works on one platform now and, if not, what will mend it. Only a cause that lies in the platform's
 * own channel sends the creator to its connection controls.
 */
export function platformCapability(input: PlatformCapabilityInput): CapabilityGuidance {
  // Comes before the online check: a computer that is both unpaired and offline is told to connect
  // first.
  if (!input.paired) {
    return { state: 'Connect this computer', help: 'Sign in and connect this computer below.', ...blocked }
  }
  if (!input.online) {
    return {
      state: 'Status unavailable',
      help: 'Check the QIV service connection and refresh. Reconnecting a platform will not fix a service outage.',
      ...blocked,
    }
  }
  // Must stay above the configured check, or TikTok without an added channel would be called “Not
  // connected” although it can be read directly.
  if (input.platform === 'tiktok') return tiktokCapability(input)
  // Rumble chat isn't caught here and goes on through the same checks as the other platforms.
  // Sending is refused before configured is asked, so nobody is told to add a channel for
  // something it can't enable.
  if (input.platform === 'rumble' && input.feature !== 'chat') {
    return {
      state: 'Receiving only',
      help: 'Rumble sending and moderation are not available in this integration.',
      ...blocked,
    }
  }
  if (!input.configured) {
    return {
      state: 'Not connected',
      help: 'Add this creator’s channel using the platform controls below. Skip platforms you do not use.',
      ...needsSetup,
    }
  }
  // Stands before the authorization check, since signing in again can't supply what the service
  // itself lacks.
  if (input.permission === 'server_setup_missing') {
    return {
      state: 'Service setup needed',
      help: 'Contact QIV support. Reconnecting your channel will not fix missing service configuration.',
      ...blocked,
    }
  }
  // Outranks the feature's own permission: even “ready” doesn't count while the sign-in needs
  // renewing.
  if (input.authorization === 'reconnect_needed') {
    return {
      state: 'Authorization needs attention',
      help: 'Review this platform’s connection below and refresh its status. Authorize again if its controls request it.',
      ...needsSetup,
    }
  }
  return permissionCapability(input)
}
