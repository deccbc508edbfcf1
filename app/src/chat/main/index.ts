import type { ChatReaders } from '../../chat-readers/main/index.ts'
import type { OverlayStudio, WidgetModules } from '../../overlay-studio/main/index.ts'
import { CHAT_WIDGET_LINES, chatWidgetLine } from '../chat-widget-line.ts'

/** Gives the stream's chat widget its lines. While the creator has chat switched off, there are none. */
export function startChatWidget(
  studio: Pick<OverlayStudio, 'provideLive'>,
  chat: Pick<ChatReaders, 'recentLines'>,
  modules: Pick<WidgetModules, 'isSwitchedOff'>,
): void {
  studio.provideLive(CHAT_WIDGET_LINES, () =>
    modules.isSwitchedOff('chat') ? [] : chat.recentLines().map(chatWidgetLine),
  )
}
