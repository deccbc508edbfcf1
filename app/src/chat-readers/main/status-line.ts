import type { StatusBoard } from '../../core/main/index.ts'

/** Tells the window how the readers do. A push that fails is the window's trouble and never costs a reader anything. */
export class StatusLine {
  #failing = false
  readonly #status: StatusBoard

  constructor(status: StatusBoard) {
    this.#status = status
  }

  push(): void {
    try {
      this.#status.emit()
      this.#failing = false
    } catch {
      // Once until it works again, and without the error's text, which can hold what viewers wrote.
      if (!this.#failing) console.warn('The status of the chat readers could not be shown. Chat is still being read.')
      this.#failing = true
    }
  }

  say(sentence: string): void {
    this.#status.detail = sentence
    this.push()
  }

  /** Pushes the status, with another sentence where the line still shows this one. */
  replace(outdated: string, sentence: string): void {
    if (this.#status.detail === outdated) this.#status.detail = sentence
    this.push()
  }
}
