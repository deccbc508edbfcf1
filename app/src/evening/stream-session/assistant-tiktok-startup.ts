import { isTikTokHandle } from '../../chat/chat-readers/chat-platforms.ts'

export interface TikTokStartupOptions {
  /** Starts the TikTok reader for this creator. */
  start(owner: string): Promise<void>
  failed(owner: string, error: unknown): void
}

export interface TikTokStartupInput {
  owner: string
  /** The Dazivo Dirududov is on. */
  requested: boolean
  paired: boolean
  source?: string
  handle?: string
  /** TikTok is being read. */
  active: boolean
  /** A start or end is under way that decides about TikTok itself. */
  changing: boolean
}

/**
 * Starts the TikTok reader when its channel is saved while a session already runs. It tries each handle once a session,
 * and never undoes a stop.
 */
export class AssistantTikTokStartup {
  readonly #options: TikTokStartupOptions
  readonly #attempted = new Set<string>()
  #owner = ''
  #suppressed = false
  /** Rises with each session, so that an older one's failure isn't shown in the next. */
  #session = 0
  #starting = 0

  constructor(options: TikTokStartupOptions) {
    this.#options = options
  }

  get pending(): boolean {
    return this.#starting > 0
  }

  /** The creator stopped TikTok; it stays off for this session. */
  suppress(): void {
    this.#suppressed = true
  }

  async sync(input: TikTokStartupInput): Promise<void> {
    const { owner, requested, handle = '' } = input
    if (owner !== this.#owner || !requested) this.#begin(owner)
    if (!this.#wanted(input) || this.#attempted.has(handle.toLowerCase())) return
    this.#attempted.add(handle.toLowerCase())
    await this.#start(owner)
  }

  #begin(owner: string): void {
    this.#owner = owner
    this.#attempted.clear()
    this.#suppressed = false
    this.#session += 1
  }

  #wanted({ owner, requested, paired, source, handle, active, changing }: TikTokStartupInput): boolean {
    if (!requested || !paired || !owner || source !== 'direct' || !isTikTokHandle(handle)) return false
    return !active && !changing && !this.#suppressed
  }

  async #start(owner: string): Promise<void> {
    const session = this.#session
    this.#starting += 1
    try {
      await this.#options.start(owner)
    } catch (error) {
      if (!this.#suppressed && session === this.#session) this.#options.failed(owner, error)
    } finally {
      this.#starting -= 1
    }
  }
}
