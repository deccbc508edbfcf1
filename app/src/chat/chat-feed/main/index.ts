import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { OverlayWidgets } from '../../../stream/overlay-widgets/main/index.ts'
import type { TavrinChatMessage } from '../../chat-readers/chat-message.ts'
import { chatViewer, type ViewerJudge } from '../../chat-readers/chat-viewer.ts'
import type { ChatReaders } from '../../chat-readers/main/index.ts'
import { isFromCreator } from '../../chat-rules/sender-names.ts'
import { CHAT_WIDGET_LINES, chatWidgetLine } from '../chat-widget-line.ts'

/**
 * Gives the stream's chat widget its lines. While the creator has chat switched off there are none, and what was written
 * meanwhile stays away.
 */
export function startChatWidget(
  widgets: Pick<OverlayWidgets, 'provideLive'>,
  chat: Pick<ChatReaders, 'recentLines' | 'forgetLines'>,
  modules: Pick<WidgetModules, 'isSwitchedOff' | 'changing'>,
  words: ViewerJudge,
): void {
  function isFit(line: TavrinChatMessage): boolean {
    if (!line.automatic || !isFromCreator(line)) return words.line(line, chatViewer(line))
    // What is posted in the creator's name may tell viewers' names.
    return words.name(line.message) === line.message && !line.names?.some(words.isRemoved)
  }
  widgets.provideLive(CHAT_WIDGET_LINES, () =>
    modules.isSwitchedOff('chat')
      ? []
      : chat
          .recentLines()
          .filter(isFit)
          .map((line) => chatWidgetLine(line, words)),
  )
  modules.changing.add(({ to }) => {
    const isOn = to.some(({ id, enabled }) => id === 'chat' && enabled)
    if (modules.isSwitchedOff('chat') && isOn) chat.forgetLines()
  })
}
