import type { BridgeStatus } from '../../base/core/status.ts'
import {
  chatAccessOff,
  chatsBeingRead,
  chatsHeldUp,
  chatsInWords,
  chatsReadElsewhere,
  lostChatsHeadline,
  missingChatsHeadline,
  readElsewhere,
} from './chats-being-read.ts'
import { waitsForStream } from './resting-readers.ts'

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
  if (chatsReadElsewhere({ activePlatforms, readerHealth }).length > 0) return readElsewhere
  if (activePlatforms.length === 0) return 'Chat is not being read'
  const waits = activePlatforms.every((platform) => waitsForStream(readerHealth[platform]))
  return waits ? 'Waiting for stream' : 'Connecting to your chats'
}
