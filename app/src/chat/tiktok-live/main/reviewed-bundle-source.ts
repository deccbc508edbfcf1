import { join } from 'node:path'
import { boundedText, type Core } from '../../../base/core/main/index.ts'
import type { BundleDriver } from '../page-bridge.ts'
import { parseReviewedBundleList, type ReviewedBundleList } from '../reviewed-bundles.ts'

const MINUTE = 60_000
const REFRESH_PAUSE = 240 * MINUTE
const RETRY_PAUSE = 30 * MINUTE
const ANSWER_LIMIT = 10_000
const LARGEST = 65_536

const tooLarge = () => new Error('The list of reviewed bundles is too large.')

/** The bundles of TikTok's page that were reviewed, as the service lists them; the last list outlives the run. */
export class ReviewedBundles {
  readonly #core: Core
  readonly #path: string
  readonly #fetch: typeof fetch
  /** What the reader knows already. */
  readonly #builtIn: () => Promise<readonly BundleDriver[]>
  #known: readonly BundleDriver[] = []
  #list: ReviewedBundleList | undefined
  #next = Number.NEGATIVE_INFINITY
  #asking: Promise<boolean> | undefined
  #loaded: Promise<void> | undefined

  constructor(core: Core, builtIn: () => Promise<readonly BundleDriver[]>, request: typeof fetch = fetch) {
    this.#core = core
    this.#builtIn = builtIn
    this.#fetch = request
    this.#path = join(core.profile.userData, 'tiktok-reviewed-bundles.json')
  }

  get bundles(): readonly BundleDriver[] {
    const added = (this.#list?.entries ?? []).filter(({ path }) => this.#known.every((known) => known.path !== path))
    return [...this.#known, ...added.map(({ path, actor }) => ({ path, actor }))]
  }

  /** Asks the service unless it was asked lately; answers whether a new list is in force. */
  refresh(): Promise<boolean> {
    if (this.#asking) return this.#asking
    if (performance.now() < this.#next) return Promise.resolve(false)
    this.#next = performance.now() + RETRY_PAUSE
    this.#asking = this.#ask()
      .catch(() => false)
      .finally(() => {
        this.#asking = undefined
      })
    return this.#asking
  }

  async #ask(): Promise<boolean> {
    this.#loaded ??= this.#load()
    await this.#loaded
    const response = await this.#fetch(`${this.#core.apiBase}/api/desktop/tiktok-reviewed-bundles`, {
      headers: { accept: 'application/json' },
      redirect: 'error',
      signal: AbortSignal.timeout(ANSWER_LIMIT),
    })
    const list = response.ok
      ? parseReviewedBundleList(JSON.parse(await boundedText(response, LARGEST, tooLarge)), this.#known)
      : undefined
    if (!list) return false
    // An empty list too: a bundle that the service takes back must not be used any more.
    this.#list = list
    this.#next = performance.now() + REFRESH_PAUSE
    await this.#core.files.writeCompact(this.#path, list).catch(() => {})
    return true
  }

  async #load(): Promise<void> {
    this.#known = await this.#builtIn()
    const { value } = await this.#core.files.read(this.#path).catch(() => ({ value: undefined }))
    this.#list ??= parseReviewedBundleList(value, this.#known)
  }
}
