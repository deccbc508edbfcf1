import { isRecord, list, text } from '../../base/core/normalize.ts'
import { isPlatform, type PlatformId } from '../../base/core/platforms.ts'
import type { ChatRole } from '../../base/core/service-contract.ts'
import { shownName } from '../chat-readers/chat-display-name.ts'
import { chatRoles, MOST_STREAM_LINES, shownRole, type TavrinChatMessage } from '../chat-readers/chat-message.ts'
import { chatViewer } from '../chat-readers/chat-viewer.ts'
import { isFromCreator } from '../chat-rules/sender-names.ts'
import type { StreamWords } from '../chat-rules/stream-words.ts'

/** The name under which output pages ask for the stream's chat. */
export const CHAT_WIDGET_LINES = 'chat'

/** What the stream's pages get of a chat line: the part that the audience sees, and an id to tell lines apart. */
export interface ChatWidgetLine {
  id: string
  platform: PlatformId
  authorName: string
  /** The highest of the sender's roles. */
  role?: ChatRole
  message: string
  /** Not checked yet; `appendChatDisplay` does that when it draws them. */
  emotes?: unknown
}

/** `words` judge the names of viewers. */
export function chatWidgetLine(line: TavrinChatMessage, words: Pick<StreamWords, 'name'>): ChatWidgetLine {
  const { id, platform, message, emotes } = line
  return {
    id,
    platform,
    authorName: isFromCreator(line) ? shownName(line) : words.name(chatViewer(line)),
    role: shownRole(line),
    message,
    emotes,
  }
}

function normalizeLine(value: unknown): ChatWidgetLine | undefined {
  if (!isRecord(value) || !isPlatform(value.platform)) return undefined
  const { platform, emotes } = value
  return {
    id: text(value.id, 200),
    platform,
    authorName: text(value.authorName, 100),
    role: chatRoles.find((role) => role === value.role),
    message: text(value.message, 2000),
    emotes,
  }
}

/** The lines in the state that the server tells an output page. */
export function normalizeChatWidgetLines(value: unknown): ChatWidgetLine[] {
  return list(value, MOST_STREAM_LINES, normalizeLine)
}
