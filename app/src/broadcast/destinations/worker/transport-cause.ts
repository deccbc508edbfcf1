/*
 * Maps the error of a failed connection to one fixed word, reading the error's code and never its
 * message. A table of system and certificate codes is searched first, and what it lacks falls to
 * the broader tests after it.
 */
import type { BroadcastConnectionCause } from '../../shared/live-words.ts'

const CAUSES: readonly (readonly [BroadcastConnectionCause, readonly string[]])[] = [
  ['dns', ['ENOTFOUND', 'EAI_AGAIN', 'EAI_FAIL', 'EAI_NONAME']],
  ['connect-refused', ['ECONNREFUSED']],
  ['connect-timeout', ['ETIMEDOUT', 'ESOCKETTIMEDOUT', 'EHOSTUNREACH', 'ENETUNREACH']],
  [
    'tls-certificate',
    [
      'CERT_HAS_EXPIRED',
      'CERT_NOT_YET_VALID',
      'DEPTH_ZERO_SELF_SIGNED_CERT',
      'SELF_SIGNED_CERT_IN_CHAIN',
      'UNABLE_TO_VERIFY_LEAF_SIGNATURE',
      'UNABLE_TO_GET_ISSUER_CERT',
      'UNABLE_TO_GET_ISSUER_CERT_LOCALLY',
      'ERR_TLS_CERT_ALTNAME_INVALID',
      'CERT_REVOKED',
      'CERT_UNTRUSTED',
      'CERT_REJECTED',
      'HOSTNAME_MISMATCH',
    ],
  ],
]

/** Why a connection failed, as one of a few words: the system's own text may hold an address. */
export function transportCause(error: unknown, secure: boolean): BroadcastConnectionCause {
  const code = String((error as { code?: unknown } | null | undefined)?.code ?? '')
  const known = CAUSES.find(([, codes]) => codes.includes(code))
  if (known) return known[0]
  // Runs after the table: ERR_TLS_CERT_ALTNAME_INVALID also begins with ERR_TLS, but has already
  // left as tls-certificate.
  if (secure && /^(?:ERR_SSL|ERR_TLS|EPROTO$)/.test(code)) return 'tls-handshake'
  // An error without a code, even null, ends here as peer-closed.
  return ['ECONNRESET', 'EPIPE'].includes(code) ? 'peer-reset' : 'peer-closed'
}
