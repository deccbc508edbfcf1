import type { DevtoolsSession } from '../chromium/devtools.ts'

export type PictureListener = (png: string) => void

/** The pictures of a page that nobody sees directly: one for every change, none while nothing changes. */
export class Pictures {
  readonly #session: DevtoolsSession
  readonly #listener: PictureListener
  #running = false

  constructor(session: DevtoolsSession, listener: PictureListener) {
    this.#session = session
    this.#listener = listener
    session.on('Page.screencastFrame', ({ data, sessionId }) => {
      session.tell('Page.screencastFrameAck', { sessionId })
      if (this.#running) this.#listener(data)
    })
  }

  show(visible: boolean): void {
    if (visible === this.#running) return
    this.#running = visible
    if (visible) this.#session.tell('Page.startScreencast', { format: 'png', sendLastFrame: true })
    else this.#session.tell('Page.stopScreencast')
  }
}
