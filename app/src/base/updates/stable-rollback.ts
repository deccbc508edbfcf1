/*
 * Reads the service's answer and returns its stable release, or throws at the first check that
 * fails. Digest and size are checked on the raw win32 entry, address and version on the normalized
 * target.
 */
import { record } from '../core/normalize.ts'
import { type DesktopUpdate, normalizeDesktopUpdate } from './desktop-update.ts'
import { isNewer } from './release-identity.ts'
import { isInstallerAddress, isVerifiable } from './staged-update.ts'

/** The stable release to which this computer can return. Throws a sentence for the creator when there is none. */
export function stableRollbackTarget(metadata: unknown, current: string, origin: string): DesktopUpdate {
  const said = record(metadata)
  const target = normalizeDesktopUpdate(said, 'win32')
  if (!target || said.channel !== 'stable') throw new Error('The update service did not return a valid stable release.')
  if (!isVerifiable(record(record(said.artifacts).win32))) {
    throw new Error('The stable installer cannot be verified. Please try again later.')
  }
  if (!isInstallerAddress(target, origin)) throw new Error('The stable installer location is not trusted.')
  // An equal version is refused as well: from 0.24.0 there is no return to 0.24.0. So is a current
  // value that isn't a version.
  if (!isNewer(current, target.version)) {
    throw new Error('You are already running the stable release or an older version. Use Check for Updates.')
  }
  return target
}
