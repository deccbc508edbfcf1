import type { RemovedViewer } from '../../../chat/chat-rules/removed-viewer.ts'

const MOST = 500
/** No card waits longer. */
const KEPT = 90_000

/** Whose cards the browser sources have to take back. */
export class RemovedViewers {
  #viewers: { viewer: RemovedViewer; until: number }[] = []

  add(viewer: RemovedViewer | undefined): void {
    if (viewer) this.#viewers = [...this.#viewers, { viewer, until: performance.now() + KEPT }].slice(-MOST)
  }

  latest(): RemovedViewer[] {
    this.#viewers = this.#viewers.filter(({ until }) => until > performance.now())
    return this.#viewers.map(({ viewer }) => viewer)
  }

  clear(): void {
    this.#viewers = []
  }
}
