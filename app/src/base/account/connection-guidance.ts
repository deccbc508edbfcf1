/*
 * Builds one piece of guidance from the pairing, the name and the service's state. A paired
 * computer hears whether the service can be reached; an unpaired one hears how to connect,
 * whatever the service's state.
 */
import type { BridgeStatus } from '../core/status.ts'

const online = 'QIV is online. A connected account does not confirm live chat delivery.'
const unreachable =
  'QIV is currently unreachable from this app. Check your internet connection and try again shortly. Reconnecting Twitch, Kick or YouTube will not fix this service connection.'
const howToConnect =
  'Choose Sign In and Connect This Computer, approve Connect this account in your browser, then return here. Already have an QIV account? Use it; you do not need to create another one. New to QIV? Create your free account on the same sign-in page, then approve this computer.'

/** Where this computer stands with the control center, whatever any platform's authorization says. */
export function connectionGuidance(
  status: Pick<BridgeStatus, 'paired' | 'serverOnline'> & Partial<Pick<BridgeStatus, 'accountDisplayName'>>,
): string {
  // Blanks around the name are dropped, and a name of blanks only becomes empty, which the checks
  // below treat like a missing one.
  const name = status.accountDisplayName?.trim()
  if (status.paired) {
    const connected = name ? `connected as ${name}` : 'connected to your creator profile'
    return `This computer is ${connected}. ${status.serverOnline ? online : unreachable}`
  }
  const opening = name
    ? `The app recognizes ${name}, but this computer is not connected yet.`
    : 'This computer is not connected to a creator profile yet.'
  return `${opening} ${howToConnect}`
}
