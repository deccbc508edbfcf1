import type { AccountSession } from '../../../base/account/main/index.ts'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { type Core, creatorChanged, forThePage } from '../../../base/core/main/index.ts'
import { NamedSteps } from '../../../base/core/named-steps.ts'
import type { ChatReaders } from '../../../chat/chat-readers/main/index.ts'
import { streamSessionBridge } from '../bridge.ts'
import { type MainEndStep, type MainStartStep, mainEndSteps, mainStartSteps } from '../session-steps.ts'
import { PART_FAILED } from '../session-texts.ts'
import { type AssistantActivity, parseAssistantActivity, streamSessionRunning } from '../stream-session-activity.ts'

export interface StreamSessionHost {
  /** Whether a stream still runs on this computer, as far as it is known; `live`: how many platforms are reported live. */
  running(outside: { live: number }): boolean
  /** The assistant's own broadcast says whether anything of it is open: a stream isn't over before that. */
  provideBroadcast(open: () => boolean): void
  /**
   * Adds a part to each start of a session by the creator. An error's plain sentence reaches them; the other parts run
   * all the same.
   */
  atStart(step: MainStartStep, part: (creatorId: string) => unknown): void
  /** The same for the end, which can come a second time when the first one failed. */
  atEnd(step: MainEndStep, part: (creatorId: string) => unknown): void
  /** The stream is over by itself: runs the parts of its end. Answers what failed. */
  end(creatorId: string): Promise<unknown[]>
  /** The window says with a request what it runs now. */
  hearActivity(reported: unknown): void
}

/** The main process's side of the stream session, and what the window says that it runs. */
export function startStreamSession(core: Core, account: AccountSession, chat: ChatReaders): StreamSessionHost {
  const changes = {
    start: new NamedSteps<MainStartStep, string>(mainStartSteps),
    end: new NamedSteps<MainEndStep, string>(mainEndSteps),
  }
  let activity: AssistantActivity | undefined
  let broadcastOpen = () => false

  const hearActivity = (reported: unknown) => {
    activity = parseAssistantActivity(reported)
  }
  core.bridge.on(streamSessionBridge.reportAssistantActivity, hearActivity)
  core.bridge.handle(streamSessionBridge.changeStreamSession, async (change, creatorId) => {
    if (!creatorId || creatorId !== core.account.creatorId) throw new Error(creatorChanged)
    const failures = await changes[change === 'start' ? 'start' : 'end'].run(creatorId)
    // A full disk fails several of them, and is said once.
    return [...new Set(failures.map((error) => friendlyBridgeError(forThePage(error), PART_FAILED)))]
  })

  // The service hears of it now and not with the next regular check. Nobody waits for its answer.
  const checkIn = () => void account.heartbeat()
  changes.start.add('check-in', checkIn)
  changes.end.add('check-in', checkIn)

  return {
    running: (outside) =>
      streamSessionRunning({
        ...outside,
        broadcast: broadcastOpen(),
        activity,
        creatorId: core.account.creatorId,
        readers: chat.wantedPlatforms.length,
      }),
    provideBroadcast(open) {
      broadcastOpen = open
    },
    atStart: (step, part) => changes.start.add(step, part),
    atEnd: (step, part) => changes.end.add(step, part),
    end: (creatorId) => changes.end.run(creatorId),
    hearActivity,
  }
}
