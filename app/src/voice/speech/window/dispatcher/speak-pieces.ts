import { SPEECH_PIECE_PAUSE_MS, shapeSpeechPiece, speechPieceBytes } from '../../speech-piece-audio.ts'
import { TtsOutputError } from '../../tts-output.ts'
import type { Loudspeaker } from './loudspeaker.ts'

/** How the speaking of a message ended. After a failure nothing of the message is said again. */
export type Ending =
  | { how: 'spoken' | 'dropped' }
  /** The voice gave no sound; `interrupted`: the sound didn't play to its end; `unheard`: its output can't be used. */
  | { how: 'unprepared' | 'interrupted' | 'unheard'; error: unknown }

export type Sound = Uint8Array<ArrayBuffer>

/** Makes a piece ready to play as soon as the voice answers, so that nothing is left to do when its turn comes. */
export async function readySound(answer: Promise<ArrayLike<number>>, lastPiece: boolean): Promise<Sound> {
  return shapeSpeechPiece(speechPieceBytes(await answer), lastPiece ? 0 : SPEECH_PIECE_PAUSE_MS)
}

export interface PiecesToSpeak {
  pieces: readonly string[]
  /** The first piece's sound, where it was prepared ahead. */
  first?: Promise<Sound>
  prepare(piece: string): Promise<ArrayLike<number>>
  play: Loudspeaker
  /** Asked before each sound is played: a message can be taken back while its sound is being made. */
  wanted(): boolean
  /** The last piece is being heard, so the voice has nothing to do. */
  lastPlaying(): void
  stop: AbortSignal
}

/** Speaks a message piece by piece. While one piece is heard, the next one is made. */
export async function speakPieces(message: PiecesToSpeak): Promise<Ending> {
  const { pieces, play, wanted, lastPlaying, stop } = message
  const isLast = (index: number) => index === pieces.length - 1

  function prepare(index: number): Promise<Sound> {
    const sound = readySound(message.prepare(pieces[index]!), isLast(index))
    // A failure is handled when this piece is due; the message may end before that.
    sound.catch(() => {})
    return sound
  }

  let next = message.first ?? prepare(0)
  for (const index of pieces.keys()) {
    let sound: Sound
    try {
      sound = await next
    } catch (error) {
      return { how: 'unprepared', error }
    }
    if (stop.aborted || !wanted()) return { how: 'dropped' }
    if (!isLast(index)) next = prepare(index + 1)
    try {
      await play(sound, () => isLast(index) && lastPlaying(), stop)
    } catch (error) {
      return { how: error instanceof TtsOutputError ? 'unheard' : 'interrupted', error }
    }
  }
  return { how: 'spoken' }
}
