import { isRecord } from '../core/normalize.ts'
import { isNewer, isVersion } from './release-identity.ts'

const reasons = ['did-not-finish', 'helper-not-started'] as const

/** The last update that did not get in on this computer. */
export interface UpdateFailureRecord {
  version: string
  failedAt: string
  /** "helper-not-started": the system let nothing of it run. */
  reason: (typeof reasons)[number]
}

/** An update that was handed over for installation, until the next start has told how it went. */
export interface UpdateAttempt {
  fromVersion: string
  toVersion: string
  startedAt: string
  /** Where the settings of before lie; empty when they could not be copied. */
  settingsSnapshot: string
}

const sentences: Record<UpdateFailureRecord['reason'], string> = {
  'helper-not-started':
    'Windows blocked the automatic installer. Use Install update to try again, or close Tavrin and run the downloaded installer.',
  'did-not-finish': 'The last automatic update did not finish. Use Install update to try again.',
}

export function parseUpdateFailure(stored: unknown): UpdateFailureRecord | undefined {
  if (!isRecord(stored) || !isVersion(stored.version)) return undefined
  const reason = reasons.find((known) => known === stored.reason)
  return reason && { version: stored.version, failedAt: String(stored.failedAt ?? ''), reason }
}

export function parseUpdateAttempt(stored: unknown): UpdateAttempt | undefined {
  if (!isRecord(stored) || !isVersion(stored.toVersion)) return undefined
  const { fromVersion, toVersion, startedAt, settingsSnapshot } = stored
  return {
    fromVersion: String(fromVersion ?? ''),
    toVersion,
    startedAt: String(startedAt ?? ''),
    settingsSnapshot: String(settingsSnapshot ?? ''),
  }
}

/** A version that failed once is installed only when the creator asks for it. */
export function automaticInstallAllowed(failure: UpdateFailureRecord | undefined, version: string): boolean {
  return failure?.version !== version
}

/** This computer runs that version by now, or a later one. */
export function updateFailureResolved(failure: UpdateFailureRecord | undefined, installed: string): boolean {
  return failure !== undefined && !isNewer(failure.version, installed)
}

export function updateFailureStatus(failure: UpdateFailureRecord | undefined, version: string): string {
  return failure?.version === version ? sentences[failure.reason] : ''
}
