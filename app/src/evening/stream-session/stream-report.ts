import type { PlatformId } from '../../base/core/platforms.ts'
import type { AssistantActivity } from './stream-session-activity.ts'

/** Something that happened on a stream and belongs in its report. */
export type StreamNote =
  | { type: 'connection'; platform: PlatformId | 'qiv'; title: string; detail?: string }
  | { type: 'giveaway'; title: string; detail: string; referenceId: string }

/** What the stream report does for a session. Sessions run without one, too. */
export interface StreamReport {
  /** A report of the shown creator is open, and the main process has it. */
  readonly open: boolean
  /** Opens the creator's report, or goes on with the one from before a short break. Whoever asks meanwhile joins that start. */
  start(): Promise<void>
  /** Nothing of a session runs any more, and nobody has ended it: the report waits for the next one. */
  rest(): void
  end(): Promise<void>
  /** Ends a report that was left open while nothing runs. */
  endLeftover(activity: AssistantActivity): Promise<void>
  /** An earlier run of the app left the creator's report open. To be asked while no session runs. */
  leftOpen(): Promise<boolean>
  record(note: StreamNote): void
  /** Hears when the main process ends the report because the stream is over everywhere, or why it couldn't. */
  onEnd(listener: (end: { failure?: string }) => void): void
}
