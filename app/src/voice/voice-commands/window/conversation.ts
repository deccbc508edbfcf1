import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { platformsTurnedOn } from '../../../chat/chat-readers/chat-platforms.ts'
import { hasWakePhrase, isWakeOnlyPhrase } from '../../listening/wake-phrases.ts'
import type { Hearer, Microphone } from '../../listening/window/index.ts'
import { endsConversation } from '../../local-conversation/ends-conversation.ts'
import type { VoiceCommandReply } from '../bridge.ts'
import {
  advanceConversation,
  askIfMeant,
  type ConversationAction,
  type ConversationSession,
  type ConversationStep,
  clipByWord,
  FOLLOW_UP,
  finishConversationAction,
  newConversationSession,
  openTask,
  speaksOfScenes,
} from '../conversation-session.ts'
import { declines, isYes, platformFrom, wantsQuiet } from '../spoken-details.ts'
import { isInPassing, spokenRequest } from '../spoken-request.ts'
import { ACTION_FAILED } from './conversation-actions.ts'
import { changesSomething } from './spoken-actions.ts'

/** How long the next sentence needs no name. */
const NEXT_SENTENCE = 30_000

const NO_ANSWER = 'I could not answer that. Try again in a moment.'

export interface ConversationOptions {
  status: StatusView
  microphone: Microphone
  obsScenes(): Promise<{ scenes: string[] }>
  /** The assistant's own broadcast runs. */
  onAir(): boolean
  /** Carries out what a conversation came to, and answers what to say. */
  act(action: ConversationAction): Promise<string>
  /** Takes what is no matter of a conversation. `sentence`: all that was said around the request. */
  actAlone(request: string, sentence: string): Promise<boolean>
  /** The service's words for everything else. */
  answer(sentence: string): Promise<VoiceCommandReply>
  reply(text: string, from?: VoiceCommandReply): void
  /** Ends listening for a conversation, as the creator asked. */
  end(): void
  say(sentence: string): void
}

/** Talks with the creator: hears its name, asks for what is missing, and acts. */
export class Conversation implements Hearer {
  /** Tells how it stands, for its line. */
  readonly standing = new Listeners<string>()
  readonly #parts: ConversationOptions
  #session: ConversationSession = newConversationSession()
  /** Until when one sentence is taken without the name; for ever while the question is still being said. */
  #followUpUntil = 0
  #called = false

  constructor(parts: ConversationOptions) {
    this.#parts = parts
  }

  forget(): void {
    this.#session = newConversationSession()
    this.#followUpUntil = 0
    this.#called = false
  }

