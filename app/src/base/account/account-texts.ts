/*
 * Turns a bridge status into the sentences about the account and the connection. The functions
 * keep nothing between calls and depend only on the status they get.
 */
import type { BridgeStatus } from '../core/status.ts'

export const approvalSentence =
  'Opening secure approval. In your browser, choose Connect this account, then return here. Your existing profile will be used.'

export function accountStatusText({ accountDisplayName, paired }: BridgeStatus): string {
  // Being signed in and being paired are separate, so all four combinations have a text; an empty
  // name counts as not signed in.
  if (!accountDisplayName) {
    return paired
      ? 'This computer is securely connected to your creator profile.'
      : 'This app is not signed in or connected yet.'
  }
  const next = paired ? 'This computer is securely connected.' : 'Connect this computer to finish setup.'
  return `Signed in as ${accountDisplayName}. ${next}`
}

/** Where the computer stands, in a few words. */
export function connectionHeadline({ paired, serverOnline }: BridgeStatus): string {
  if (!paired) return 'Connect this computer'
  return serverOnline ? 'This computer is connected' : 'QIV can’t be reached'
}

/** How the browser approval went. */
export function approvalOutcome({ accountDisplayName, paired, detail, serverOnline }: BridgeStatus): string {
  if (!paired) {
    return 'The computer connection did not complete. Copy connection diagnostics below for support; your profile has not been reset.'
  }
  // A detail replaces the general sentence, but only for a paired computer: the unpaired case
  // above has already returned.
  if (detail) return detail
  const name = accountDisplayName ? ` as ${accountDisplayName}` : ''
  return `This computer is connected${name}.${serverOnline ? '' : ' Waiting for the service to load your profile.'}`
}
