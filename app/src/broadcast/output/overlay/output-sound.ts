import type { BroadcastMixerState } from '../../devices/mixer.ts'
import type { BroadcastCaptureBinding } from '../../devices/sound-rules.ts'
import type { BroadcastAudioCause } from '../../shared/sound.ts'

/** The mix of everything that viewers hear. */
export interface OutputSound {
  /** Lets a film or a song be heard, or not. Without a channel it belongs to the overlays. */
  media(media: HTMLMediaElement, audible: boolean, channel?: string): void
  muteMedia(): void
  bindPort(port: MessagePort): void
  start(): Promise<void>
  observeSoundStage(stage: 'audio-start' | 'media-activate' | 'armed'): void
  mixer(state: BroadcastMixerState): void
  levels(): unknown[]
  close(): void
}

export interface OutputSoundOptions {
  bindings: readonly BroadcastCaptureBinding[]
  signal: AbortSignal
  onFailure(cause: BroadcastAudioCause): void
}

export type PrepareOutputSound = (options: OutputSoundOptions) => Promise<OutputSound>
