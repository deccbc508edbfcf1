/*
 * Sends one scene change at a time to a running recording and waits for the reply in FFmpeg's
 * output. `attach` must supply the control before `take` can work. `take` then leaves a pending
 * change that is settled by whichever comes first: a reply passed to `line`, the timeout, a failed
 * send or `close`. Each outcome goes into the transcript and settles the caller's promise.
 */
import { RejectedRequest, UnconfirmedRequest } from '../main/recording-backend.ts'
import { isSceneIndex, type SceneControl } from './execute.ts'

const CONFIRMATION_MS = 3000
/**
 * The sign belongs to the code: "ret:-22" yields -22, which counts as a rejection.
 */
const REPLY = /Command reply for stream \d+: ret:(-?\d+)/

export interface SceneCommandEntry {
  index: 0 | 1
  status: 'acknowledged' | 'rejected' | 'unconfirmed'
  returnCode?: number
  reason?: 'write-failed' | 'capture-ended'
  /**
   * Measured from the construction of the `SceneCommand`, not from the moment the change was asked
   * for.
   */
  wallMs: number
}

interface PendingScene {
  index: 0 | 1
  timer: ReturnType<typeof setTimeout>
  done: PromiseWithResolvers<void>
}

/** Changes the scene of a running recording, and believes it only when FFmpeg says so. Nothing is ever sent twice. */
export class SceneCommand {
  readonly #timeoutMs: number
  readonly #now: () => number
  readonly #begun: number
  readonly #entries: SceneCommandEntry[] = []
  #control: SceneControl | undefined
  #pending: PendingScene | undefined
  /**
   * Nothing sets this back, so a closed instance refuses further changes.
   */
  #closed = false

  constructor({ timeoutMs = CONFIRMATION_MS, now = Date.now }: { timeoutMs?: number; now?(): number } = {}) {
    this.#timeoutMs = timeoutMs
    this.#now = now
    this.#begun = now()
  }

  get transcript(): SceneCommandEntry[] {
    // A deep copy, so callers can't alter the record.
    return structuredClone(this.#entries)
  }

  attach(control: SceneControl): void {
    this.#control = control
  }

  async take(index: unknown): Promise<void> {
    if (!isSceneIndex(index)) throw new RejectedRequest('Invalid prepared scene.')
    if (this.#closed || !this.#control) throw new RejectedRequest('Scene control is unavailable.')
    if (this.#pending) throw new RejectedRequest('Wait for the current scene change.')
    const done = Promise.withResolvers<void>()
    const late = 'Native scene acknowledgment timed out. Output scene is unconfirmed; no command was retried.'
    const timer = setTimeout(
      () => this.#settle({ status: 'unconfirmed' }, new UnconfirmedRequest(late)),
      this.#timeoutMs,
    )
    // Must be in place before the control is called: a failed send, or a reply during the call, is
    // settled through it.
    this.#pending = { index, timer, done }
    try {
      this.#control(index)
    } catch {
      const unsent = new UnconfirmedRequest('Scene command could not be sent. Output scene is unconfirmed.')
      this.#settle({ status: 'unconfirmed', reason: 'write-failed' }, unsent)
    }
    return done.promise
  }

  /** One line of what FFmpeg says. */
  line(text: string): void {
    // Other output is passed over; a reply while nothing is pending is ignored in `#settle`.
    const reply = REPLY.exec(text)
    if (!reply) return
    const returnCode = Number(reply[1])
    const refused = new RejectedRequest('Native scene command was rejected; the previous scene is retained.')
    if (returnCode === 0) this.#settle({ status: 'acknowledged', returnCode })
    else this.#settle({ status: 'rejected', returnCode }, refused)
  }

  close(): void {
    this.#closed = true
    const ended = new UnconfirmedRequest('Capture ended before scene acknowledgment.')
    this.#settle({ status: 'unconfirmed', reason: 'capture-ended' }, ended)
  }

  /**
   * The one way a pending change ends. It clears the slot first, so a second outcome finds nothing
   * and can't add another entry.
   */
  #settle(outcome: Omit<SceneCommandEntry, 'index' | 'wallMs'>, error?: Error): void {
    const pending = this.#pending
    if (!pending) return
    this.#pending = undefined
    clearTimeout(pending.timer)
    this.#entries.push({ index: pending.index, ...outcome, wallMs: this.#now() - this.#begun })
    if (error) pending.done.reject(error)
    else pending.done.resolve()
  }
}
