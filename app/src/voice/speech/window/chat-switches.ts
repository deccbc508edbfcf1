import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { chatsHandedOn } from '../../../chat/chat-readers/chats-being-read.ts'
import { isChatOf, isScheduledChat, type SpeechQueueItem } from '../speech-queue.ts'

/** Silences chat as soon as the creator switches it off: one platform, all chat, or all but questions and mentions. */
export function followChatSwitches(
  status: StatusView,
  withdraw: (unwanted: (item: SpeechQueueItem) => boolean) => unknown,
): void {
  let read: readonly string[] = []

  status.arrive((snapshot) => {
    const now: readonly string[] = chatsHandedOn(snapshot)
    const stopped = read.filter((platform) => !now.includes(platform))
    read = now
    if (stopped.length === 0 && snapshot.tavrinProfile.readAllChat !== false) return
    const isStopped = (platform: string) => stopped.includes(platform)
    withdraw((item) => isChatOf(item, isStopped) || (isScheduledChat(item) && item.canSpeak?.() === false))
  })
}
