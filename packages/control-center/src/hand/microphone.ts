import type { ServerResponse } from 'node:http'

/** Where the program that stands in for Windows' speech recognizer asks what was said. */
export const HEARD = '/hand/heard'

/** As long as the real one waits for the first word. */
const SILENCE = 8000
/** How long somebody goes on saying the same until the assistant listens. */
const PATIENCE = 30_000

/** What the creator says, on its way from a person at the hand's page to the assistant on this computer. */
export class Microphone {
  #listener: ((words: string) => void) | undefined
  readonly #sentences = new Set<{ words: string; heard(done: boolean): void }>()

  /** Answers whether it was heard. */
  say(words: string): Promise<boolean> {
    const { promise, resolve } = Promise.withResolvers<boolean>()
    const sentence = { words, heard: resolve }
    this.#sentences.add(sentence)
    const late = setTimeout(() => resolve(false), PATIENCE)
    this.#deliver()
    return promise.finally(() => {
      clearTimeout(late)
      this.#sentences.delete(sentence)
    })
  }

  /** One turn: the next sentence, or nothing. Whoever hangs up has closed the microphone. */
  hear(response: ServerResponse): Promise<string> {
    const { promise, resolve } = Promise.withResolvers<string>()
    const silence = setTimeout(resolve, SILENCE, '')
    response.once('close', () => resolve(''))
    this.#listener = resolve
    this.#deliver()
    return promise.finally(() => {
      clearTimeout(silence)
      if (this.#listener === resolve) this.#listener = undefined
    })
  }

  #deliver(): void {
    const [sentence] = this.#sentences
    const listener = this.#listener
    if (!sentence || !listener) return
    this.#sentences.delete(sentence)
    this.#listener = undefined
    listener(sentence.words)
    sentence.heard(true)
  }
}
