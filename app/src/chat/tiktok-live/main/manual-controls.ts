import { type Core, creatorChanged } from '../../../base/core/main/index.ts'
import { isRecord, listed, record, text } from '../../../base/core/normalize.ts'
import { isTikTokHandle } from '../../chat-readers/chat-platforms.ts'
import {
  type DirectTikTokControlRequest,
  type DirectTikTokControlResult,
  type TikTokRefusal,
  tiktokActions,
  tiktokRefusals,
} from '../bridge.ts'
import { directTikTokControlDetail, LONGEST_TIKTOK_LINE } from '../control-texts.ts'
import type { BundleDriver, PageControl, PageQuestion } from '../page-bridge.ts'

const TIMEOUT_SECONDS = 300
const NOT_READY = 'Start TikTok chat with Direct TikTok before sending to TikTok.'
const SETUP_CHANGED = 'Your TikTok setup changed. Nothing was sent.'

export interface ManualControlsOptions {
  core: Core
  /** The creator's page is being read, so it can be acted on. */
  ready(): boolean
  /** TikTok asks for a sign-in. */
  signedOut(): boolean
  ask(question: PageQuestion): Promise<unknown>
  bundleHost: string
  bundles(): readonly BundleDriver[]
  /** The public handle of whoever wrote a message; empty when the page showed none. */
  authorOf(messageId: string): string
  /** The viewer with this handle was muted or blocked. TikTok itself reports no removal. */
  silenced(handle: string, forGood: boolean): void
}

function normalizeResult(value: unknown): DirectTikTokControlResult {
  if (!isRecord(value)) return { ok: false }
  const can = record(value.capabilities)
  const code = listed<TikTokRefusal | undefined>(value.code, tiktokRefusals, undefined)
  const actor = isTikTokHandle(value.actor) ? value.actor : undefined
  const messageId = text(value.messageId, 200)
  return {
    ok: value.ok === true,
    ...(value.ok !== true && code && { code }),
    ...(actor && { actor }),
    ...(isRecord(value.capabilities) && {
      capabilities: {
        send: can.send === true,
        mute: can.mute === true,
        unmute: can.unmute === true,
        block: can.block === true,
        delete: false,
        pin: false,
      },
    }),
    ...(messageId && { messageId }),
  }
}

/** What the creator does on TikTok, as the account that is signed in on its page. Nothing is ever done twice by itself. */
export class ManualControls {
  readonly #parts: ManualControlsOptions
  /** The one that was signed in when it was last looked; empty before. */
  account = ''

  constructor(parts: ManualControlsOptions) {
    this.#parts = parts
  }

  async handle(request: DirectTikTokControlRequest): Promise<DirectTikTokControlResult> {
    const { core, ready, signedOut, ask, bundleHost, bundles, authorOf, silenced } = this.#parts
    const { creatorId, action, actor, message, messageId } = record(request)
    if (!creatorId || creatorId !== core.account.creatorId) throw new Error(creatorChanged)
    if (signedOut()) return { ok: false, code: 'sign-in' }
    if (!ready()) throw new Error(NOT_READY)
    const wanted = tiktokActions.find((known) => known === action)
    const line = typeof message === 'string' ? message : ''
    const handle = authorOf(text(messageId, 300))
    if (!wanted || (wanted === 'send' && (!line.trim() || line.length > LONGEST_TIKTOK_LINE)))
      return { ok: false, code: 'invalid' }
    if (wanted !== 'probe' && !isTikTokHandle(actor)) return { ok: false, code: 'sign-in' }
    if (wanted !== 'probe' && wanted !== 'send' && !handle) return { ok: false, code: 'permission' }

    const control: PageControl = {
      action: wanted === 'timeout' ? 'mute' : wanted,
      actor: wanted === 'probe' ? '' : String(actor),
      message: line,
      handle,
      seconds: wanted === 'timeout' ? TIMEOUT_SECONDS : 0,
    }
    // Without an answer nobody knows whether it was done.
    const answer = await ask({ ask: 'control', control, host: bundleHost, bundles: bundles() }).catch(() => undefined)
    const result = normalizeResult(answer)
    if (wanted === 'probe') this.account = result.actor ?? ''
    if (result.ok && (control.action === 'mute' || control.action === 'block'))
      silenced(handle, control.action === 'block')
    return result
  }

  /** Sends one line after making sure of the account; what goes wrong is thrown as a sentence for the creator. */
  async send(line: string, check: () => void, account?: string): Promise<string | undefined> {
    const { core, ready } = this.#parts
    const { creatorId } = core.account
    const current = () => core.account.creatorId === creatorId && ready()
    if (!creatorId || !ready()) throw new Error(NOT_READY)
    if (!line.trim() || line.length > LONGEST_TIKTOK_LINE) throw refusal({ code: 'invalid' })

    const probe = await this.handle({ creatorId, action: 'probe' })
    check()
    if (!current()) throw new Error(SETUP_CHANGED)
    if (!probe.ok) throw refusal(probe)
    if (!probe.actor || !probe.capabilities?.send) throw refusal({ code: 'permission' })
    if (account && probe.actor.toLowerCase() !== account.toLowerCase()) throw new Error(SETUP_CHANGED)
    const sent = await this.handle({ creatorId, action: 'send', actor: probe.actor, message: line })
    if (!sent.ok) throw refusal(sent)
    return sent.messageId
  }
}

const refusal = (result: Pick<DirectTikTokControlResult, 'code'>) => new Error(directTikTokControlDetail(result))
