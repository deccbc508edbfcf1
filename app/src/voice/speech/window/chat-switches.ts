import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { chatsHandedOn } from '../../../chat/chat-readers/chats-being-read.ts'
import { isChatOf, isScheduledChat, type SpeechQueueItem } from '../speech-queue.ts'

/** Silences chat as soon as the creator switches it off: one platform, all chat, or all but questions and mentions. */
export function followChatSwitches(
  status: StatusView,
  withdraw: (unwanted: (item: SpeechQueueItem) => boolean) => unknown,
): void {
  let read: readonly string[] = []
  let readsAll = true

  status.arrive((snapshot) => {
    const now: readonly string[] = chatsHandedOn(snapshot)
    const stopped = read.filter((platform) => !now.includes(platform))
    const narrowed = readsAll && snapshot.tavrinProfile.readAllChat === false
    read = now
    readsAll = snapshot.tavrinProfile.readAllChat !== false
    if (stopped.length === 0 && !narrowed) return
    const isStopped = (platform: string) => stopped.includes(platform)
    withdraw((item) => (narrowed && isScheduledChat(item)) || isChatOf(item, isStopped))
  })
}
