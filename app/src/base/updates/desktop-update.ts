import { isRecord, listed, record, text } from '../core/normalize.ts'
import type { ReleaseChannel } from '../core/status.ts'
import { isVersion } from './release-identity.ts'
import type { UpdateArtifact } from './staged-update.ts'

/** A release as this computer sees it: with the installer for its own system. */
export interface DesktopUpdate extends UpdateArtifact {
  channel: ReleaseChannel
  stableVersion: string
  releaseNotes: string
  availableOnThisPlatform: boolean
}

const LONGEST_NOTES = 20_000

/** Nothing when the answer names no version: a sign-in page of the network can answer in the service's place. */
export function normalizeDesktopUpdate(answer: unknown, system: string): DesktopUpdate | undefined {
  const release = record(answer)
  if (!isVersion(release.version)) return undefined
  const own = record(release.artifacts)[system]
  const { downloadUrl, sha256, size } = { ...release, ...record(own) }
  return {
    version: release.version,
    channel: listed(release.channel, ['stable', 'beta'], 'stable'),
    stableVersion: text(release.stableVersion, 40),
    releaseNotes: text(release.releaseNotes, LONGEST_NOTES),
    downloadUrl: text(downloadUrl, 2000),
    sha256: text(sha256, 100),
    ...(typeof size === 'number' && { size }),
    // The fields outside of "artifacts" are those of the installer for Windows.
    availableOnThisPlatform: isRecord(own) || system === 'win32',
  }
}
