import { join } from 'node:path'
import { dataFolderFault } from './data-folder.ts'
import type { Desktop } from './desktop.ts'
import { type Host, thisHost } from './host.ts'
import { type LaunchProfile, resolveTavrinLaunchProfile } from './launch-profile.ts'

export interface Launch {
  profile: LaunchProfile
  host: Host
  /** The control center's https origin. */
  apiBase: string
}

type LaunchingDesktop = Pick<Desktop, 'app' | 'dialog'>

/** Ends the app with a message. After a failed start the shell would otherwise go on running without a window. */
export function endWith({ dialog }: Pick<Desktop, 'dialog'>, reason: unknown): never {
  const sentence = reason instanceof Error ? reason.message : String(reason)
  dialog.showErrorBox('QIV Tavrin Needs Attention', sentence)
  process.exit(1)
}

/**
 * The control center's origin. An installed app has the one that it was built for: its device key must not go wherever a
 * variable of the environment points.
 */
export function serviceOrigin(installed: boolean): string {
  const address = installed ? process.env.QIV_BUILT_FOR : process.env.QIV_API_BASE
  const service = URL.parse(address ?? '')
  if (service?.protocol === 'https:') return service.origin
  if (installed) throw new Error('This installation is incomplete. Install the newest version from Orvale.')
  throw new Error('QIV_API_BASE must name the control center by its https address.')
}

function prepare({ app }: LaunchingDesktop, appFolder: string): Launch {
  const apiBase = serviceOrigin(app.isPackaged)
  const profile = resolveTavrinLaunchProfile(app.getPath('appData'), app.isPackaged, process.argv)
  if (!app.isPackaged && process.env.QIV_OVERLAY_PORT) profile.overlayPort = Number(process.env.QIV_OVERLAY_PORT)
  const fault = dataFolderFault(profile.userData)
  if (fault) throw new Error(fault)
  return { profile, apiBase, host: thisHost({ app }, appFolder) }
}

/** Settles where this run keeps its data and whom it talks to, before anything else touches either. */
export function prepareLaunch(desktop: LaunchingDesktop, appFolder: string): Launch {
  // A terminal that was closed, or a log on a full disk, must not end the app.
  for (const output of [process.stdout, process.stderr]) output.on('error', () => {})
  try {
    const launch = prepare(desktop, appFolder)
    const { userData } = launch.profile
    desktop.app.setPath('userData', userData)
    desktop.app.setPath('sessionData', join(userData, 'browser-session'))
    return launch
  } catch (error) {
    return endWith(desktop, error)
  }
}
