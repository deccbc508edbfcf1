import type { SoundWorkletObservation } from '../shared/sound-observation.ts'

/** How the mix of an output travels from its page's audio thread to the main process, past everything else. */
export type AudioPortMessage =
  | { type: 'audio-port-ready' }
  | {
      type: 'pcm'
      sequence: number
      /** Floats for left and right in turn. */
      samples: ArrayBuffer
      /** Packets that are missing right before this one. */
      gapPackets?: number
      observation: SoundWorkletObservation
    }
  | { type: 'failed'; observation: SoundWorkletObservation }

/** The main process has taken this packet, so there is room for another. */
export interface AudioPortCredit {
  type: 'credit'
  dequeuedSequence: number
}

/** So many packets may be on their way. */
export const MOST_CREDITS = 4

export const CAPTURE_PROCESSOR = 'qiv-broadcast-audio'
export const PROGRAM_PROCESSOR = 'qiv-broadcast-process-audio'
