import type { ChatReaders } from '../../chat-readers/main/index.ts'
import type { Core } from '../../core/main/index.ts'
import { streamSessionBridge } from '../bridge.ts'
import { type AssistantActivity, parseAssistantActivity, streamSessionRunning } from '../stream-session-activity.ts'

export interface StreamSessionHost {
  /** Whether a stream still runs on this computer, as far as it is known; `live`: how many platforms are reported live. */
  running(outside: { live: number; broadcast: boolean }): boolean
}

/** Keeps what the window says that it runs: nothing may restart the app in the middle of a stream. */
export function startStreamSession(core: Core, chat: ChatReaders): StreamSessionHost {
  let activity: AssistantActivity | undefined
  core.bridge.on(streamSessionBridge.reportAssistantActivity, (reported) => {
    activity = parseAssistantActivity(reported)
  })
  return {
    running: (outside) =>
      streamSessionRunning({
        ...outside,
        activity,
        creatorId: core.account.creatorId,
        readers: chat.activePlatforms.length,
      }),
  }
}
