import type { PlatformId } from '../core/platforms.ts'

/** Something that happened on a stream and belongs in its report. */
export type StreamNote =
  | { type: 'connection'; platform: PlatformId | 'qiv'; title: string; detail?: string }
  | { type: 'giveaway'; title: string; detail: string; referenceId: string }
  | { type: 'clip'; title: string; detail: string; referenceId: string }

/** What the stream report does for a session. Sessions run without one, too. */
export interface StreamReport {
  /** A report of the shown creator is open. */
  readonly open: boolean
  /** Opens the creator's report, or goes on with the one from before a short break. */
  start(): Promise<void>
  end(): Promise<void>
  record(note: StreamNote): void
}
