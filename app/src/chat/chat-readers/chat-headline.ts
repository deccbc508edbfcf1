import type { BridgeStatus } from '../../base/core/status.ts'
import {
  chatAccessOff,
  chatsBeingRead,
  chatsHeldUp,
  chatsInWords,
  lostChatsHeadline,
  missingChatsHeadline,
} from './chats-being-read.ts'
import { isReadElsewhere, waitsForStream } from './resting-readers.ts'

/** How chat stands, in the fewest words. */
export function chatHeadline(status: BridgeStatus | undefined): string {
  if (status && !status.paired) return 'Not connected'
  if (status && chatAccessOff(status)) return 'Chat is switched off'
  const { activePlatforms = [], readerHealth = {} } = status ?? {}
  const heldUp = chatsHeldUp({ activePlatforms, readerHealth })
  if (heldUp.length > 0) return lostChatsHeadline(heldUp)
  const missing = status && missingChatsHeadline(status)
  if (missing) return missing
  const read = chatsBeingRead({ activePlatforms, readerHealth })
  if (read.length > 0) return `Reading ${chatsInWords(read)}`
  const awake = activePlatforms.filter((platform) => !waitsForStream(readerHealth[platform]))
  const elsewhere = awake.filter((platform) => isReadElsewhere(readerHealth[platform]))
  if (awake.length > elsewhere.length) return 'Connecting to your chats'
  if (elsewhere.length > 0) return 'Another computer reads your chat'
  return activePlatforms.length > 0 ? 'Waiting for stream' : 'Chat is not being read'
}
