import { SPEECH_PIECE_PAUSE_MS, shapeSpeechPiece, speechPieceBytes } from '../../speech-piece-audio.ts'
import { TtsOutputError } from '../../tts-output.ts'
import type { Loudspeaker } from './loudspeaker.ts'

/** How the speaking of a message ended. After a failure nothing of the message is said again. */
export type Ending =
  | { how: 'spoken' | 'dropped' }
  /** The voice gave no sound; `interrupted`: the sound didn't play to its end; `unheard`: its output can't be used. */
  | { how: 'unprepared' | 'interrupted' | 'unheard'; error: unknown }

export interface PiecesToSpeak {
  pieces: readonly string[]
  /** The first piece's sound, where it was prepared ahead. */
  first?: Promise<ArrayLike<number>>
  prepare(piece: string): Promise<ArrayLike<number>>
  play: Loudspeaker
  /** Asked whenever a sound is ready: the message's matter may be gone by then. */
  wanted(): boolean
  /** The last piece is being heard, so the voice has nothing to do. */
  lastPlaying(): void
  stop: AbortSignal
}

/** Speaks a message piece by piece. While one piece is heard, the next one is made. */
export async function speakPieces(message: PiecesToSpeak): Promise<Ending> {
  const { pieces, prepare, play, wanted, lastPlaying, stop } = message
  let next = message.first ?? prepareQuietly(pieces[0]!)

  function prepareQuietly(piece: string): Promise<ArrayLike<number>> {
    const sound = prepare(piece)
    // Its failure counts when its turn comes; a message that ends before never asks for it.
    sound.catch(() => {})
    return sound
  }

  for (const index of pieces.keys()) {
    const last = index === pieces.length - 1
    let sound: Uint8Array<ArrayBuffer>
    try {
      sound = shapeSpeechPiece(speechPieceBytes(await next), last ? 0 : SPEECH_PIECE_PAUSE_MS)
    } catch (error) {
      return { how: 'unprepared', error }
    }
    if (stop.aborted || !wanted()) return { how: 'dropped' }
    if (!last) next = prepareQuietly(pieces[index + 1]!)
    try {
      await play(sound, () => last && lastPlaying(), stop)
    } catch (error) {
      return { how: error instanceof TtsOutputError ? 'unheard' : 'interrupted', error }
    }
  }
  return { how: 'spoken' }
}
