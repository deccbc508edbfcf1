import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { isRecord } from '../../../base/core/normalize.ts'
import { allowUnless, readingTime, type StateName } from '../../../base/page-tools/window/index.ts'
import type { Done, StreamTool, ToolDesk } from './stream-tool.ts'

const texts = {
  notConnected: 'Connect a creator profile to use stream controls.',
  working: 'Working…',
  notLoaded: 'Could not load this tool. It will try again shortly.',
  failed: 'That did not complete. Check the tool and try again.',
}

interface Said {
  sentence: string
  state: StateName
  /** It tells of the last reading, so the next one that works takes it back. */
  ofLoading?: boolean
  /** A press has failed. From then on, a reading that works takes that back as well. */
  heldUntil?: number
  /** Why this control can't be used, which is true only until it can. */
  hinders?: HTMLElement
}

const silence: Said = { sentence: '', state: 'quiet' }

export interface ToolSurroundings {
  creator(): string
  /** Whether the creator has the feature switched on. */
  isOn(): boolean
  changed(): void
}

function belongsTo(state: unknown, creatorId: string): boolean {
  return !isRecord(state) || state.creatorId === undefined || state.creatorId === creatorId
}

/** See `ToolDesk`. Answers that come too late, for an earlier creator or from before a press, change nothing. */
export class TileDesk<State> implements ToolDesk<State> {
  state: State | undefined
  said = silence
  readonly #tool: Pick<StreamTool<State>, 'load' | 'waiting'>
  readonly #around: ToolSurroundings
  #busy = false
  #loading = false
  /** Another one for each creator. */
  #visit = {}
  /** Rises with everything that is newer than a reading under way. */
  #news = 0

  constructor(tool: Pick<StreamTool<State>, 'load' | 'waiting'>, around: ToolSurroundings) {
    this.#tool = tool
    this.#around = around
  }

  get creator(): string {
    return this.#around.creator()
  }

  get usable(): boolean {
    return this.creator !== '' && this.#around.isOn()
  }

  /** A press is being answered. */
  get busy(): boolean {
    return this.#busy
  }

  take(state: State): void {
    if (!belongsTo(state, this.creator)) return
    this.#news += 1
    this.state = state
    this.#around.changed()
  }

  async load(): Promise<void> {
    if (!this.usable || this.#busy || this.#loading) return
    const [visit, news, { creator }] = [this.#visit, this.#news, this]
    this.#loading = true
    try {
      const state = await this.#tool.load(creator)
      if (visit !== this.#visit || news !== this.#news || !belongsTo(state, creator)) return
      this.state = state
      const { ofLoading, heldUntil = Number.POSITIVE_INFINITY } = this.said
      if (ofLoading || performance.now() > heldUntil) this.said = silence
    } catch (error) {
      if (visit !== this.#visit || news !== this.#news) return
      // What came of a press says more, and nobody has read it yet.
      if (this.said.sentence && !this.said.ofLoading) return
      this.said = { sentence: friendlyBridgeError(error, texts.notLoaded), state: 'waiting', ofLoading: true }
    } finally {
      if (visit === this.#visit) {
        this.#loading = false
        this.#around.changed()
      }
    }
  }

  async act(deed: (creatorId: string) => Promise<Done<State>>): Promise<void> {
    if (!this.usable || this.#busy) return
    const visit = this.#visit
    this.#news += 1
    this.#busy = true
    this.#say({ sentence: texts.working, state: 'quiet' })
    let told = false
    try {
      const { said, state } = await deed(this.creator)
      if (visit !== this.#visit) return
      told = state !== undefined
      if (state !== undefined) this.take(state)
      this.#say({ sentence: said, state: 'good' })
    } catch (error) {
      const sentence = friendlyBridgeError(error, texts.failed)
      const heldUntil = performance.now() + readingTime(sentence)
      if (visit === this.#visit) this.#say({ sentence, state: 'bad', heldUntil })
    } finally {
      if (visit === this.#visit) {
        this.#busy = false
        this.#around.changed()
        if (!told) void this.load()
      }
    }
  }

  say(sentence: string): void {
    this.#say({ sentence, state: 'waiting' })
  }

  /** Tells somebody who came for this control why it can't be used, unless the tool has just said what to do. */
  explain(control: HTMLElement, state: StateName): void {
    if (control.title && !this.said.sentence) this.#say({ sentence: control.title, state, hinders: control })
  }

  allow(control: HTMLElement, reason = '', needs: 'state' | 'nothing' = 'state'): void {
    const hindrance = this.#hindrance(needs) || reason
    if (this.said.hinders === control && this.said.sentence !== hindrance) this.said = silence
    allowUnless(control, hindrance)
  }

  creatorChanged(): void {
    this.#visit = {}
    this.#busy = false
    this.#loading = false
    this.state = undefined
    this.said = silence
  }

  #hindrance(needs: 'state' | 'nothing'): string {
    if (!this.creator) return texts.notConnected
    if (this.#busy) return texts.working
    return needs === 'state' && this.state === undefined ? this.#tool.waiting : ''
  }

  #say(said: Said): void {
    this.said = said
    this.#around.changed()
    if (said.state !== 'good' && !said.hinders) return
    setTimeout(() => {
      if (this.said !== said) return
      this.said = silence
      this.#around.changed()
    }, readingTime(said.sentence))
  }
}

export { texts as toolTexts }
