import type { ChatReaderState } from '../core/status.ts'

const automatic = 'Reconnection is automatic. Check your internet connection if this continues.'

const nextSteps: Partial<Record<ChatReaderState, string>> = {
  off: 'Start this reader in Audience & Chat when ready.',
  connecting: automatic,
  reconnecting: automatic,
}

/** What the reader says of itself, and what the creator can do about it. */
export function readerRecoveryGuidance(state: ChatReaderState, detail = ''): string {
  const next =
    nextSteps[state] ??
    'Review this reader in Audience & Chat. Use Connection Center if the status asks you to repair setup.'
  return detail ? `${detail} ${next}` : next
}
