import type { ClipAnswer } from '../../../evening/streaming-software/bridge.ts'
import { voiceClipTitle } from '../clip-voice.ts'

const NO_CLIP = 'I could not create a clip. Check Voice Clipping under Voice & Responses → Microphone & Commands.'

export type CreateClip = (title?: string) => Promise<ClipAnswer>

/** Saves the moment under the title that was said, and answers what to say about it. Never fails. */
export async function clipByVoice(sentence: string, createUniversalClip: CreateClip): Promise<string> {
  try {
    const { results } = await createUniversalClip(voiceClipTitle(sentence))
    const targets = results.filter(({ ok }) => ok).map(({ target }) => target)
    return targets.length > 0 ? `I saved the moment using ${targets.join(' and ')}.` : NO_CLIP
  } catch {
    return NO_CLIP
  }
}
