import { friendlyBridgeError } from '../../base/core/bridge-error.ts'

const timedOut =
  'The shared alert save timed out. Your draft is still here. The save could not be confirmed; check your alerts before trying again. Private preview does not save changes.'

/** Why an alert could not be saved. After a time-out nobody knows whether it was. */
export function alertSaveFeedback(error: unknown): string {
  const said = error instanceof Error ? `${error.name}: ${error.message}` : String(error)
  if (/TimeoutError|AbortError|timed?\s*out/i.test(said)) return timedOut
  return friendlyBridgeError(error, 'Could not save this alert. Your draft is still here.')
}