  /** Drops the question about this, which was done in another way meanwhile. */
  settle(done: ConversationAction['type']): void {
    if (this.#session.lastTopic === done && openTask(this.#session)) this.forget()
  }

  awaitsAnswer(): boolean {
    return this.#followUpUntil > steadyNow()
  }

  /** All has been said, and the microphone opens. */
  ready(): void {
    const asked = this.#followUpUntil === Number.POSITIVE_INFINITY
    if (!asked) {
      if (!this.awaitsAnswer()) void this.standing.tell('waiting for the wake phrase')
      return
    }
    const now = steadyNow()
    this.#followUpUntil = now + NEXT_SENTENCE
    if (this.#session.phase === 'speaking')
      this.#session = { ...this.#session, phase: 'awaiting_followup', expiresAt: now + FOLLOW_UP }
    void this.standing.tell('listening for a follow-up')
    this.#parts.say(
      this.#called ? '🎙 Listening now — ask your question.' : '🎙 Conversation open — listening for your answer.',
    )
    this.#called = false
  }

  /** Takes one sentence without the name, such as after the assistant was interrupted. */
  openFollowUp(): void {
    this.#followUpUntil = Number.POSITIVE_INFINITY
  }

  async hear(sentence: string): Promise<void> {
    const { status, microphone, answer, reply, end, say } = this.#parts
    const identity = status.current ?? {}
    const called = this.awaitsAnswer() || hasWakePhrase(sentence, identity)
    if (endsConversation(spokenRequest(sentence, identity), called)) {
      end()
      return
    }
    if (!called) return
    say('')
    if (isWakeOnlyPhrase(sentence, identity)) {
      this.#called = true
      this.openFollowUp()
      return
    }
    const isCurrent = microphone.scope()
    if (await this.run(sentence)) return
    void this.standing.tell('completing the requested action')
    const said = await answer(sentence).catch(
      (error): VoiceCommandReply => ({ response: friendlyBridgeError(error, NO_ANSWER) }),
    )
    if (isCurrent() && said.response) reply(said.response, said)
  }

  /**
   * Does what the sentence asks for, and answers whether this computer can. `toAssistant`: it was meant for nobody else.
   * Never fails.
   */
  async run(sentence: string, toAssistant = false): Promise<boolean> {
    const { status, reply } = this.#parts
    const identity = status.current ?? {}
    const called = hasWakePhrase(sentence, identity)
    const inPassing = !toAssistant && isInPassing(sentence, identity)
    const wish = spokenRequest(sentence, identity)
    const before = this.#session
    const asked = openTask(before) !== null
    this.#followUpUntil = 0
    try {
      // Whoever calls the assistant may want something else than to answer its question.
      const wantsElse = (called || toAssistant) && !isYes(wish) && !declines(wish)
      if (asked && (wantsElse || wantsQuiet(wish))) {
        this.#session = newConversationSession()
        if (await this.#carryOut(wish, sentence, inPassing)) return true
        this.#session = before
      }
      if (await this.#carryOut(asked && !called ? sentence : wish, sentence, inPassing)) return true
      const step = clipByWord(this.#session, sentence)
      return step !== undefined && (await this.#take(step))
    } catch (error) {
      reply(friendlyBridgeError(error, ACTION_FAILED))
      return true
    }
  }

  async #carryOut(request: string, sentence: string, inPassing: boolean): Promise<boolean> {
    if (request !== '' && (await this.#converse(request, inPassing))) return true
    if (inPassing && changesSomething(request)) return this.#take(askIfMeant({ type: 'act_alone', request }, request))
    return this.#parts.actAlone(request, sentence)
  }

  async #converse(request: string, inPassing: boolean): Promise<boolean> {
    const { status, microphone, obsScenes, onAir } = this.#parts
    const isCurrent = microphone.scope()
    const asks = speaksOfScenes(this.#session, request)
    const { scenes } = asks ? await obsScenes().catch(() => ({ scenes: [] })) : { scenes: [] }
    if (!isCurrent()) return true
    const { current } = status
    const { livePlatforms = [] } = current ?? {}
    const platform = platformFrom(platformsTurnedOn(current).join(' ')) || 'twitch'
    const live = livePlatforms.length > 0 || onAir()
    return this.#take(advanceConversation(this.#session, request, { scenes, platform, live, inPassing }))
  }

  async #take(step: ConversationStep): Promise<boolean> {
    const { microphone, act } = this.#parts
    const isCurrent = microphone.scope()
    this.#session = step.session
    if (step.reply) this.#reply(step.reply, step.expectsFollowUp)
    if (!step.action) return step.handled
    void this.standing.tell('completing the requested action')
    const outcome = await act(step.action)
    if (!isCurrent()) return true
    // The creator may speak of something else by now.
    if (this.#session === step.session) this.#session = finishConversationAction(step.session)
    if (outcome) this.#reply(outcome)
    return true
  }

  #reply(text: string, expectsFollowUp = false): void {
    void this.standing.tell('speaking')
    if (expectsFollowUp) {
      this.#session = { ...this.#session, phase: 'speaking' }
      this.openFollowUp()
    }
    this.#parts.reply(text)
  }
}
