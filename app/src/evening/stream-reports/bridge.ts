import { push, request } from '../../base/core/bridge-table.ts'
import type { PlatformId } from '../../base/core/platforms.ts'
import type { RecapEvent, StoredRecaps, StreamRecap } from './stream-recap.ts'

export interface RecapStart {
  name?: string
  goal?: string
  platforms?: string[]
}

export type RecapChange =
  | { phase: 'completed'; creatorId: string; recapId: string; automatic: boolean }
  | { phase: 'save-failed'; creatorId: string; message: string }
  | { phase: 'updated'; creatorId: string; recapId: string }

export interface LiveTimes {
  recapId: string
  platform: PlatformId | 'all'
  startedAt: string
  endedAt?: string
}

export interface ClipReviewRequest {
  recapId: string
  referenceId: string
  action: 'attach' | 'open' | 'reveal' | 'remove'
}

export const thanksDestinations = ['x', 'facebook', 'club', 'copy'] as const
export type ThanksDestination = (typeof thanksDestinations)[number]

export interface ThanksShareRequest {
  recapId: string
  destination: ThanksDestination
  action: 'copy-message' | 'copy-list' | 'open'
  text?: string
}

/** Where reports are answered, they are those of the creator who is signed in. */
export const streamReportsBridge = {
  startStreamRecap: request<[start: RecapStart], StoredRecaps>('stream-recap:start'),
  /** Nothing of its session runs any more. The next start goes on with it after a short break only. */
  restStreamRecap: request<[], true>('stream-recap:rest'),
  recordStreamRecapEvent: request<[event: RecapEvent], { recorded: boolean }>('stream-recap:record'),
  markStreamMoment: request<[moment: { recapId: string; title?: string }], true>('stream-recap:mark'),
  renameStreamMoment: request<[moment: { recapId: string; referenceId: string; title: string }], true>(
    'stream-recap:rename-moment',
  ),
  endStreamRecap: request<[end: { leftover?: boolean; activity?: unknown }], StoredRecaps>('stream-recap:end'),
  streamRecaps: request<[], StoredRecaps>('stream-recap:list'),
  /** The whole of a report. Ended ones come with lists only as far as these show them. */
  streamRecap: request<[recapId: string], StreamRecap>('stream-recap:read'),
  deleteStreamRecap: request<[recapId: string], StoredRecaps>('stream-recap:delete'),
  setStreamLiveTimes: request<[times: LiveTimes], true>('stream-recap:live-times'),
  reviewClipFile: request<[review: ClipReviewRequest], { detail: string; fileName?: string }>('stream-recap:clip-file'),
  refreshRecapProviderSummary: request<[recapId: string], StoredRecaps>('stream-recap:provider-refresh'),
  copyStreamMoments: request<[recapId: string], true>('stream-recap:copy-moments'),
  /** Answers false when the creator chose no file. */
  saveStreamRecap: request<[recapId: string], boolean>('stream-recap:save'),
  copyStreamRecap: request<[recapId: string, format?: 'summary'], true>('stream-recap:copy'),
  shareStreamThanks: request<[share: ThanksShareRequest], { detail: string }>('stream-thanks:share'),
  onStreamRecapChanged: push<RecapChange>('stream-recap:changed'),
}
