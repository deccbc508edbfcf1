import { isRecord, record, type UnknownRecord } from '../../base/core/normalize.ts'

/** Where the language model on the creator's computer answers. */
export const LOCAL_MODEL_SERVER = 'http://127.0.0.1:11434'

/** The one thing that is ever said of a model that failed. */
export class SelfHostedAiError extends Error {
  constructor() {
    super('The self-hosted model could not complete this request. Nothing was changed.')
  }
}

/** How a request reaches the model: the platform's own HTTP client, or another road with the same request. */
export type ModelTransport = (address: string, request: RequestInit & { body: string }) => Promise<Response>

/** What one call came to. Nothing of what was asked or answered. */
export interface InferenceTiming {
  elapsedMs: number
  headersMs?: number
  outcome: 'completed' | 'failed'
  totalNs?: number
  loadNs?: number
  promptNs?: number
  generationNs?: number
  promptTokens?: number
  generatedTokens?: number
}

export interface ModelOptions {
  model: string
  endpoint: URL
  request: ModelTransport
  /** How many processors it may use when it must leave the graphics card alone. */
  threads?: number
  report?(timing: InferenceTiming): void
}

export interface ModelQuestion {
  instruction: string
  input: string
  /** The JSON schema that the answer follows. */
  format: object
  /** In tokens. */
  budget: number
}

const LARGEST_ANSWER = 128 * 1024
const MOST_CHUNKS = 4096
const LARGEST_CONTENT = 24 * 1024

const figures = {
  totalNs: 'total_duration',
  loadNs: 'load_duration',
  promptNs: 'prompt_eval_duration',
  generationNs: 'eval_duration',
  promptTokens: 'prompt_eval_count',
  generatedTokens: 'eval_count',
} as const

function bodyOf({ model, threads }: ModelOptions, { instruction, input, format, budget }: ModelQuestion): string {
  return JSON.stringify({
    ...{ model, stream: false, think: false, keep_alive: '5m', format },
    options: {
      ...{ temperature: 0, seed: 42, num_ctx: 4096, num_predict: budget },
      ...(threads && { num_gpu: 0, num_thread: threads }),
    },
    messages: [
      { role: 'system', content: instruction },
      { role: 'user', content: input },
    ],
  })
}

/** The whole answer, unless it is too much, no text, or nobody waits for it any more. */
export async function readText(body: ReadableStream<Uint8Array>, signal: AbortSignal): Promise<string> {
  const reader = body.getReader()
  const cancel = () => void reader.cancel().catch(() => {})
  signal.addEventListener('abort', cancel, { once: true })
  const decoder = new TextDecoder('utf-8', { fatal: true })
  let text = ''
  let size = 0
  try {
    for (let count = 0; ; count += 1) {
      const { done, value } = await reader.read()
      signal.throwIfAborted()
      if (done) return text + decoder.decode()
      size += value.byteLength
      if (size > LARGEST_ANSWER || count >= MOST_CHUNKS) throw new SelfHostedAiError()
      text += decoder.decode(value, { stream: true })
    }
  } catch (error) {
    cancel()
    throw error
  } finally {
    signal.removeEventListener('abort', cancel)
  }
}

function contentOf(answer: unknown): string {
  const { done, done_reason, message } = record(answer)
  const { content } = record(message)
  const whole = done === true && done_reason !== 'length' && typeof content === 'string'
  if (!whole || new TextEncoder().encode(content).byteLength > LARGEST_CONTENT) throw new SelfHostedAiError()
  return content
}

function figuresOf(answer: unknown): Partial<InferenceTiming> {
  const said = isRecord(answer) ? answer : {}
  const isFigure = (value: unknown) => typeof value === 'number' && Number.isFinite(value) && value >= 0
  const known = Object.entries(figures).filter(([, name]) => isFigure(said[name]))
  return Object.fromEntries(known.map(([figure, name]) => [figure, said[name]]))
}

/** Asks the model once, and answers what it wrote. Every failure is a `SelfHostedAiError`. */
export async function askModel(options: ModelOptions, question: ModelQuestion, signal: AbortSignal): Promise<string> {
  if (signal.aborted) throw new SelfHostedAiError()
  const began = performance.now()
  const elapsed = () => Math.round(performance.now() - began)
  const timing: InferenceTiming = { elapsedMs: 0, outcome: 'failed' }
  const own = new AbortController()
  try {
    const response = await options.request(new URL('/api/chat', options.endpoint).href, {
      method: 'POST',
      redirect: 'error',
      headers: { 'content-type': 'application/json' },
      body: bodyOf(options, question),
      signal: AbortSignal.any([signal, own.signal]),
    })
    timing.headersMs = elapsed()
    if (!response.ok || !response.body || signal.aborted) {
      void response.body?.cancel().catch(() => {})
      throw new SelfHostedAiError()
    }
    const answer: unknown = JSON.parse(await readText(response.body, signal))
    const content = contentOf(answer)
    Object.assign(timing, { outcome: 'completed' }, figuresOf(answer))
    return content
  } catch {
    own.abort()
    throw new SelfHostedAiError()
  } finally {
    timing.elapsedMs = elapsed()
    try {
      options.report?.(timing)
    } catch {
      // Whoever measures never keeps an answer from the one who asked.
    }
  }
}

/** What a model answered, if it is a record with exactly these members. */
export function membersOf(value: unknown, names: readonly string[]): UnknownRecord {
  const same = isRecord(value) && Object.keys(value).sort().join() === names.toSorted().join()
  if (!same) throw new SelfHostedAiError()
  return value
}
