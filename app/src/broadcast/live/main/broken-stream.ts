import { join } from 'node:path'
import type { Core } from '../../../base/core/main/index.ts'
import { record, text } from '../../../base/core/normalize.ts'
import type { BroadcastLiveStateEvent } from '../bridge.ts'

/** After a day nobody waits for the stream any more. */
const STALE_MS = 24 * 3600 * 1000

/**
 * Keeps written down that the stream is live, for as long as it is. Where the next run of the app finds that, a sudden
 * end took the stream along.
 */
export class BrokenStream {
  readonly #core: Core
  readonly #file: string
  #live = false
  /** Whose stream the run before this one has broken off. */
  #broken: Promise<string>
  #saved: Promise<unknown>

  constructor(core: Core) {
    this.#core = core
    this.#file = join(core.profile.userData, 'live-stream.json')
    this.#broken = this.#read()
    this.#saved = this.#broken
  }

  async #read(): Promise<string> {
    const { creatorId, since } = record((await this.#core.files.read(this.#file)).value)
    const age = Date.now() - Date.parse(text(since, 100))
    return age < STALE_MS ? text(creatorId, Infinity) : ''
  }

  follow({ live, creatorId }: Pick<BroadcastLiveStateEvent, 'live' | 'creatorId'>): void {
    if (live === this.#live) return
    this.#live = live
    const { files } = this.#core
    this.#save(() =>
      live ? files.write(this.#file, { creatorId, since: new Date().toISOString() }) : files.remove(this.#file),
    )
  }

  async isOf(creatorId: string): Promise<boolean> {
    return creatorId !== '' && (await this.#broken) === creatorId
  }

  /** Its creator knows. */
  seen(): void {
    if (!this.#live) this.#save(() => this.#core.files.remove(this.#file))
  }

  /** Before the app ends: what is written down is true. */
  async settled(): Promise<void> {
    await this.#saved
  }

  #save(work: () => Promise<void>): void {
    // Without it a creator only hears less of what went wrong.
    this.#saved = this.#saved.then(work).catch(() => {})
    this.#broken = Promise.resolve('')
  }
}
