import type { Core } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import type { SavedSettings } from '../../../base/core/saved-settings.ts'
import { DEVICE_API } from '../../../base/core/service-contract.ts'
import { unnamedViewer } from '../../../chat/chat-rules/sender-names.ts'
import { spokenViewerName } from '../../speech/speech-text.ts'
import { localAiBridge, type OwnerPreviewAnswer } from '../bridge.ts'
import type { ModelTransport } from '../model-call.ts'
import { createSelfHostedAi, type SelfHostedAi } from '../self-hosted-ai.ts'

const texts = {
  unavailable: 'Owner preview is unavailable.',
  name: 'Enter a sample name, up to 100 characters.',
  message: 'Enter a message.',
  kind: 'Choose a supported preview.',
  over: 'Preview canceled or account changed.',
  moved: 'Account changed.',
} as const

const STATUS_LIMIT = 5000
/** Behind the half minute after which nobody waits. */
const ANSWER_LIMIT = 31_000
const LONGEST_NAME = 100

function thanks(name: unknown): string {
  const valid = typeof name === 'string' && name.trim() !== '' && name.length <= LONGEST_NAME
  if (!valid) throw new Error(texts.name)
  const spoken = spokenViewerName(name)
  return spoken === unnamedViewer ? 'Thank you for subscribing!' : `Thank you, ${spoken}, for subscribing!`
}

/** The service's model, which its owner may try. Access holds for the account that the service has confirmed, no other. */
export class OwnerPreview {
  readonly model: SelfHostedAi
  readonly #core: Core
  readonly #fetch: typeof fetch
  /** The account for which the service last said yes. */
  #confirmed: SavedSettings | undefined
  #running: AbortController | undefined

  constructor(core: Core, send: typeof fetch = fetch) {
    this.#core = core
    this.#fetch = send
    this.model = createSelfHostedAi({
      model: 'qwen3:1.7b',
      request: (_, request) => this.#ask(request),
      compactDesign: true,
      compositionDesign: true,
    })
  }

  get allowed(): boolean {
    const { saved } = this.#core.settings
    return saved !== undefined && this.#confirmed === saved
  }

  /** Whether the signed-in account may use it now. A service that doesn't answer says no. */
  async refresh(): Promise<boolean> {
    const { settings, status, apiBase, api } = this.#core
    const { saved } = settings
    if (this.#confirmed !== saved) this.#confirmed = undefined
    const isOwner = status.status().accountEntitlement.serviceAdministratorRole === 'owner'
    if (!saved || !settings.token() || !isOwner || !apiBase.startsWith('https://')) return false
    try {
      const { available } = await api('owner-ai/status', {}, { limit: STATUS_LIMIT })
      if (settings.saved === saved) this.#confirmed = available === true ? saved : undefined
    } catch {
      this.#confirmed = undefined
    }
    return this.allowed
  }

  /** One preview at a time: the next one ends the one before. */
  async preview(input: unknown): Promise<OwnerPreviewAnswer> {
    const began = performance.now()
    this.cancel()
    const running = new AbortController()
    this.#running = running
    const { saved } = this.#core.settings
    const holds = () => !running.signal.aborted && this.#core.settings.saved === saved && this.allowed
    try {
      if (!(await this.refresh()) || !holds()) throw new Error(texts.unavailable)
      const { kind, message, name } = record(input)
      const response = await this.#responseTo(kind, kind === 'reply' ? message : name, running.signal)
      if (!holds()) throw new Error(texts.over)
      return { response, elapsedMs: Math.round(performance.now() - began), simulated: kind === 'subscription' }
    } finally {
      if (this.#running === running) this.#running = undefined
    }
  }

  cancel(): void {
    this.#running?.abort()
  }

  async #responseTo(kind: unknown, text: unknown, signal: AbortSignal): Promise<string> {
    if (kind === 'subscription') return thanks(text)
    if (kind !== 'reply') throw new Error(texts.kind)
    if (typeof text !== 'string') throw new Error(texts.message)
    return (await this.model.interactive({ platform: 'twitch', message: text, signal })).response
  }

  /** The same request as to a model on this computer, by way of the service. */
  async #ask({ body, signal }: Parameters<ModelTransport>[1]): Promise<Response> {
    if (!this.allowed) throw new Error(texts.unavailable)
    const { settings, apiBase } = this.#core
    const { saved } = settings
    const response = await this.#fetch(`${apiBase}${DEVICE_API}owner-ai/chat`, {
      method: 'POST',
      redirect: 'error',
      headers: { authorization: `Bearer ${settings.token()}`, 'content-type': 'application/json' },
      body,
      signal: AbortSignal.any([...(signal ? [signal] : []), AbortSignal.timeout(ANSWER_LIMIT)]),
    })
    if (settings.saved === saved && this.allowed) return response
    void response.body?.cancel().catch(() => {})
    throw new Error(texts.moved)
  }
}

export function startOwnerPreview(core: Core): OwnerPreview {
  const preview = new OwnerPreview(core)
  core.bridge.handle(localAiBridge.ownerAiPreview, (input) => preview.preview(input))
  core.bridge.handle(localAiBridge.ownerAiCancel, () => preview.cancel())
  return preview
}
