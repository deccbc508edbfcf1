import { join } from 'node:path'
import type { Core } from '../../../base/core/main/index.ts'
import { record, text } from '../../../base/core/normalize.ts'
import type { BroadcastLiveStateEvent, EarlierBroadcast } from '../bridge.ts'

const MINUTE = 60_000
/** After a day nobody waits for a stream that broke off. */
const BROKEN_FOR = 24 * 60 * MINUTE
/** Platforms call a stream live for a while after its end. */
const OVER_FOR = 10 * MINUTE

interface Written {
  creatorId: string
  /** It ended in order, at `since`; else it was live from then on. */
  over: boolean
  since: number
}

/**
 * Keeps written down whether the stream is live, or when it ended. Where the next run of the app finds one that is live, a
 * sudden end took it along.
 */
export class EarlierStream {
  readonly #core: Core
  readonly #file: string
  #live = false
  /** Whose stream the run before this one has sent last. */
  #earlier: Promise<Written | undefined>
  #saved: Promise<unknown>

  constructor(core: Core) {
    this.#core = core
    this.#file = join(core.profile.userData, 'live-stream.json')
    this.#earlier = this.#read()
    this.#saved = this.#earlier
  }

  async #read(): Promise<Written> {
    const { creatorId, since, over } = record((await this.#core.files.read(this.#file)).value)
    return { creatorId: text(creatorId, Infinity), over: over === true, since: Date.parse(text(since, 100)) }
  }

  follow({ live, creatorId }: Pick<BroadcastLiveStateEvent, 'live' | 'creatorId'>): void {
    if (live === this.#live) return
    this.#live = live
    this.#save(() => this.#core.files.write(this.#file, { creatorId, over: !live, since: new Date().toISOString() }))
  }

  async of(creatorId: string): Promise<EarlierBroadcast> {
    const earlier = await this.#earlier
    if (!creatorId || earlier?.creatorId !== creatorId) return 'none'
    const { over, since } = earlier
    if (!(Date.now() - since < (over ? OVER_FOR : BROKEN_FOR))) return 'none'
    return over ? 'over' : 'broken'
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
    this.#earlier = Promise.resolve(undefined)
  }
}
