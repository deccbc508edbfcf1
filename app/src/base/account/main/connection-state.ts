import type { AccountScope } from '../../core/main/index.ts'
import type { AccountEntitlement } from '../../core/status.ts'
import { noObservations, type PlatformObservations } from '../platform-observations.ts'
import type { AppMessage } from '../service-messages.ts'

/** What this run of the app knows of the service and the creator's account. Nothing of it is saved. */
export interface ConnectionState extends PlatformObservations {
  serverOnline: boolean
  /** The service refused the device key. The key stays stored: only a new one, or the service, clears this. */
  keyRejected: boolean
  /** The creator signed out, but that could not be saved. The window shows nothing of them any more. */
  signedOut: boolean
  /** Check-ins in a row that got no answer. */
  heartbeatFailureStreak: number
  lastHeartbeatAt: string
  accountEntitlement: AccountEntitlement
  /** The service's messages, and the account session that they were sent to. */
  appMessages: { scope: AccountScope; messages: AppMessage[] } | undefined
}

export function unknownConnection(): ConnectionState {
  return {
    ...noObservations(),
    serverOnline: false,
    keyRejected: false,
    signedOut: false,
    heartbeatFailureStreak: 0,
    lastHeartbeatAt: '',
    accountEntitlement: {},
    appMessages: undefined,
  }
}

export function currentAppMessages({ appMessages }: ConnectionState): AppMessage[] {
  return appMessages?.scope.current() ? appMessages.messages : []
}
