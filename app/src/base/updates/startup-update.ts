import type { BridgeStatus } from '../core/status.ts'
import { sameUpdateArtifact, type UpdateArtifact } from './staged-update.ts'

export type StartupUpdateResult =
  /** The helper has taken over, and the app closes. */
  | 'installed'
  /** There is nothing newer. */
  | 'unchanged'
  /** Not now: something could be interrupted, or an earlier update comes first. */
  | 'deferred'
  | 'unavailable'
  | 'failed'

export interface StartupUpdateSteps<Release extends UpdateArtifact> {
  enabled: boolean
  priorAttempt(): Promise<boolean>
  latest(): Promise<Release>
  newer(release: Release): boolean
  trusted(release: Release): boolean
  /** Nothing runs that an update would interrupt. */
  safe(): Promise<boolean>
  /** The release's installer lies ready already. */
  cached(release: Release): Promise<boolean>
  stage(release: Release): Promise<void>
  install(release: Release): Promise<void>
  status(sentence: string): void
}

/** Installs a newer release before the app opens, or steps aside. */
export async function runStartupUpdate<Release extends UpdateArtifact>(
  steps: StartupUpdateSteps<Release>,
): Promise<StartupUpdateResult> {
  const { status } = steps
  if (!steps.enabled) return 'unavailable'
  try {
    if (await steps.priorAttempt()) return 'deferred'
    status('Checking for updates…')
    const release = await steps.latest()
    if (!steps.newer(release)) return 'unchanged'
    if (!steps.trusted(release)) return 'unavailable'
    if (!(await steps.safe())) {
      status('Update deferred to protect your stream. Opening Tavrin…')
      return 'deferred'
    }
    if (!(await steps.cached(release))) {
      status('Downloading the latest version before opening Tavrin…')
      await steps.stage(release)
    }
    // The download took its time, and the service may have withdrawn the release meanwhile.
    const now = await steps.latest()
    if (!steps.trusted(now) || !sameUpdateArtifact(release, now) || !(await steps.safe())) {
      status('Update deferred. Opening your installed version…')
      return 'deferred'
    }
    status('Installing the verified update. Tavrin will reopen automatically…')
    await steps.install(now)
    return 'installed'
  } catch {
    status('The update could not finish. Opening your installed version…')
    return 'failed'
  }
}

const base64 = /^[a-z\d+/=]+$/i

/** The page of the small window that shows while the app updates itself. It can't run scripts or load anything. */
export function startupUpdateDocument(mascot: string): string {
  const picture = base64.test(mascot)
    ? `<img src="data:image/png;base64,${mascot}" width="80" height="80" alt="QIV Tavrin">`
    : ''
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta http-equiv="content-security-policy" content="default-src 'none'; img-src data:; style-src 'unsafe-inline'">
<title>QIV Tavrin</title>
<style>
  body { display: grid; place-content: center; justify-items: center; gap: 14px; height: 100vh; margin: 0; padding: 0 40px;
    box-sizing: border-box; background: #10091a; color: #f4eefb; font: 15px/1.5 'Segoe UI', system-ui, sans-serif;
    text-align: center; user-select: none }
  h1 { margin: 4px 0 0; font-size: 24px; font-weight: 650 }
  p { margin: 0; min-height: 1.5em; text-wrap: balance }
  progress { width: 320px; height: 8px; accent-color: #b58cff }
  small { color: #b9abc9; font-size: 13px }
</style>
${picture}
<h1>Getting Tavrin ready</h1>
<p id="startupStatus" role="status" aria-live="polite">Checking for updates…</p>
<progress id="startupProgress" max="100" value="0" aria-label="Download" hidden></progress>
<small>Updates preserve your settings. Tavrin will open when ready.</small>
</html>`
}

type UpdateProgress = Pick<BridgeStatus, 'updateStatus' | 'updateInProgress' | 'updateProgressPercent'>

/** A script that shows on that page how far the update is. */
export function startupDrawing({ updateStatus, updateInProgress, updateProgressPercent }: UpdateProgress): string {
  return `{
    document.querySelector('#startupStatus').textContent = ${JSON.stringify(updateStatus)}
    const bar = document.querySelector('#startupProgress')
    bar.hidden = ${!updateInProgress}
    bar.value = ${updateProgressPercent}
  }`
}
