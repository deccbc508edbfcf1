import { createInterface } from 'node:readline'
import type { ChildProgram } from '../../../base/core/main/index.ts'
import { label } from '../../../base/core/normalize.ts'
import { ALREADY_LISTENING, LISTENING_ABORTED, NOTHING_HEARD } from '../listening-texts.ts'

/** From the request to the answer, the start of the recognizer included. */
const LONGEST_TURN = 22_000
const LONGEST_SENTENCE = 1000

const LATE = 'Microphone recognition timed out. Please try again.'
const ENDED = 'Microphone recognition stopped. Please try again.'
const NOT_STARTED = 'Could not start Windows microphone recognition.'

export const recognizerPipes = ['reads', 'writes', 'closed'] as const
export type Recognizer = Pick<ChildProgram<typeof recognizerPipes>, 'pipes' | 'closed' | 'kill'>

interface Turn {
  conversational: boolean
  limit: ReturnType<typeof setTimeout>
  succeed(text: string): void
  fail(sentence: string): void
}

const decode = (payload: string) => label(Buffer.from(payload, 'base64').toString(), LONGEST_SENTENCE)

/**
 * Turns one stretch of speech into one line of text. The recognizer is a program that stays loaded between turns; after
 * any failure the next turn starts another one.
 *
 *     here       LISTEN or CONVERSE: one turn
 *     recognizer READY once, then for each turn TEXT:base64 or ERROR:base64
 */
export class SystemListener {
  readonly #launch: () => Recognizer
  #recognizer: Recognizer | undefined
  #ready = false
  #turn: Turn | undefined

  constructor(launch: () => Recognizer) {
    this.#launch = launch
  }

  /** Answers what was said, never an empty text. */
  listen(conversational = false): Promise<string> {
    if (this.#turn) return Promise.reject(new Error(ALREADY_LISTENING))
    const { promise, resolve, reject } = Promise.withResolvers<string>()
    this.#turn = {
      conversational,
      limit: setTimeout(() => this.stop(LATE), LONGEST_TURN),
      succeed: resolve,
      fail: (sentence) => reject(new Error(sentence)),
    }
    if (!this.#recognizer) this.#start()
    else if (this.#ready) this.#ask()
    return promise
  }

  /** Closes the microphone at once, also in the middle of a sentence. */
  stop(sentence = LISTENING_ABORTED): void {
    const recognizer = this.#recognizer
    this.#recognizer = undefined
    this.#ready = false
    this.#endTurn()?.fail(sentence)
    recognizer?.kill()
  }

  #start(): void {
    try {
      const recognizer = this.#launch()
      this.#recognizer = recognizer
      const isCurrent = () => this.#recognizer === recognizer
      createInterface({ input: recognizer.pipes[1] }).on('line', (line) => isCurrent() && this.#hear(line))
      recognizer.closed.then(({ fault }) => isCurrent() && this.stop(fault ? NOT_STARTED : ENDED))
    } catch {
      this.stop('Could not start microphone recognition.')
    }
  }

  #hear(line: string): void {
    const [word, payload = ''] = line.trimEnd().split(':', 2)
    if (line.trimEnd() === 'READY') {
      this.#ready = true
      if (this.#turn) this.#ask()
    }
    if (word === 'ERROR') this.stop(decode(payload) || ENDED)
    if (word !== 'TEXT' || !this.#ready) return
    const turn = this.#endTurn()
    const text = decode(payload)
    if (text) turn?.succeed(text)
    else turn?.fail(NOTHING_HEARD)
  }

  #ask(): void {
    this.#recognizer?.pipes[0].write(this.#turn?.conversational ? 'CONVERSE\n' : 'LISTEN\n')
  }

  #endTurn(): Turn | undefined {
    const turn = this.#turn
    this.#turn = undefined
    clearTimeout(turn?.limit)
    return turn
  }
}
