/*
 * Runs the chat widget in one of two ways. A preview shows sample lines once and afterwards
 * follows just the project's look, while the other page takes look and chat lines from the same
 * answer of one feed.
 */
import { chatSamples } from '../../chat/chat-samples.ts'
import { CHAT_WIDGET_LINES, normalizeChatWidgetLines } from '../../chat/chat-widget-line.ts'
import { createChatWidget } from '../../chat/overlay/chat-widget.ts'
import { pollFeeds } from '../../overlay-server/overlay/poll-feeds.ts'
import { readPageData } from '../../overlay-server/overlay/read-page-data.ts'
import { createStage } from '../../overlay-server/overlay/stage.ts'
import { normalizeOutputPageData } from '../output-page-data.ts'
import { createLiveStateFeed, createStudioStateFeed } from './studio-state-feed.ts'

const { project } = normalizeOutputPageData(readPageData())
const stage = createStage(new URLSearchParams(location.search))
const chat = createChatWidget(stage)

if (stage.preview) {
  chat.show(chatSamples('twitch'))
  pollFeeds([createStudioStateFeed(project, stage, chat.update)])
} else {
  const live = createLiveStateFeed(project, stage, [CHAT_WIDGET_LINES], {
    changed(state, answer) {
      chat.update(state)
      chat.show(normalizeChatWidgetLines(answer[CHAT_WIDGET_LINES]))
    },
    // The feed calls this when a read fails more than ten seconds after the last answer; a line
    // removed by a moderator meanwhile would otherwise stay visible.
    lost: () => chat.show([]),
  })
  pollFeeds([live])
}
