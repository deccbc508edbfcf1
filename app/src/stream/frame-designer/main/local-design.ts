/*
 * Keeps a single design review in memory and leads it from `open` through any number of requests
 * to one `consume`. Loading and asking the provider both wait, and meanwhile the account, the
 * project or the review may change, so the checks are repeated after each wait before anything is
 * kept or returned. `#interrupt` raises `#sequence` and aborts the running request, which is how a
 * cancel or a newly opened review stops older work. `#working` and `#draining` together keep a
 * second request out.
 */
import { unlessAborted } from '../../../base/core/wait.ts'
import { resolveCreatorDesignRequest } from '../../design-requests/frame-request.ts'
import type { OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { isSame } from '../../overlay-projects/with-edit.ts'
import type { LocalDesignResult, LocalDesignStatus } from '../bridge.ts'
import { LOCAL_DESIGN_COMPLETION_BUDGET_MS, localRequestText } from '../completion-protocol.ts'
import {
  localDesignConfig,
  localDesignObject,
  localDesignScene,
  localDesignSelector,
  localDesignVisual,
  localDesignWidget,
} from '../frame-policy.ts'
import { type LocalDesignIdentity, LocalDesignReview } from './design-review.ts'
import type { LocalDesignInput, LocalDesignProvider } from './local-design-provider.ts'
import { readProviderAnswer } from './provider-answer.ts'

/** Throws when whoever asks may not. It is asked again after every wait. */
export type SenderCheck = () => void

export interface LocalDesignOptions {
  /**
   * Asked anew at every check, so it should give the present account and not one remembered from
   * the start.
   */
  identity(): LocalDesignIdentity
  /** What the signed-in creator has saved. */
  load(): Promise<OverlayStudioConfig>
  provider?: LocalDesignProvider | undefined
  /** False while a stream, a recording or a preview needs the computer. */
  modelAllowed?(): boolean
  /** For a request that the provider answers, in milliseconds. */
  timeoutMs?: number
}

/**
 * Output may therefore begin up to a quarter of a second before the model is told to stop.
 */
const LOOK_FOR_OUTPUT = 250
const USUAL_LIMIT = 30_000
const LONGEST_ID = 100

const texts = {
  unavailable: 'On-device design is unavailable. Manual editing remains available.',
  moved: 'Your local design context changed. Reopen the selected frame.',
  id: 'Invalid local review.',
  wait: 'Wait for the previous local request to stop.',
  cancelled: 'Local design request canceled.',
  late: 'Local design timed out. Your prior preview is kept.',
  paused: 'Design AI paused for active output.',
  foreign: 'Only the reviewed selected frame may change.',
} as const

const anybody: SenderCheck = () => {}
const busy: LocalDesignResult = { clarification: 'busy' }

/**
 * The one review of one frame. Exact commands are carried out here; everything else asks the provider. A save finds out
 * through `consume` whether it writes what was reviewed, and nothing else.
 */
export class LocalDesign {
  readonly #options: LocalDesignOptions
  #review: LocalDesignReview | undefined
  /** Rises with every interruption and every request to the provider: what finds it moved gives up. */
  #sequence = 0
  #active: AbortController | undefined
  #working = false
  /** Lasts until the provider has stopped, which may be long after its request was answered. */
  #draining: Promise<unknown> | undefined

  constructor(options: LocalDesignOptions) {
    this.#options = options
  }

  /**
   * Asking for the status also drops a review whose account has changed.
   */
  status(check = anybody): LocalDesignStatus {
    check()
    this.#prune()
    return { available: this.#available, source: this.#options.provider?.source ?? 'unavailable' }
  }

  async open(input: unknown, check = anybody): Promise<{ reviewId: string }> {
    check()
    this.#prune()
    if (!this.#available) throw new Error(texts.unavailable)
    const selector = localDesignSelector(input)
    // A copy, so that later changes to the identity object can't alter the owner. The session in
    // it stays the same reference.
    const owner = { ...this.#options.identity() }
    // The old review ends here, even if loading the new one fails. The sequence is read only
    // afterwards, because this call raises it. When two openings overlap, the second raises it
    // again, so the first finds a different number after its load and gives up.
    this.invalidate()
    const sequence = this.#sequence
    const saved = await this.#options.load()
    check()
    const review = new LocalDesignReview(owner, selector, saved)
    const same = sequence === this.#sequence && this.#available && review.belongsTo(this.#options.identity())
    if (!same) throw new Error(texts.moved)
    this.#review = review
    return { reviewId: review.id }
  }

  async request(input: unknown, check = anybody): Promise<LocalDesignResult> {
    check()
    const { reviewId, prompt } = localDesignObject(input, ['reviewId', 'prompt'])
    const review = this.#owned(reviewId, check)
    const words = localRequestText(prompt)
    // Asked before and after the load, since another request may have reached the provider in
    // between. From the second time on nothing waits until `#askProvider` has set `#working`, so
    // two requests can't both get through.
    this.#refuseWhileBusy()
    await this.#verify(review, check)
    this.#refuseWhileBusy()
    // The open question is taken whatever the outcome, so a bare value can answer only the
    // question just before it. `asks` is handed the follow-up for the next one.
    const resolved = resolveCreatorDesignRequest(words, review.selector.target, review.takeQuestion())
    if (resolved.kind === 'clarify') return review.asks(resolved.code, resolved.followUp)
    if (resolved.kind === 'exact')
      return review.preview(words, JSON.stringify(resolved.patch), 'supported-design-command')
    // Exact commands have returned by now, so they work even while the model must rest.
    return this.#modelAllowed ? this.#askProvider(review, words, check) : busy
  }

  cancel(reviewId: unknown, check = anybody): void {
    // The review and its last preview stay; only the open question and the running request are
    // given up.
    this.#owned(reviewId, check).takeQuestion()
    this.#interrupt()
  }

  dispose(reviewId: unknown, check = anybody): void {
    this.#owned(reviewId, check)
    this.invalidate()
  }

  invalidate(): void {
    this.#interrupt()
    this.#review = undefined
  }

  /** Uses a review up for one save. Throws unless that would write exactly what was previewed last. */
  async consume(receipt: unknown, next: OverlayStudioConfig, creator: unknown, check = anybody): Promise<string> {
    check()
    const { reviewId, proposalId } = localDesignObject(receipt, ['reviewId', 'proposalId'])
    const review = this.#owned(reviewId, check)
    // Each new preview replaces the receipt, so of several proposals only the latest can be saved.
    const latest = review.receipt !== undefined && review.receipt.proposalId === proposalId
    if (!latest || creator !== review.owner.creatorId) throw new Error(texts.moved)
    await this.#verify(review, check)
    // Built from the project as it was at the opening plus the draft. Any other difference in
    // `next`, such as a new theme, makes the comparison fail.
    const reviewed = localDesignConfig(review.saved, review.selector, review.draft)
    if (!isSame(next, reviewed)) throw new Error(texts.foreign)
    // Two saves with one receipt may both have passed the load. The first to get here ends the
    // review, and the second fails at this line.
    this.#check(review, check)
    this.invalidate()
    return review.baseline
  }

  /** Resolves once nothing of a request runs any more. */
  async stopped(): Promise<void> {
    // A failure was already reported to whoever made the request, so here it merely counts as
    // stopped.
    await this.#draining?.catch(() => {})
  }

  retainedState(): { turns: number; bytes: number; draining: boolean; working: boolean } {
    const size = this.#review?.size ?? { turns: 0, bytes: 2 }
    return { ...size, draining: this.#draining !== undefined, working: this.#working }
  }

  get #available(): boolean {
    const { creatorId, eligible } = this.#options.identity()
    return this.#options.provider !== undefined && eligible && creatorId !== ''
  }

  /** Whoever can't say it means no. */
  get #modelAllowed(): boolean {
    try {
      return this.#options.modelAllowed?.() ?? true
    } catch {
      return false
    }
  }

  #interrupt(): void {
    // Rises even when no request runs, because an `open` that is still loading has no controller
    // to abort and notices only this.
    this.#sequence += 1
    this.#active?.abort(new Error(texts.cancelled))
    this.#active = undefined
  }

  #prune(): void {
    const identity = this.#options.identity()
    const kept = identity.eligible && identity.creatorId && this.#review?.belongsTo(identity)
    if (this.#review && !kept) this.invalidate()
  }

  #owned(id: unknown, check: SenderCheck): LocalDesignReview {
    check()
    // Pruning comes before the comparison, so the id of a review from an earlier account is
    // refused like any outdated one.
    this.#prune()
    if (typeof id !== 'string' || id === '' || id.length > LONGEST_ID) throw new Error(texts.id)
    if (this.#review?.id !== id) throw new Error(texts.moved)
    return this.#review
  }

  #check(review: LocalDesignReview, check: SenderCheck): void {
    check()
    this.#prune()
    if (this.#review !== review || !this.#available) throw new Error(texts.moved)
  }

  /** What is saved must still be what the review began with. */
  async #verify(review: LocalDesignReview, check: SenderCheck): Promise<void> {
    this.#check(review, check)
    const saved = await this.#options.load()
    this.#check(review, check)
    // Compares the text of the whole project, so a change outside the selected frame ends the
    // request as well.
    if (JSON.stringify(saved) !== review.baseline) throw new Error(texts.moved)
    localDesignScene(saved, review.selector)
  }

  #refuseWhileBusy(): void {
    // Neither flag covers the other: draining outlasts a request that timed out, and working
    // outlasts the read while the answer is being verified.
    if (this.#working || this.#draining) throw new Error(texts.wait)
  }

  async #askProvider(review: LocalDesignReview, prompt: string, check: SenderCheck): Promise<LocalDesignResult> {
    const provider = this.#options.provider!
    const stop = new AbortController()
    const { signal } = stop
    // Taken from the draft, so the provider sees the earlier turns of this review.
    const visual = localDesignVisual(localDesignWidget(review.draft, review.selector.target))
    this.#active = stop
    this.#working = true
    this.#sequence += 1
    const sequence = this.#sequence
    const limits = this.#limit(stop)
    const still = () => {
      if (signal.aborted || sequence !== this.#sequence) throw new Error(texts.moved)
    }
    try {
      // Returns to the asker as soon as the signal aborts, though the read itself may go on and is
      // then tracked as draining.
      const raw = await unlessAborted(signal, this.#read(provider, { prompt, visual, signal }, stop))
      still()
      await this.#verify(review, check)
      still()
      // Asked once more, because output may have begun since the last look.
      return this.#modelAllowed ? review.preview(prompt, raw, provider.source) : busy
    } catch (error) {
      // A pause for output is an ordinary answer and not an error. The reason tells it from a
      // timeout or a cancel, which are thrown on.
      if (signal.reason?.message === texts.paused) return busy
      throw error
    } finally {
      limits.end()
      this.#working = false
      if (this.#active === stop) this.#active = undefined
    }
  }

  #read(provider: LocalDesignProvider, input: LocalDesignInput, stop: AbortController): Promise<string> {
    // The async wrapper turns an exception thrown by `stream` itself into a rejection, so the
    // cleanup below runs for it too. That cleanup runs only after the assignment to `#draining`,
    // because promise callbacks never run at once.
    const read = async () => readProviderAnswer(provider.stream(input), stop)
    const reading = read().finally(() => {
      this.#draining = undefined
    })
    this.#draining = reading
    return reading
  }

  /** Stops a request that takes too long, or as soon as the computer is needed for the stream. */
  #limit(stop: AbortController): { end(): void } {
    const { provider, timeoutMs } = this.#options
    const usual = provider?.source === 'local-model' ? LOCAL_DESIGN_COMPLETION_BUDGET_MS : USUAL_LIMIT
    const limit = setTimeout(() => stop.abort(new Error(texts.late)), timeoutMs ?? usual)
    // A signal keeps its first reason, so whichever of limit and look comes first decides how the
    // request ends.
    const look = setInterval(() => {
      if (!this.#modelAllowed) stop.abort(new Error(texts.paused))
    }, LOOK_FOR_OUTPUT)
    return {
      end() {
        clearTimeout(limit)
        clearInterval(look)
      },
    }
  }
}

export function createLocalDesignIntentBridge(options: LocalDesignOptions): LocalDesign {
  return new LocalDesign(options)
}
