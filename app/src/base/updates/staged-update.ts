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
const VERSION = /^\d+\.\d+\.\d+$/
const DIGEST = /^[a-f\d]{64}$/i

export function installerPath(version: string): string {
  return `/downloads/QIV-Tavrin-Setup-${version}.exe`
}

/** Whether this may be downloaded and run: the service's own installer, and nothing that only looks like it. */
export function trustedUpdateArtifact(value: UpdateArtifact, origin: string): boolean {
  try {
    const { version, downloadUrl, sha256, size } = value
    if (!VERSION.test(version) || !DIGEST.test(sha256)) return false
    if (!Number.isSafeInteger(size) || size! <= 0 || size! > LARGEST) return false
    const address = new URL(downloadUrl)
    // A login, a query or a fragment would make the address longer than this.
    return address.protocol === 'https:' && address.href === new URL(origin).origin + installerPath(version)
  } catch {
    return false
  }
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
