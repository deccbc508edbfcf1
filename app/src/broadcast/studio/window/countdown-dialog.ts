import { createButton, element, setText, show } from '../../../base/page-tools/window/index.ts'

export interface CountdownWords {
  title: string
  text: string
  state: string
}

/** The ten seconds in which a creator can change their mind, and what follows them until something is sent. */
export class CountdownDialog {
  readonly root: HTMLDialogElement
  readonly #title = element('h2', { id: 'broadcastCountdownTitle' })
  readonly #text = element('p', { class: 'help', id: 'broadcastCountdownText' })
  readonly #seconds = element('p', { class: 'broadcastCountdownSeconds', 'aria-hidden': 'true' })
  readonly #state = element('p', { class: 'statusLine', role: 'status' })

  constructor(cancel: () => void) {
    const button = createButton('Cancel, stay offline', 'primary', cancel, { autofocus: true })
    button.classList.add('hurried')
    this.root = element(
      'dialog',
      {
        id: 'broadcastCountdown',
        'aria-labelledby': this.#title.id,
        'aria-describedby': this.#text.id,
      },
      this.#title,
      this.#seconds,
      this.#text,
      this.#state,
      element('div', { class: 'dialogActions' }, button),
    )
    // Also Escape: no start may wait that nobody sees.
    this.root.addEventListener('close', cancel)
  }

  say({ title, text, state }: CountdownWords): void {
    setText(this.#title, title)
    setText(this.#text, text)
    setText(this.#state, state)
    // Said once is enough.
    show(this.#state, !text.includes(state))
  }

  /** Nothing takes the figure away. */
  count(seconds: number | undefined): void {
    show(this.#seconds, seconds !== undefined)
    if (seconds !== undefined) setText(this.#seconds, String(seconds))
  }

  open(): void {
    if (!this.root.open) this.root.showModal()
  }

  close(): void {
    if (this.root.open) this.root.close()
  }
}
