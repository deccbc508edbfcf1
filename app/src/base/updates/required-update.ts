/*
 * Turns the update status and two facts about the app into a notice that is ready to display. It
 * first derives a key from the kind of notice and the minimum version, and stops there if no
 * update is asked for or that key was put away. Otherwise being live decides first: it replaces
 * the install button and the hint with a note. The result depends on the arguments alone, so it
 * can be computed again on each status change.
 */
import type { BridgeStatus } from '../core/status.ts'

export type RequiredUpdateStatus = Pick<
  BridgeStatus,
  | 'upgradeRequired'
  | 'upgradeRequiredMessage'
  | 'minimumSupportedVersion'
  | 'updateAvailable'
  | 'latestVersion'
  | 'updateInProgress'
  | 'updateStatus'
  | 'livePlatforms'
  | 'activePlatforms'
>

export interface RequiredUpdateContext {
  /** A stream session runs. */
  streaming: boolean
  /** The notice that the creator has put away. */
  dismissedKey: string
}

/** The notice that asks for an update. Its key is another one as soon as it has something new to say. */
export type RequiredUpdateView =
  | { visible: false; key: string }
  | {
      visible: true
      key: string
      /** The service refuses this version already. */
      enforced: boolean
      message: string
      liveNote: string
      showInstall: boolean
      installBusy: boolean
      installLabel: string
      hint: string
    }

const live = 'You’re live, so the update will wait until your stream ends. Nothing will be interrupted.'
const notHere =
  'Automatic update isn’t available on this computer right now. Download the newest version from the website instead.'

function plainVersion(version: string): string {
  // Lets through "1.2.3" and "1.2.3-beta.1", up to 40 characters; anything else counts as no
  // version, since the result goes into a sentence and a key.
  return version.length <= 40 && /^\d+\.\d+\.\d+(?:[.-][a-z\d.-]+)?$/i.test(version) ? version : ''
}

export function requiredUpdateView(
  status: RequiredUpdateStatus,
  { streaming, dismissedKey }: RequiredUpdateContext,
): RequiredUpdateView {
  const { updateAvailable, updateInProgress: installBusy } = status
  const minimum = plainVersion(status.minimumSupportedVersion)
  const refusal = status.upgradeRequiredMessage.trim()
  // For example "recommended:0.98.13", or "enforced:0.98.13" once the service sends a refusal.
  // Changing this format brings back notices that were put away under the old one.
  const key = `${refusal ? 'enforced' : 'recommended'}:${minimum}`
  if (!status.upgradeRequired || key === dismissedKey) return { visible: false, key }

  const isLive = streaming || status.livePlatforms.length > 0 || status.activePlatforms.length > 0
  const wanted = minimum ? `version ${minimum} or newer` : 'the newest version'
  // The hint needs a known latest version; without one, nothing says that an update was missed.
  const stuck = !isLive && !installBusy && !updateAvailable && status.latestVersion !== ''
  return {
    visible: true,
    key,
    enforced: refusal !== '',
    message: refusal || `Update QIV Tavrin to ${wanted} to keep everything working. Your settings are safe.`,
    liveNote: isLive ? live : '',
    showInstall: !isLive && (updateAvailable || installBusy),
    installBusy,
    installLabel: installBusy ? status.updateStatus || 'Updating…' : 'Update now',
    hint: stuck ? notHere : '',
  }
}
