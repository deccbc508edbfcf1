/*
 * Sums up the chat status in one headline: the questions are asked in a fixed order and the first
 * that applies answers. Chats held up or missing come before those being read, so one lost chat
 * hides that others work.
 */
import type { BridgeStatus } from '../../base/core/status.ts'
import {
  chatAccessOff,
  chatStanding,
  chatsBeingRead,
  chatsHeldUp,
  chatsInWords,
  chatsReadElsewhere,
  chatsStarted,
  lostChatsHeadline,
  missingChatsHeadline,
  readElsewhere,
} from './chats-being-read.ts'

/** How chat stands, in the fewest words. */
export function chatHeadline(status: BridgeStatus | undefined): string {
  if (!status) return 'Chat is not being read'
  if (!status.paired) return 'Not connected'
  if (chatAccessOff(status)) return 'Chat is switched off'
  const heldUp = chatsHeldUp(status)
  if (heldUp.length > 0) return lostChatsHeadline(heldUp)
  const missing = missingChatsHeadline(status)
  if (missing) return missing
  const read = chatsBeingRead(status)
  if (read.length > 0) return `Reading ${chatsInWords(read)}`
  if (chatsReadElsewhere(status).length > 0) return readElsewhere
  const started = chatsStarted(status)
  // Needed before `every`, which is true for an empty list and would announce a wait for the
  // stream.
  if (started.length === 0) return 'Chat is not being read'
  const waits = started.every((platform) => chatStanding(platform, status) === 'not live')
  return waits ? 'Waiting for stream' : 'Connecting to your chats'
}
