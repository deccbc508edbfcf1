import { listed, record, text } from '../../base/core/normalize.ts'

/** Where speech is heard: on the computer's usual output, or only on the device that the creator chose. */
export interface TtsOutput {
  mode: 'default' | 'separate'
  /** Empty when none was chosen. */
  deviceId: string
}

/** The chosen output can't be used: nothing may be spoken until the creator chooses again. */
export class TtsOutputError extends Error {}

const LONGEST_DEVICE_ID = 1000

export function parseTtsOutput(value: unknown): TtsOutput {
  const { mode, deviceId } = record(value)
  return { mode: listed(mode, ['default', 'separate'], 'default'), deviceId: text(deviceId, LONGEST_DEVICE_ID) }
}

/** The part of an audio element that decides where it sounds. */
export interface RoutableAudio {
  setSinkId?(deviceId: string): Promise<unknown>
  readonly sinkId?: string
  pause(): void
}

export interface OutputDevice {
  kind: string
  deviceId: string
}

/** Whether the device is connected. "default" and "communications" only stand for the system's choice. */
export function outputIsThere({ deviceId }: TtsOutput, devices: readonly OutputDevice[]): boolean {
  if (['', 'default', 'communications'].includes(deviceId)) return false
  return devices.some((device) => device.kind === 'audiooutput' && device.deviceId === deviceId)
}

/**
 * Sends an audio element to the chosen output before it plays. Speech that was meant for a creator's headphones never
 * goes anywhere else: when the output can't be used or confirmed, this fails and the element stays silent.
 */
export async function prepareTtsOutput(
  audio: RoutableAudio,
  output: TtsOutput,
  devices: readonly OutputDevice[],
  isCurrent: () => boolean,
): Promise<void> {
  if (output.mode === 'default') return
  if (!audio.setSinkId) {
    throw new TtsOutputError('Separate TTS output is unavailable on this computer. Speech was not played.')
  }
  if (!outputIsThere(output, devices)) {
    throw new TtsOutputError(
      'Your selected TTS output is unavailable. Choose an available output and save to resume speech.',
    )
  }
  const refuse = (sentence: string) => {
    audio.pause()
    return new TtsOutputError(sentence)
  }
  try {
    await audio.setSinkId(output.deviceId)
  } catch {
    throw refuse('TTS could not use the selected output. Speech was not sent to the default output.')
  }
  if (!isCurrent()) throw refuse('TTS output changed. The prepared speech was cancelled.')
  if (audio.sinkId !== output.deviceId) {
    throw refuse('TTS output could not be verified. Speech was not played.')
  }
}
