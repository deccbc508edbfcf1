import type { ReleaseChannel } from '../core/status.ts'

const VERSION = /^(\d+)\.(\d+)\.(\d+)$/

function numbersOf(version: unknown): number[] | undefined {
  const parts = typeof version === 'string' ? VERSION.exec(version) : null
  return parts ? parts.slice(1).map(Number) : undefined
}

/** Three numbers joined by points, such as "0.10.3". */
export function isVersion(value: unknown): value is string {
  return numbersOf(value) !== undefined
}

/** Whether one version comes after the other. What is no version comes after none, and none after it. */
export function isNewer(version: unknown, than: unknown): boolean {
  const [one, other] = [numbersOf(version), numbersOf(than)]
  if (!one || !other) return false
  const differs = one.findIndex((number, index) => number !== other[index])
  return differs !== -1 && one[differs]! > other[differs]!
}

/** A release is stable as soon as the service has promoted it or a later one, whatever it was when it was installed. */
export function installedReleaseChannel(installed: string, stable: string): ReleaseChannel {
  return isVersion(installed) && isVersion(stable) && !isNewer(installed, stable) ? 'stable' : 'beta'
}

/** The newest stable version that was ever announced: an old answer never takes a promotion back. */
export function latestStableVersion(current: string, candidate: unknown): string {
  return isNewer(candidate, current) ? (candidate as string) : current
}
