import { isRecord, text } from '../../base/core/normalize.ts'
import type { PlatformId } from '../../base/core/platforms.ts'

/** What the main window runs for a creator, as the main process hears of it. */
export interface AssistantActivity {
  creatorId: string
  /** The Dazivo Dirududov is on. */
  assistant: boolean
  /** Voice listening is on. */
  voice: boolean
}

const LONGEST_CREATOR_ID = 200

export function parseAssistantActivity(value: unknown): AssistantActivity | undefined {
  if (!isRecord(value)) return undefined
  const { creatorId, assistant, voice } = value
  if (typeof creatorId !== 'string' || typeof assistant !== 'boolean' || typeof voice !== 'boolean') return undefined
  return { creatorId: text(creatorId, LONGEST_CREATOR_ID), assistant, voice }
}

export interface RunningSession {
  activity?: AssistantActivity | undefined
  creatorId?: string | undefined
  /** How many chat readers run. */
  readers: number
  /** How many platforms are reported live. */
  live: number
  broadcast: boolean
}

/** Whether anything of a stream still runs on this computer. What isn't known counts as running. */
export function streamSessionRunning({ activity, creatorId, readers, live, broadcast }: RunningSession): boolean {
  if (readers > 0 || live > 0 || broadcast) return true
  if (!activity || !creatorId || activity.creatorId !== creatorId) return true
  return activity.assistant || activity.voice
}

/** Why an update has to wait. */
export const SESSION_UPDATE_BLOCK =
  'A saved stream session is still active. End the session from Home or Live before updating; your saved report will be preserved.'

export interface LeftoverRecap {
  /** A report is open, whoever's it is. */
  active(): Promise<boolean>
  running(): Promise<boolean>
  finish(): Promise<unknown>
}

/** Ends a report that was left open while nothing runs. Answers why an update must wait, or an empty text. */
export async function settleLeftoverRecap({ active, running, finish }: LeftoverRecap): Promise<string> {
  if (!(await active())) return ''
  if (await running()) return SESSION_UPDATE_BLOCK
  try {
    await finish()
  } catch {
    return SESSION_UPDATE_BLOCK
  }
  return (await active()) ? SESSION_UPDATE_BLOCK : ''
}

/** Tells readers that run from those that a finished session is still stopping, and reports what runs when it changes. */
export class StreamSessionActivity {
  readonly #stopping = new Set<PlatformId>()
  #reported = ''

  /** The session ended; these readers may be listed for a while longer. */
  ended(readers: Iterable<PlatformId>): void {
    for (const platform of readers) this.#stopping.add(platform)
  }

  started(): void {
    this.#stopping.clear()
  }

  /** Whether a snapshot alone is reason enough to open a stream report. */
  wantsRecap({ requested, activePlatforms }: { requested: boolean; activePlatforms: readonly PlatformId[] }): boolean {
    for (const platform of this.#stopping) if (!activePlatforms.includes(platform)) this.#stopping.delete(platform)
    return requested || activePlatforms.some((platform) => !this.#stopping.has(platform))
  }

  report(send: ((activity: AssistantActivity) => void) | undefined, activity: AssistantActivity, force = false): void {
    const { creatorId, assistant, voice } = activity
    const next = JSON.stringify({ creatorId, assistant, voice })
    if (!send || (!force && next === this.#reported)) return
    try {
      send(activity)
      this.#reported = next
    } catch {
      // The next snapshot tries again.
      this.#reported = ''
    }
  }
}
