/*
 * Takes a typed question to the local model, carries out the action it may propose, and tells the
 * card, the chat and the model how that went. Two private values hold the state: a revision that
 * rises with every end, and a busy flag whose changes are told to listeners. A run notes the
 * revision at its start and compares it after each successful wait, so an ended talk stays silent
 * however late its answer comes.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import type { MountedAlerts } from '../../../support/alerts/window/index.ts'
import type { Microphone } from '../../listening/window/index.ts'
import type { MountedSpeech } from '../../speech/window/index.ts'
import type { localConversationBridge } from '../bridge.ts'
import type { ConversationProposal } from '../conversation-reply.ts'
import { endsConversation } from '../ends-conversation.ts'

const ENDED = 'Conversation ended. Click Start voice conversation when you need me again.'
const NO_ANSWER = 'Local conversation could not answer. Nothing was changed.'

export interface LocalTalkOptions {
  status: StatusView
  microphone: Microphone
  bridge: Pick<
    BridgeOf<typeof localConversationBridge>,
    'conversationTurn' | 'conversationResult' | 'conversationReset'
  >
  alerts: Pick<MountedAlerts, 'sendStudioTest'>
  speech: Pick<MountedSpeech, 'pauseSpeech'>
  reply(text: string): void
  addLine(speaker: string, text: string): void
  clear(): void
}

/** The typed side of the conversation. What a model proposes is done here, and told as it really went. */
export class LocalTalk {
  /** An answer is on its way, or no longer. */
  readonly changed = new Listeners<void>()
  readonly #parts: LocalTalkOptions
  /** Rises with every end, so that later answers are dropped. */
  #revision = 0
  #busy = false

  constructor(parts: LocalTalkOptions) {
    this.#parts = parts
  }

  /** An answer is on its way. */
  get busy(): boolean {
    return this.#busy
  }

  /**
   * May be called when nothing is running. It still withdraws the request for a conversation and
   * resets the model's side.
   */
  end(clearLines = false): void {
    this.#revision += 1
    // Frees the talk without waiting for the pending turn, so a new question can start while the
    // old answer is still to be dropped.
    this.#wait(false)
    this.#parts.microphone.wish({ conversationRequested: false })
    // A failed reset is ignored, because the talk has already ended on this side.
    void this.#parts.bridge.conversationReset().catch(() => {})
    if (clearLines) this.#parts.clear()
  }

  /** The creator said that it is enough. */
  endAloud(): void {
    this.end()
    this.#parts.addLine('Tavrin', ENDED)
    this.#parts.reply('Okay, conversation ended.')
  }

  async run(text: string): Promise<void> {
    // addLine and reply are called without their object, so the functions handed in must not rely
    // on this.
    const { status, bridge, addLine, reply } = this.#parts
    // A question that comes while another is pending is dropped, not queued.
    if (this.#busy || !status.connected) return
    if (endsConversation(text)) {
      this.endAloud()
      return
    }
    const revision = this.#revision
    const { creator } = status
    // If a run starts at revision 4 and the talk is ended, the revision is 5 and the answer is
    // dropped. A change of creator drops it too, even without an end.
    const isCurrent = () => this.#revision === revision && status.creator === creator
    this.#wait(true)
    addLine('You', text)
    try {
      const { response, action } = await bridge.conversationTurn(text)
      // Must come before the action, which would otherwise pause the reading or queue an alert for
      // a talk that is over.
      if (!isCurrent()) return
      const said = action ? await this.#carryOut(action) : response
      if (!isCurrent()) return
      // A plain response is the model's own words. Only the outcome of an action is news to it.
      if (action) await bridge.conversationResult(said)
      if (!isCurrent()) return
      addLine('Tavrin', said)
      reply(said)
    } catch (error) {
      if (isCurrent()) addLine('Tavrin', friendlyBridgeError(error, NO_ANSWER))
    } finally {
      // Compares the revision alone: after a mere change of creator, busy must still fall or no
      // further question would be taken. If the revision has moved, end already cleared the flag,
      // and it may now belong to a newer run.
      if (this.#revision === revision) this.#wait(false)
    }
  }

  #wait(busy: boolean): void {
    // Listeners are told only of real changes, so ending an idle talk causes no call from here.
    if (busy === this.#busy) return
    this.#busy = busy
    void this.changed.tell()
  }

  async #carryOut(action: ConversationProposal): Promise<string> {
    const { alerts, speech } = this.#parts
    if (action.type === 'test_alert') {
      const { platform, eventType } = action
      return (await alerts.sendStudioTest({ platform, eventType }, () => {}))
        ? `Queued the ${platform} ${eventType} test. Check your Alerts and Giveaways source.`
        : 'The alert test could not be queued. Check Alerts for the error.'
    }
    // Whatever is neither an alert test nor pause_chat resumes the reading, so a new kind of
    // action needs its own branch above.
    const paused = action.type === 'pause_chat'
    speech.pauseSpeech(paused)
    return paused ? 'Chat reading is paused.' : 'Chat reading is resumed.'
  }
}
