import type { BroadcastVideoEncoder } from '../../encoding/encoders.ts'
import type { BroadcastVideoSettings } from '../../encoding/video-settings.ts'
import type { BroadcastRecordingFailure } from '../../shared/recording-failure.ts'

/** The encoder that a backend works with, and the folder that takes its files. */
export interface NativeWorkerRuntime {
  readonly ffmpeg: string
  readonly ffprobe: string
  readonly outputRoot: string
  readonly encoder?: BroadcastVideoEncoder
  readonly videoSettings?: BroadcastVideoSettings
}

export type BroadcastWorkerRequestType = 'initialize' | 'devices' | 'record' | 'take' | 'stop' | 'close'

export interface BroadcastWorkerRequest {
  readonly version: 1
  readonly id: string
  readonly type: BroadcastWorkerRequestType
  readonly payload: object
}

export type BroadcastWorkerReply =
  | { readonly version: 1; readonly id: string; readonly type: 'reply'; readonly value: unknown }
  | { readonly version: 1; readonly id: string; readonly type: 'error'; readonly message: string }

/** How a recording came out. */
export interface RecordingResult {
  readonly output?: string
  readonly report: {
    readonly exitCode: number | null
    readonly canceled: boolean
    readonly validation: { readonly valid: boolean }
  }
}

export type BroadcastWorkerEvent = { readonly version: 1 } & (
  | { readonly type: 'progress'; readonly recordingId: number; readonly progress: Readonly<Record<string, string>> }
  | { readonly type: 'finalizing'; readonly recordingId: number }
  | { readonly type: 'finished'; readonly recordingId: number; readonly result: RecordingResult }
  | {
      readonly type: 'failed'
      /** 0: the backend itself has stopped, or can't tell whether it has. */
      readonly recordingId: number
      readonly message: string
      readonly failure?: BroadcastRecordingFailure
      /** What was recorded until then. */
      readonly output?: string
      /** Its process is gone, and nothing that it did goes on. */
      readonly backendEnded?: true
    }
)

/** Whatever records. One recording runs at a time, and reports itself through events. */
export interface RecordingBackend {
  /** What it rejects with tells whether anything was done: `RejectedRequest` says no, everything else leaves it open. */
  request(type: BroadcastWorkerRequestType, payload?: object, timeoutMs?: number): Promise<unknown>
  close(): Promise<void>
}

/** Nothing was done. */
export class RejectedRequest extends Error {
  readonly code = 'REJECTED'
}

/** The request was sent. Nobody knows what became of it, so it is never sent again. */
export class UnconfirmedRequest extends Error {
  readonly code = 'UNCONFIRMED'
}
