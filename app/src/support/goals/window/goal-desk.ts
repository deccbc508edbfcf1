import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { StatusLine } from '../../../base/page-tools/window/index.ts'

export interface GoalDeskOptions<Status, Control> {
  /** Empty while the computer isn't paired. */
  creator(): string
  load(creatorId: string): Promise<Status>
  send(creatorId: string, control: Control): Promise<Status>
  /** What the creator reads when they can't be loaded. */
  unavailable: string
}

/** Goals as the window knows them, and the one road on which they are changed. */
export class GoalDesk<Status extends { creatorId: string }, Control> {
  /** Nothing until they have loaded for the creator in force. */
  status: Status | undefined
  busy = false
  /** Why they couldn't be loaded. */
  trouble = ''
  readonly #options: GoalDeskOptions<Status, Control>
  readonly #listeners: (() => void)[] = []
  /** Another one for each creator, so that a late answer finds nobody waiting. */
  #visit = {}

  constructor(options: GoalDeskOptions<Status, Control>) {
    this.#options = options
  }

  get creator(): string {
    return this.#options.creator()
  }

  /** Runs now, and with every change. */
  draws(draw: () => void): void {
    this.#listeners.push(draw)
    draw()
  }

  take(status: Status): void {
    if (status.creatorId !== this.creator) return
    this.status = status
    this.trouble = ''
    this.#draw()
  }

  creatorChanged(): void {
    this.#visit = {}
    this.status = undefined
    this.busy = false
    this.trouble = ''
    this.#draw()
    void this.load()
  }

  async load(): Promise<void> {
    const { creator } = this
    const visit = this.#visit
    if (!creator) return
    try {
      this.take(await this.#options.load(creator))
    } catch (error) {
      if (visit !== this.#visit) return
      this.trouble = friendlyBridgeError(error, this.#options.unavailable)
      this.#draw()
    }
  }

  /** Changes them, and answers how they are then. Throws the sentence that says why not. */
  async send(control: Control): Promise<Status> {
    const visit = this.#visit
    if (this.busy) throw new Error('Another change is still being saved. Try again in a moment.')
    this.busy = true
    this.#draw()
    try {
      const status = await this.#options.send(this.creator, control)
      if (visit !== this.#visit) throw new Error('Your account changed.')
      this.status = status
      return status
    } finally {
      if (visit === this.#visit) {
        this.busy = false
        this.#draw()
      }
    }
  }

  /** The same for a button: the line says how it went. */
  async press(control: Control, line: StatusLine, words: string, notDone: string): Promise<void> {
    const visit = this.#visit
    line.say('')
    try {
      await this.send(control)
      line.say(words, 'good')
    } catch (error) {
      if (visit === this.#visit) line.say(friendlyBridgeError(error, notDone), 'bad')
    }
  }

  #draw(): void {
    for (const draw of this.#listeners) draw()
  }
}
