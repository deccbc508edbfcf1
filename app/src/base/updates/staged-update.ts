import { isVersion } from './release-identity.ts'

/** One installer, as the service describes it. */
export interface UpdateArtifact {
  version: string
  downloadUrl: string
  sha256: string
  /** In bytes. */
  size?: number
}

export interface LaunchConditions {
  packaged: boolean
  windows: boolean
  /** An earlier update has not been reported yet. */
  priorAttempt: boolean
  /** The service has said what is live. */
  serviceConfirmed: boolean
  /** What keeps the update waiting; anything but an empty list does. */
  livePlatforms: unknown
  activeSession: boolean
}

const LARGEST = 1024 ** 3
const DIGEST = /^[a-f\d]{64}$/i

export function installerPath(version: string): string {
  return `/downloads/QIV-Tavrin-Setup-${version}.exe`
}

/** Whether a download could be compared with what the service has announced. */
export function isVerifiable({ sha256, size }: { sha256?: unknown; size?: unknown }): boolean {
  return DIGEST.test(String(sha256)) && Number.isSafeInteger(size) && Number(size) > 0 && Number(size) <= LARGEST
}

/** Whether this is where the service keeps the installer of that version. */
export function isInstallerAddress({ downloadUrl, version }: UpdateArtifact, origin: string): boolean {
  const own = URL.parse(installerPath(version), origin)
  // A login, a query or a fragment would make the address longer.
  return own?.protocol === 'https:' && URL.parse(downloadUrl)?.href === own.href
}

/** Whether this may be downloaded and run: the service's own installer, and nothing that only looks like it. */
export function trustedUpdateArtifact(artifact: UpdateArtifact, origin: string): boolean {
  return isVersion(artifact.version) && isVerifiable(artifact) && isInstallerAddress(artifact, origin)
}

export function sameUpdateArtifact(one: UpdateArtifact, other: UpdateArtifact): boolean {
  return (
    one.version === other.version &&
    one.downloadUrl === other.downloadUrl &&
    one.size === other.size &&
    one.sha256.toUpperCase() === other.sha256.toUpperCase()
  )
}

export function mayInstallAtLaunch(conditions: LaunchConditions): boolean {
  const { packaged, windows, priorAttempt, serviceConfirmed, livePlatforms, activeSession } = conditions
  const nothingLive = Array.isArray(livePlatforms) && livePlatforms.length === 0
  return packaged && windows && !priorAttempt && serviceConfirmed && nothingLive && !activeSession
}
