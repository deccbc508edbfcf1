import type { DevtoolsSession } from '../chromium/devtools.ts'
import type { Surface } from '../chromium/virtual-screen.ts'
import type { DistantPicture } from '../native-image.ts'

const FASTEST = 60

/** One picture on the way at a time: with more, Chromium now and then forgets the last one. */
const CAST = { format: 'png', sendLastFrame: true, maxFramesInFlight: 1 } as const

/** Chromium refuses to begin while one page takes another's place. */
const TRY_AGAIN = 50
const MOST_TRIES = 200

/** Chromium doesn't draw with even pauses, and what comes a little early need not wait. */
const EARLY = 6

export type PictureListener = (png: string) => void

/** Whoever makes the pictures of a page: one for every change, none while nothing changes. */
export interface Painter {
  frameRate: number
  run(wished: boolean): void
  /** Paints once more, also because the page has another size. */
  renew(): void
}

/** The pictures of a page that nobody sees directly, as Chromium sends them. */
export class Pictures implements Painter {
  frameRate = FASTEST
  readonly #page: DevtoolsSession
  #running = false
  /** Rises with every order, so that an older one is not tried again. */
  #order = 0

  constructor(page: DevtoolsSession, listener: PictureListener) {
    this.#page = page
    page.on('Page.screencastFrame', ({ data, sessionId }) => {
      // Chromium sends the next picture when this one is acknowledged.
      const pause = this.frameRate < FASTEST ? 1000 / this.frameRate : 0
      setTimeout(() => page.tell('Page.screencastFrameAck', { sessionId }), pause)
      if (this.#running) listener(data)
    })
  }

  run(wished: boolean): void {
    if (wished === this.#running) return
    this.#running = wished
    this.#order += 1
    if (wished) void this.#begin(this.#order)
    else this.#page.tell('Page.stopScreencast')
  }

  /** The page has another size. Chromium draws that for certain only for somebody who begins to look. */
  renew(): void {
    if (!this.#running) return
    this.run(false)
    this.run(true)
  }

  async #begin(order: number): Promise<void> {
    for (let tries = 0; tries < MOST_TRIES && order === this.#order; tries += 1) {
      const begun = this.#page.send('Page.startScreencast', CAST).then(
        () => true,
        () => false,
      )
      if (await begun) return
      await new Promise((resolve) => setTimeout(resolve, TRY_AGAIN))
    }
  }
}

/** The pictures of a page on a virtual screen, read as they stand there. */
export class SurfacePictures implements Painter {
  frameRate = FASTEST
  readonly #surface: Surface
  readonly #listener: (picture: DistantPicture) => void
  #running = false
  #last = Number.NEGATIVE_INFINITY
  #next: NodeJS.Timeout | undefined

  constructor(surface: Surface, listener: (picture: DistantPicture) => void) {
    this.#surface = surface
    this.#listener = listener
    surface.changed = () => this.renew()
  }

  run(wished: boolean): void {
    this.#running = wished
    if (wished) this.renew()
  }

  renew(): void {
    if (this.#next) return
    const pause = this.#last + 1000 / this.frameRate - performance.now()
    if (pause > EARLY) this.#next = setTimeout(() => this.#paint(), pause)
    else this.#paint()
  }

  #paint(): void {
    this.#next = undefined
    if (!this.#running) return
    this.#last = performance.now()
    this.#listener(this.#surface.picture())
  }
}
