import { record, text } from '../core/normalize.ts'

const incomplete =
  'The QIV service gave an incomplete answer, so nothing was changed. Try connecting this computer again.'

/** The key of one computer for one creator. */
export interface DeviceGrant {
  creatorId: string
  deviceToken: string
}

/** An approval that the creator gives on a page of the service. */
export interface ApprovalRequest {
  requestId: string
  /** Proves that whoever asks for the outcome is this computer. */
  secret: string
  expiresAt: number
  verificationUrl: string
}

export interface Approval {
  grant: DeviceGrant
  deviceName: string
  accountDisplayName: string
  /** Signs the embedded pages in, when the service sent one. */
  session?: { id: string; expiresAt: number }
}

/** One word without blanks: what may stand in a header or a cookie. */
function credential(value: unknown): string {
  return typeof value === 'string' && /^[\x21-\x7e]{1,1000}$/.test(value) ? value : ''
}

function time(value: unknown): number {
  return typeof value === 'number' && Number.isFinite(value) ? value : 0
}

export function normalizeGrant(answer: { readonly creatorId?: unknown; readonly deviceToken?: unknown }): DeviceGrant {
  const grant = { creatorId: text(answer.creatorId, 256).trim(), deviceToken: credential(answer.deviceToken) }
  if (!grant.creatorId || !grant.deviceToken) throw new Error(incomplete)
  return grant
}

/** The approval's page must lie on the service's own origin: the creator signs in there. */
export function normalizeApprovalRequest(answer: unknown, serviceOrigin: string): ApprovalRequest {
  const said = record(answer)
  const request = {
    requestId: text(said.requestId, 1000),
    secret: text(said.secret, 1000),
    expiresAt: time(said.expiresAt),
    verificationUrl: text(said.verificationUrl, 2000),
  }
  const ownPage =
    URL.canParse(request.verificationUrl) && new URL(request.verificationUrl).origin === new URL(serviceOrigin).origin
  if (!request.requestId || !request.secret || !ownPage) throw new Error(incomplete)
  return request
}

/** The approval once it is given; nothing while the creator hasn't decided. */
export function normalizeApproval(answer: unknown): Approval | undefined {
  const said = record(answer)
  if (said.status === 'pending') return undefined
  if (said.status !== 'approved') throw new Error(incomplete)
  const device = record(said.device)
  const session = { id: credential(said.sessionId), expiresAt: time(said.expiresAt) }
  return {
    grant: normalizeGrant({ creatorId: device.creatorId, deviceToken: device.token }),
    deviceName: text(device.name, 80),
    accountDisplayName: text(record(said.account).displayName, 200).trim(),
    ...(session.id && session.expiresAt > 0 && { session }),
  }
}
