import type { StatusView } from '../../../base/window-shell/window/index.ts'
import type { SpeechQueueItem } from '../../speech/speech-queue.ts'
import type { Speech } from '../../speech/window/index.ts'

/** Says a sentence in the creator's voice. */
export type PreviewVoice = (text?: string) => void

const isPreview = (item: SpeechQueueItem | undefined) => item?.kind === 'preview'

/** A sample of the voice, not an event of the stream: no filter and no pause of chat applies to it. One at a time. */
export function createVoicePreview(
  speech: Pick<Speech, 'activeSpeech' | 'speechQueue' | 'queueSpeech'>,
  status: Pick<StatusView, 'current'>,
): PreviewVoice {
  return (text = 'This is how your desktop Tavrin will sound.') => {
    if (isPreview(speech.activeSpeech) || speech.speechQueue.some(isPreview)) return
    const profile = { ...status.current?.tavrinProfile, chatCooldownSeconds: 0 }
    speech.queueSpeech({ text, kind: 'preview', priority: true, queuedAt: performance.now(), profile })
  }
}
