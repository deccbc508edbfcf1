/** A question in the page: a message with buttons, or a file's name to write. */
export interface Box {
  title: string
  message: string
  detail: string
  buttons: string[]
  /** What closing it without an answer presses. */
  cancelId: number
  /** The text to begin with, where the person is to write one. */
  text?: string
}

export interface BoxAnswer {
  button: number
  text: string
}
