import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import type { BroadcastAuthority } from '../../shared/main/index.ts'

interface SourcePreviewOptions {
  authority(): BroadcastAuthority
  /** Opens the prepared output of that plan for nobody but the creator. */
  open(planId: string, signal: AbortSignal): Promise<PreviewSource>
}

const CANCELED = 'Private preview was canceled.'

type PreviewSource = Pick<BroadcastCanvasSource, 'close' | 'isClosed' | 'monitorAudio'>

/** From the creator's consent until everything that was opened for it is closed again, which happens once. */
class PreviewAttempt {
  readonly owner: BroadcastAuthority
  readonly #ending = new AbortController()
  #source: PreviewSource | undefined
  started: Promise<void> = Promise.resolve()

  constructor(owner: BroadcastAuthority) {
    this.owner = owner
  }

  get ready(): boolean {
    return this.#source !== undefined
  }

  get over(): boolean {
    return this.#ending.signal.aborted || this.#source?.isClosed?.() === true
  }

  async open(open: () => ReturnType<SourcePreviewOptions['open']>, check: () => void): Promise<void> {
    const source = await open()
    if (this.#ending.signal.aborted) source.close()
    else this.#source = source
    this.#continue(check)
    await source.monitorAudio?.()
    this.#continue(check)
  }

  get signal(): AbortSignal {
    return this.#ending.signal
  }

  end(): void {
    if (this.#ending.signal.aborted) return
    this.#ending.abort()
    this.#source?.close()
  }

  #continue(check: () => void): void {
    check()
    if (this.over) throw new Error(CANCELED)
  }
}

/** Lets a creator see and hear what they have prepared. Nothing is encoded, and nothing leaves the computer. */
export class BroadcastSourcePreview {
  readonly #options: SourcePreviewOptions
  #attempt: PreviewAttempt | undefined

  constructor(options: SourcePreviewOptions) {
    this.#options = options
  }

  get active(): boolean {
    this.enforceAccess()
    return this.#attempt !== undefined
  }

  get state(): { active: boolean; ready: boolean } {
    return { active: this.active, ready: this.#attempt?.ready ?? false }
  }

  async start(planId: string, consent: boolean): Promise<{ active: boolean; ready: boolean }> {
    const owner = this.#options.authority()
    if (!owner.creatorId || consent !== true || !planId || this.active)
      throw new Error('Approve the selected private preview in Tavrin first.')
    const attempt = new PreviewAttempt(owner)
    this.#attempt = attempt
    attempt.started = attempt.open(
      () => this.#options.open(planId, attempt.signal),
      () => this.enforceAccess(),
    )
    try {
      await attempt.started
    } catch (error) {
      const canceled = attempt.signal.aborted
      this.#end(attempt)
      throw canceled ? new Error(CANCELED) : error
    }
    return this.state
  }

  /** Resolves when nothing of it is open any more. */
  async stop(): Promise<void> {
    const attempt = this.#attempt
    if (!attempt) return
    this.#end(attempt)
    await attempt.started.catch(() => {})
  }

  /** Ends a preview whose creator has left, or whose picture has ended. */
  enforceAccess(): void {
    const attempt = this.#attempt
    if (!attempt) return
    const { creatorId, sessionId } = this.#options.authority()
    const same = creatorId === attempt.owner.creatorId && sessionId === attempt.owner.sessionId
    if (!same || attempt.over) this.#end(attempt)
  }

  #end(attempt: PreviewAttempt): void {
    if (this.#attempt === attempt) this.#attempt = undefined
    attempt.end()
  }
}
