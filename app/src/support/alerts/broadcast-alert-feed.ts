import type { UnknownRecord } from '../../base/core/normalize.ts'
import type { AlertEvent } from '../stream-events/alert-event.ts'

export const accountChanged = 'Account changed. Reload the alert source.'

export interface TestBatch {
  events: AlertEvent[]
  cursor: number
}

export interface BroadcastAlertRead<Answer> {
  readTests(): TestBatch
  readService(): Promise<Answer>
  /** The creator for whom the read began is still signed in. */
  current(): boolean
  /** The service has waited long enough: ask it although tests are pending. */
  probeService?(): boolean
}

export type BroadcastAlerts<Answer> = Partial<Answer> & { testBatch: TestBatch; providerRead: boolean }

/** A pending test is delivered at once; otherwise the service is asked, and one that doesn't answer holds up no test. */
export async function readBroadcastAlertFeed<Answer extends UnknownRecord>({
  readTests,
  readService,
  current,
  probeService = () => false,
}: BroadcastAlertRead<Answer>): Promise<BroadcastAlerts<Answer>> {
  const pending = readTests()
  const asks = pending.events.length === 0 || probeService()
  const answer = asks ? await readService().catch(() => undefined) : undefined
  // A test may have been fired while the service was asked.
  const testBatch = asks ? readTests() : pending
  if (!current()) throw new Error(accountChanged)
  return { ...(answer as Partial<Answer>), testBatch, providerRead: answer !== undefined }
}
