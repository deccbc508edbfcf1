import type { ClipAnswer } from '../../../evening/streaming-software/bridge.ts'
import { savedMoment } from '../clip-voice.ts'

const NO_CLIP = 'I could not create a clip. Check Voice Clipping under Voice & Responses → Microphone & Commands.'

export type CreateClip = (title?: string) => Promise<ClipAnswer>

/** Saves the moment, and answers what to say about it. Never fails. */
export async function saveSpokenClip(title: string, createUniversalClip: CreateClip): Promise<string> {
  try {
    const { results } = await createUniversalClip(title)
    return savedMoment(results) || NO_CLIP
  } catch {
    return NO_CLIP
  }
}
