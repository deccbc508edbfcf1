import { join } from 'node:path'
import type { Core } from '../../core/main/index.ts'

/** Everything of the updates that outlasts the app. */
export function updatePlaces({ profile, host }: Pick<Core, 'profile' | 'host'>) {
  const data = (name: string) => join(profile.userData, name)
  const helper = (kind: string) => join(host.folders.temp, `QIV-Tavrin-Apply-Update.${kind}`)
  return {
    partial: data('updates/download.partial'),
    /** A whole and verified installer, and the release that it belongs to. */
    installer: data('updates/QIV-Tavrin-Setup.exe'),
    staged: data('updates/staged.json'),
    identity: data('release-identity.json'),
    /** There while the creator has returned to the stable release. */
    stableHold: data('stable-hold.json'),
    liveGate: data('update-live-gate.json'),
    attempt: data('update-attempt.json'),
    failure: data('update-failure.json'),
    settingsCopy: data('bridge-before-update.json'),
    log: data('updater-result.txt'),
    helper: helper('cmd'),
    launcher: { vbs: helper('vbs'), js: helper('js') },
  }
}

export type UpdatePlaces = ReturnType<typeof updatePlaces>
