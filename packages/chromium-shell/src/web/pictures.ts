import type { DevtoolsSession } from '../chromium/devtools.ts'

const FASTEST = 60

/** One picture on the way at a time: with more, Chromium now and then forgets the last one. */
const CAST = { format: 'png', sendLastFrame: true, maxFramesInFlight: 1 } as const

/** Chromium refuses to begin while one page takes another's place. */
const TRY_AGAIN = 50
const MOST_TRIES = 200

export type PictureListener = (png: string) => void

/** The pictures of a page that nobody sees directly: one for every change, none while nothing changes. */
export class Pictures {
  frameRate = FASTEST
  readonly #session: Promise<DevtoolsSession>
  #running = false
  /** Rises with every order, so that an older one is not tried again. */
  #order = 0

  constructor(session: Promise<DevtoolsSession>, listener: PictureListener) {
    this.#session = session
    this.#tell((page) => {
      page.on('Page.screencastFrame', ({ data, sessionId }) => {
        // Chromium sends the next picture when this one is acknowledged.
        const pause = this.frameRate < FASTEST ? 1000 / this.frameRate : 0
        setTimeout(() => page.tell('Page.screencastFrameAck', { sessionId }), pause)
        if (this.#running) listener(data)
      })
    })
  }

  run(wished: boolean): void {
    if (wished === this.#running) return
    this.#running = wished
    this.#order += 1
    const order = this.#order
    this.#tell((page) => {
      if (wished) void this.#begin(page, order)
      else page.tell('Page.stopScreencast')
    })
  }

  /** The page has another size. Chromium draws that for certain only for somebody who begins to look. */
  renew(): void {
    if (!this.#running) return
    this.run(false)
    this.run(true)
  }

  async #begin(page: DevtoolsSession, order: number): Promise<void> {
    for (let tries = 0; tries < MOST_TRIES && order === this.#order; tries += 1) {
      const begun = page.send('Page.startScreencast', CAST).then(
        () => true,
        () => false,
      )
      if (await begun) return
      await new Promise((resolve) => setTimeout(resolve, TRY_AGAIN))
    }
  }

  #tell(order: (page: DevtoolsSession) => void): void {
    this.#session.then(order).catch(() => {})
  }
}
