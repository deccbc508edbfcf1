import { unlessAborted } from '../../base/core/wait.ts'
import {
  type OverlayDesignRequest,
  type OverlayDesignReview,
  prepareOverlayDesignRequest,
  reviewOverlayDesignProposal,
} from '../overlay-projects/overlay-design-proposal.ts'
import type { OverlayStudioScene } from '../overlay-projects/overlay-project.ts'
import { DesignQuestion } from './design-clarification.ts'

/** Whose project it is and how it stands. Nothing of this but the layout reaches a provider. */
export interface OverlayDesignContext {
  creatorId: string | null
  sessionId: string
  revision: number
  /** Whether the creator may ask for designs. */
  allowed: boolean
  scene: OverlayStudioScene
}

export interface OverlayDesignPrompt {
  prompt: string
  request: OverlayDesignRequest
  signal: AbortSignal
}

/** Whoever designs: a model, a service, or rules. Its answer is the text of a proposal, and nobody trusts it. */
export interface OverlayDesignProvider {
  stream(asked: OverlayDesignPrompt): AsyncIterable<Uint8Array>
}

const sentences = {
  access: 'Sign in with design-generation access before requesting a design.',
  prompt: 'Describe your design in 1 to 1,000 characters.',
  cancelled: 'Design generation was canceled. Your saved design is unchanged.',
  timeout: 'Design generation took too long. Your saved design is unchanged. Try again when ready.',
  stale: 'Your account, access or project changed. Request a new design before applying.',
  response: 'The design service returned an unsupported response. Your saved design is unchanged.',
  provider: 'The design service could not finish. Your saved design is unchanged. Try again when ready.',
} as const

export class OverlayDesignGenerationError extends Error {
  readonly code: keyof typeof sentences

  constructor(code: keyof typeof sentences) {
    super(sentences[code])
    this.code = code
  }
}

export interface OverlayDesignResult {
  /** A copy of its own for every caller. Throws once the review no longer counts. */
  read(): OverlayDesignReview
}

export interface OverlayDesignGenerator {
  generate(prompt: string, signal?: AbortSignal): Promise<OverlayDesignResult>
  /** Ends the running request, and the latest review. */
  cancel(): void
  /** Ends everything for good. */
  dispose(): void
}

export interface OverlayDesignGeneratorOptions {
  current(): OverlayDesignContext
  provider: OverlayDesignProvider
}

const LONGEST_PROMPT = 1000
const LARGEST_ANSWER = 24_576
const MOST_CHUNKS = 1024
const LIMIT = 30_000

/** What a provider says of its failure isn't shown, unless it is a question of our own rules. */
async function heard<Answer>(asked: () => Answer): Promise<Awaited<Answer>> {
  try {
    return await asked()
  } catch (error) {
    throw error instanceof DesignQuestion ? error : new OverlayDesignGenerationError('provider')
  }
}

async function readAnswer(chunks: AsyncIterator<Uint8Array>): Promise<string> {
  const answer = new Uint8Array(LARGEST_ANSWER)
  let size = 0
  for (let count = 0; ; count += 1) {
    const { done, value } = await heard(() => chunks.next())
    if (done) break
    if (size + value.byteLength > LARGEST_ANSWER || count === MOST_CHUNKS)
      throw new OverlayDesignGenerationError('response')
    answer.set(value, size)
    size += value.byteLength
  }
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(answer.subarray(0, size))
  } catch {
    throw new OverlayDesignGenerationError('response')
  }
}

/** One request, from its prompt to a review that counts for as long as nothing has changed. */
class DesignRun {
  readonly #stop = new AbortController()
  readonly #current: () => OverlayDesignContext
  readonly #context: OverlayDesignContext
  readonly #text: string

  constructor(current: () => OverlayDesignContext, signal: AbortSignal | undefined) {
    this.#current = current
    this.#context = structuredClone(current())
    this.#text = JSON.stringify(this.#context)
    signal?.addEventListener('abort', () => this.stop(), { once: true })
  }

  stop(code: 'cancelled' | 'timeout' = 'cancelled'): void {
    this.#stop.abort(new OverlayDesignGenerationError(code))
  }

  async design(provider: OverlayDesignProvider, prompt: string): Promise<OverlayDesignResult> {
    const { scene } = this.#context
    const { baseline, request } = prepareOverlayDesignRequest(scene)
    const answer = await this.#answer(provider, { prompt, request, signal: this.#stop.signal })
    this.#check()
    let review: OverlayDesignReview
    try {
      review = reviewOverlayDesignProposal(answer, scene, baseline)
    } catch {
      throw new OverlayDesignGenerationError('response')
    }
    return {
      read: () => {
        this.#check()
        return structuredClone(review)
      },
    }
  }

  /** A provider that hears no end is left behind: nobody waits for it. */
  async #answer(provider: OverlayDesignProvider, asked: OverlayDesignPrompt): Promise<string> {
    const { signal } = this.#stop
    const timer = setTimeout(() => this.stop('timeout'), LIMIT)
    let chunks: AsyncIterator<Uint8Array> | undefined
    const read = async () => {
      chunks = await heard(() => provider.stream(asked)[Symbol.asyncIterator]())
      return readAnswer(chunks)
    }
    try {
      return await unlessAborted(signal, read())
    } catch (error) {
      const failure = signal.aborted ? signal.reason : error
      this.stop()
      // One that hears no end never closes either.
      void Promise.resolve(chunks?.return?.()).catch(() => {})
      throw failure
    } finally {
      clearTimeout(timer)
    }
  }

  #check(): void {
    if (this.#stop.signal.aborted) throw this.#stop.signal.reason
    if (JSON.stringify(this.#current()) !== this.#text) throw new OverlayDesignGenerationError('stale')
  }
}

/**
 * Asks a provider for designs, one at a time. Whatever it answers, how long it takes and how it fails, the creator gets a
 * reviewed draft or one of a few sentences.
 */
export function createOverlayDesignGenerator(options: OverlayDesignGeneratorOptions): OverlayDesignGenerator {
  const { current, provider } = options
  let latest: DesignRun | undefined
  let disposed = false

  return {
    async generate(prompt, signal) {
      if (disposed || signal?.aborted) throw new OverlayDesignGenerationError('cancelled')
      const words = prompt.trim()
      if (words.length < 1 || words.length > LONGEST_PROMPT) throw new OverlayDesignGenerationError('prompt')
      const { allowed, creatorId } = current()
      if (!allowed || !creatorId) throw new OverlayDesignGenerationError('access')
      latest?.stop()
      const run = new DesignRun(current, signal)
      latest = run
      return run.design(provider, words)
    },
    cancel() {
      latest?.stop()
    },
    dispose() {
      disposed = true
      latest?.stop()
    },
  }
}
