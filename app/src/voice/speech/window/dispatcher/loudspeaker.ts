import { playSpeechAudio } from './speech-audio.ts'
import type { SpeechOutput } from './speech-output.ts'

/** Plays one WAV file to its end; `playing` runs when it is first heard. */
export type Loudspeaker = (sound: Uint8Array<ArrayBuffer>, playing: () => void, stop: AbortSignal) => Promise<void>

/** Some systems move the sound of a lost device to another one and tell nobody, so it is looked for this often. */
const DEVICE_CHECK = 1000

export function createLoudspeaker(output: SpeechOutput): Loudspeaker {
  return async (sound, playing, stop) => {
    const address = URL.createObjectURL(new Blob([sound], { type: 'audio/wav' }))
    const audio = new Audio(address)
    const watch = setInterval(() => void output.checkDevice().catch(() => {}), DEVICE_CHECK)
    try {
      await output.route(audio, stop)
      if (!stop.aborted) await playSpeechAudio(audio, playing, stop)
    } finally {
      clearInterval(watch)
      // Whatever went wrong, this element is never heard again: a late start would speak over the next message.
      audio.pause()
      audio.removeAttribute('src')
      audio.load()
      URL.revokeObjectURL(address)
    }
  }
}
