/** The page's own voice. Without it, the browser's reads. */
export interface PageVoice {
  read?(text: string): void
  stop?(): void
}

export type ReadingEnd = 'over' | 'failed' | 'no voice'

/** Reads one text at a time to the creator. */
export class ReadAloud {
  readonly #voice: PageVoice
  /** Another one for each text. */
  #reading: object | undefined

  constructor(voice: PageVoice) {
    this.#voice = voice
  }

  /** `ended` hears of the browser's voice alone, and not when it was stopped. */
  read(text: string, ended: (how: ReadingEnd) => void): void {
    this.stop()
    const reading = {}
    this.#reading = reading
    if (this.#voice.read) {
      this.#voice.read(text)
      return
    }
    const end = (how: ReadingEnd) => {
      if (reading !== this.#reading) return
      this.#reading = undefined
      ended(how)
    }
    if (!globalThis.speechSynthesis) {
      end('no voice')
      return
    }
    const utterance = new SpeechSynthesisUtterance(text)
    utterance.onend = () => end('over')
    utterance.onerror = () => end('failed')
    speechSynthesis.speak(utterance)
  }

  stop(): void {
    if (!this.#reading) return
    this.#reading = undefined
    this.#voice.stop?.()
    globalThis.speechSynthesis?.cancel()
  }
}
