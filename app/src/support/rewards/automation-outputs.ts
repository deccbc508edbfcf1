import { isRecord } from '../../base/core/normalize.ts'
import type { AutomationOutput } from '../../base/core/service-contract.ts'

export type PlaybackResult = 'played' | 'failed' | 'skipped'
const results: readonly PlaybackResult[] = ['played', 'failed', 'skipped']

/** How outputs come from the service, and how they are played. */
export interface AutomationOutputTransport {
  /** Another text after every change of creator, computer or session; nothing while outputs are stopped. */
  context(): string | null
  /** The next output, with the credentials of that context. */
  claim(context: string): Promise<unknown>
  acknowledge(context: string, output: AutomationOutput, result: PlaybackResult): Promise<unknown>
  /** Answers once it was played to its end. It asks `allowed` right before it begins. */
  play(output: AutomationOutput, allowed: () => boolean): Promise<PlaybackResult>
}

const LONGEST_TOKEN = 100
const LONGEST_TEXT = 300

function isOutput(value: unknown): value is AutomationOutput {
  if (!isRecord(value)) return false
  const { id, claimToken, action, text, status, expiresAt } = value
  return (
    typeof id === 'string' &&
    /^[0-9a-f]{64}$/.test(id) &&
    typeof claimToken === 'string' &&
    claimToken !== '' &&
    claimToken.length <= LONGEST_TOKEN &&
    (action === 'alert' || action === 'speech') &&
    typeof text === 'string' &&
    text.trim() !== '' &&
    text.length <= LONGEST_TEXT &&
    !/[\u0000-\u001f\u007f]/.test(text) &&
    status === 'claimed' &&
    Number.isSafeInteger(expiresAt)
  )
}

/**
 * Plays what the service has prepared for this computer: one output at a time, and none twice.
 * Nothing in the app calls it yet.
 */
export class AutomationOutputConsumer {
  readonly #transport: AutomationOutputTransport
  readonly #now: () => number
  /** When each output that was taken up expires. */
  readonly #handled = new Map<string, number>()
  #busy = false

  constructor(transport: AutomationOutputTransport, now: () => number = Date.now) {
    this.#transport = transport
    this.#now = now
  }

  /** Deals with one output at most. "unconfirmed": the service may not know what became of it, and it isn't repeated. */
  async poll(): Promise<'idle' | 'confirmed' | 'unconfirmed'> {
    const context = this.#transport.context()
    if (this.#busy || !context) return 'idle'
    this.#busy = true
    try {
      return await this.#consume(context)
    } catch {
      return 'unconfirmed'
    } finally {
      this.#busy = false
    }
  }

  async #consume(context: string): Promise<'idle' | 'confirmed' | 'unconfirmed'> {
    const output = await this.#transport.claim(context)
    if (output === null || output === undefined) return 'idle'
    if (!isOutput(output)) return 'unconfirmed'
    for (const [id, expiresAt] of this.#handled) if (expiresAt <= this.#now()) this.#handled.delete(id)
    if (this.#handled.has(output.id)) return 'idle'
    this.#handled.set(output.id, output.expiresAt)
    const result = await this.#play(context, output)
    if (!results.includes(result)) return 'unconfirmed'
    await this.#transport.acknowledge(context, output, result)
    return 'confirmed'
  }

  async #play(context: string, output: AutomationOutput): Promise<PlaybackResult> {
    const allowed = () => this.#transport.context() === context && output.expiresAt > this.#now()
    if (!allowed()) return 'skipped'
    try {
      return await this.#transport.play(output, allowed)
    } catch {
      return 'failed'
    }
  }
}
