import { friendlyBridgeError } from '../../core/bridge-error.ts'

export interface CreatorDeskOptions<State, Action> {
  /** Empty while nobody is connected. */
  creator(): string
  load(creatorId: string): Promise<State>
  act(creatorId: string, action: Action): Promise<State>
  /** What the creator reads after a failure that has no sentence of its own. */
  notLoaded: string
  notDone: string
}

/**
 * Something of the creator's that runs in the main process, as the window knows it. There is one action at a time, and
 * nothing is ever sent a second time by itself. Answers that come too late, for an earlier creator or from before an
 * action, change nothing.
 */
export class CreatorDesk<State, Action> {
  /** Nothing until it is known for this creator. */
  state: State | undefined
  busy = false
  /** The last answer is missing, so nobody knows whether `state` still holds. */
  unsure = false
  /** Why the last action wasn't done, or the state isn't known. */
  trouble = ''
  readonly #options: CreatorDeskOptions<State, Action>
  readonly #listeners: (() => void)[] = []
  /** Another one for each creator. */
  #visit = {}
  #loading = false
  /** Rises with everything that is newer than a reading under way. */
  #news = 0
  #ofAction = false

  constructor(options: CreatorDeskOptions<State, Action>) {
    this.#options = options
  }

  get creator(): string {
    return this.#options.creator()
  }

  /** Whether something can be pressed. */
  get ready(): boolean {
    return this.creator !== '' && this.state !== undefined && !this.busy && !this.unsure
  }

  /** Runs now, and with every change. */
  draws(draw: () => void): void {
    this.#listeners.push(draw)
    draw()
  }

  creatorChanged(): void {
    this.#visit = {}
    this.state = undefined
    this.busy = false
    this.#loading = false
    this.#fail('')
    this.#draw()
  }

  /** Takes what the main process tells by itself. */
  take(state: State): void {
    this.#news += 1
    this.state = state
    this.#draw()
  }

  async load(): Promise<void> {
    const { creator } = this
    if (!creator || this.busy || this.#loading) return
    const [visit, news] = [this.#visit, this.#news]
    const isCurrent = () => visit === this.#visit && news === this.#news
    this.#loading = true
    try {
      const state = await this.#options.load(creator)
      if (!isCurrent()) return
      this.state = state
      this.unsure = false
      // What an action failed of is read until the next one.
      if (!this.#ofAction) this.trouble = ''
    } catch (error) {
      if (isCurrent()) this.#fail(friendlyBridgeError(error, this.#options.notLoaded))
    } finally {
      if (visit === this.#visit) {
        this.#loading = false
        this.#draw()
      }
    }
  }

  /** Answers how it stands then; nothing when that isn't known, which `trouble` explains. */
  async act(action: Action): Promise<State | undefined> {
    if (!this.creator || this.busy) return undefined
    const visit = this.#visit
    this.trouble = ''
    this.#ofAction = false
    try {
      return await this.change(action)
    } catch (error) {
      if (visit === this.#visit) this.#fail(friendlyBridgeError(error, this.#options.notDone), true)
      this.#draw()
      return undefined
    }
  }

  /** The same for a form or a button that says itself how it went: throws why it wasn't done. */
  async change(action: Action): Promise<State> {
    if (this.busy) throw new Error('Another change is still being saved. Try again in a moment.')
    const visit = this.#visit
    this.#news += 1
    this.busy = true
    this.#draw()
    try {
      const state = await this.#options.act(this.creator, action)
      if (visit !== this.#visit) throw new Error('Your account changed.')
      this.state = state
      this.unsure = false
      return state
    } finally {
      if (visit === this.#visit) {
        this.busy = false
        this.#draw()
      }
    }
  }

  #fail(trouble: string, ofAction = false): void {
    this.trouble = trouble
    this.unsure = trouble !== ''
    this.#ofAction = ofAction
  }

  /** Something beside it has changed, such as a switch. */
  redraw(): void {
    this.#draw()
  }

  #draw(): void {
    for (const draw of this.#listeners) draw()
  }
}
