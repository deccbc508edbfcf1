import { Listeners } from '../../../../base/core/listeners.ts'
import { within } from '../../../../base/core/wait.ts'
import { outputIsThere, parseTtsOutput, prepareTtsOutput, type TtsOutput, TtsOutputError } from '../../tts-output.ts'

const ROUTING_LIMIT = 5000

const disconnected = 'Your TTS listening output disconnected. Choose an available output and save to resume speech.'
const unanswered = 'TTS could not use the selected output. Speech was not sent to the default output.'

/** Where speech is heard, and whether it may be heard at all. */
export interface SpeechOutput {
  readonly ttsOutput: TtsOutput
  /** Why nothing is spoken until the creator chooses again; empty while the output works. */
  readonly blocked: string
  /** Puts a creator's choice in force, and lets speech go on. */
  choose(output: TtsOutput): void
  blockTtsOutput(sentence: string): void
  /** Blocks speech when the chosen device is gone. Also done whenever a device comes or goes. */
  checkDevice(): Promise<void>
  /** Sends an element to the output in force. */
  route(audio: HTMLAudioElement, stop: AbortSignal): Promise<void>
  readonly changed: Listeners<void>
}

export function createSpeechOutput(devices: MediaDevices | undefined = navigator.mediaDevices): SpeechOutput {
  const changed = new Listeners<void>()
  let ttsOutput = parseTtsOutput(undefined)
  let blocked = ''

  function change(output: TtsOutput, reason: string): void {
    ttsOutput = output
    blocked = reason
    void changed.tell()
  }

  async function checkDevice(): Promise<void> {
    const output = ttsOutput
    if (output.mode === 'default' || blocked) return
    const present = await devices!.enumerateDevices()
    if (output === ttsOutput && !blocked && !outputIsThere(output, present)) change(output, disconnected)
  }
  // A device that is unplugged must not leave the rest of a sentence to the stream.
  devices?.addEventListener('devicechange', () => void checkDevice().catch(() => {}))

  async function routeTo(output: TtsOutput, audio: HTMLAudioElement, stop: AbortSignal): Promise<void> {
    const present = output.mode === 'separate' ? ((await devices?.enumerateDevices()) ?? []) : []
    await prepareTtsOutput(audio, output, present, () => !stop.aborted && output === ttsOutput)
  }

  return {
    get ttsOutput() {
      return ttsOutput
    },
    get blocked() {
      return blocked
    },
    choose: (output) => change(output, ''),
    blockTtsOutput: (sentence) => change(ttsOutput, sentence),
    checkDevice,
    async route(audio, stop) {
      try {
        await within(ROUTING_LIMIT, routeTo(ttsOutput, audio, stop), unanswered)
      } catch (error) {
        throw error instanceof TtsOutputError ? error : new TtsOutputError(unanswered)
      }
    },
    changed,
  }
}
