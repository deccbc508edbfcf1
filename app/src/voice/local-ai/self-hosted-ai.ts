/*
 * Puts a language model on this computer behind two uses: one checked sentence for a viewer, and a
 * design delivered as bytes. The endpoint, model name and thread count are checked once at
 * creation, so a bad option throws there and not at the first question. Both uses hand their
 * questions to `ask`, which runs them through the queue and turns a failure into
 * SelfHostedAiError. A viewer's message that `readyReply` can answer returns before the queue is
 * touched.
 */
import type { OverlayDesignProvider } from '../../stream/design-requests/design-generator.ts'
import { type AiTask, AiWorkQueue } from './ai-work-queue.ts'
import {
  askModel,
  type InferenceTiming,
  LOCAL_MODEL_SERVER,
  type ModelOptions,
  type ModelQuestion,
  type ModelTransport,
  SelfHostedAiError,
} from './model-call.ts'
import { type DesignerOptions, designWithModel } from './model-designer.ts'
import {
  parseInteractiveReply,
  readyReply,
  type ViewerReply,
  viewerReplyFormat,
  viewerReplyInstruction,
} from './viewer-reply.ts'

const models = ['qwen3:0.6b', 'qwen3:1.7b'] as const

export interface SelfHostedAiOptions extends DesignerOptions {
  model: (typeof models)[number]
  /** The address of the model's server on this computer. */
  endpoint?: string
  request?: ModelTransport
  /** One for each model server, however many adapters ask it. */
  queue?: AiWorkQueue
  /** Leaves the graphics card to the game. */
  cpuOnly?: boolean
  cpuThreads?: number
  onInferenceTiming?(timing: InferenceTiming): void
}

export interface ViewerQuestion {
  platform: string
  message: string
  signal?: AbortSignal
}

export interface SelfHostedAi {
  /** One sentence for a viewer. */
  interactive(question: ViewerQuestion): Promise<ViewerReply>
  design: OverlayDesignProvider
}

const platforms = ['twitch', 'kick', 'youtube', 'tiktok']
const LONGEST_MESSAGE = 1000

function checkedEndpoint(address: string): URL {
  const url = URL.parse(address)
  const isHere = url?.protocol === 'http:' && ['127.0.0.1', 'localhost', '[::1]'].includes(url.hostname)
  const bare = url && !url.username && !url.password && url.pathname === '/' && !/[?#]/.test(address)
  if (!isHere || !bare) throw new Error('Self-hosted evaluation requires a loopback model endpoint.')
  return url
}

function checkedThreads({ cpuOnly = false, cpuThreads }: SelfHostedAiOptions): number | undefined {
  // Leaving the count out is valid in either mode. A given count needs `cpuOnly` as well, and 0,
  // 2.5 or 5 is not in the list.
  const valid = cpuThreads === undefined || (cpuOnly && [1, 2, 3, 4].includes(cpuThreads))
  if (!valid) throw new Error('CPU trial threads must be an integer from 1 to 4 with CPU-only inference.')
  return cpuOnly ? (cpuThreads ?? 4) : undefined
}

/** The language model that the creator runs on this computer. It is given no tools, and nothing of the account. */
export function createSelfHostedAi(options: SelfHostedAiOptions): SelfHostedAi {
  const { model, queue = new AiWorkQueue(), onInferenceTiming } = options
  const endpoint = checkedEndpoint(options.endpoint ?? LOCAL_MODEL_SERVER)
  if (!models.includes(model)) throw new Error('Choose an approved local evaluation candidate.')
  const threads = checkedThreads(options)
  const server: ModelOptions = {
    ...{ model, endpoint, request: options.request ?? fetch },
    ...(threads && { threads }),
    ...(onInferenceTiming && { report: onInferenceTiming }),
  }

  /** Whatever goes wrong on the way is told in one sentence. */
  async function ask(task: AiTask, question: ModelQuestion, signal?: AbortSignal): Promise<string> {
    try {
      const content = await queue.run(task, (own) => askModel(server, question, own), signal)
      // An answer that arrives after the caller gave up is dropped here; the throw lands in the
      // catch below and leaves as SelfHostedAiError.
      signal?.throwIfAborted()
      return content
    } catch {
      throw new SelfHostedAiError()
    }
  }

  return {
    async interactive({ platform, message, signal }) {
      const fits = message.trim() !== '' && message.length <= LONGEST_MESSAGE
      if (!platforms.includes(platform) || !fits || signal?.aborted) throw new SelfHostedAiError()
      const ready = readyReply(message)
      if (ready) return ready
      const input = JSON.stringify({ platform, viewerMessage: message })
      const question = { instruction: viewerReplyInstruction, input, format: viewerReplyFormat, budget: 160 }
      const content = await ask('interactive', question, signal)
      // Parsing can also throw a SyntaxError for text that isn't JSON, so callers get the same
      // error type for it.
      try {
        return parseInteractiveReply(content)
      } catch {
        throw new SelfHostedAiError()
      }
    },
    design: {
      // Being a generator, it asks nothing until the first read, and then yields the whole
      // finished design as one chunk.
      async *stream(asked) {
        let design: string
        try {
          design = await designWithModel(asked, options, (question) => ask('design', question, asked.signal))
        } catch {
          throw new SelfHostedAiError()
        }
        yield new TextEncoder().encode(design)
      },
    },
  }
}
