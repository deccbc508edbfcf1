import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { HelpAnswer } from '../../../base/core/service-contract.ts'
import type { MountedChat, ViewerQuestion } from '../../../chat/chat-feed/window/index.ts'
import { shownName } from '../../../chat/chat-readers/chat-display-name.ts'
import { canWriteTo } from '../../../chat/chat-readers/chat-platforms.ts'
import { normalizedQuestion } from '../../../chat/chat-rules/normalized-question.ts'
import type { Interactions } from '../../interactions/window/index.ts'
import type { Microphone } from '../../listening/window/index.ts'
import { isNoAnswer } from '../answer-rules.ts'

const LOOK_FIRST = 'Check the original chat before sending again.'
const UNVERIFIED = 'Waiting for your answer or approval. Shared guidance could not verify this question.'
const NOTHING_WRITTEN = 'Prepare or enter an answer first.'
/** Long enough to read that it was posted. */
const SHOWN_POSTED = 1800

export interface AnswerOptions {
  tavrinHelp(question: string, audience: 'public'): Promise<HelpAnswer>
  chat: Pick<MountedChat, 'tavrinReply' | 'chatWasRemoved' | 'approvedAnswers' | 'postReply' | 'questions'>
  /** Only for whether the creator has ended listening meanwhile. */
  microphone: Pick<Microphone, 'voiceListenGeneration'>
  interactions: Pick<Interactions, 'record'>
}

/** The words for a voice, where the service has shorter ones. */
export function tavrinAnswerSpeech({ response, spoken }: Pick<HelpAnswer, 'response' | 'spoken'>): string {
  return (typeof spoken === 'string' && spoken.trim()) || response.trim()
}

/**
 * The answer to one viewer's question, from a draft to the chat. Nothing reaches a chat but what the creator approved,
 * or what the autopilot may post.
 */
export class QuestionAnswer {
  readonly question: ViewerQuestion
  readonly changed = new Listeners<void>()
  readonly #parts: AnswerOptions
  #work: 'none' | 'preparing' | 'posting' | 'posted' = 'none'
  #suggestion: string | undefined
  #verified = false
  #isOld = false
  #speech: { text: string; forSuggestion: string } | undefined
  #deliveryStatus = ''
  /** A post got no clear answer, so it may stand in the chat already. */
  #maybePosted = false

  constructor(question: ViewerQuestion, parts: AnswerOptions) {
    this.question = question
    this.#parts = parts
  }

  /** Who asked, as the chat shows them. */
  get asker(): string {
    return shownName(this.question.message)
  }

  get work() {
    return this.#work
  }

  /** The draft; absent until one was prepared. */
  get suggestion() {
    return this.#suggestion
  }

  get verified() {
    return this.#verified
  }

  /** The creator approved it on an earlier evening, and not since. */
  get isOld() {
    return this.#isOld
  }

  get deliveryStatus() {
    return this.#deliveryStatus
  }

  get maybePosted() {
    return this.#maybePosted
  }

  get draft(): string {
    return this.#suggestion?.trim() ?? ''
  }

  /** Still asked, in the chat that is shown. */
  get stands(): boolean {
    const { message, scope } = this.question
    return scope.isCurrent() && !this.#parts.chat.chatWasRemoved(message)
  }

  /** An edit is spoken as edited: the shorter words belonged to what stood there before. */
  get speech(): string {
    return this.#speech?.forSuggestion === this.draft ? this.#speech.text : this.draft
  }

  edit(text: string): void {
    this.#suggestion = text
    this.tell('Edited locally. Approve when ready.')
  }

  tell(sentence: string): void {
    this.#deliveryStatus = sentence
    void this.changed.tell()
  }

  async suggest(aloud = true): Promise<void> {
    if (this.#work !== 'none' || !this.stands) return
    const { microphone } = this.#parts
    const { voiceListenGeneration } = microphone
    this.#work = 'preparing'
    this.#verified = false
    this.#speech = undefined
    this.tell('')
    try {
      await this.#prepare()
      if (this.stands && aloud && microphone.voiceListenGeneration === voiceListenGeneration) {
        this.#say(this.draft ? `Here is a suggested answer for ${this.asker}. ${this.speech}` : UNVERIFIED)
      }
    } catch (error) {
      this.#deliveryStatus = friendlyBridgeError(error, 'A suggestion could not be prepared.')
    }
    this.#work = 'none'
    void this.changed.tell()
  }

  async #prepare(): Promise<void> {
    const { chat, tavrinHelp } = this.#parts
    const { message, scope } = this.question
    const asked = normalizedQuestion(message.message)
    const approved = chat.approvedAnswers.find(asked)
    this.#isOld = approved !== undefined && chat.approvedAnswers.isOld(asked)
    if (approved) {
      this.#suggestion = approved
      this.#verified = true
      this.#deliveryStatus = 'Using an answer you previously approved.'
      return
    }
    // The question alone: who asked it, and where, is nobody's business.
    const answer = await tavrinHelp(message.message, 'public')
    if (!scope.isCurrent()) return
    if (typeof answer.response !== 'string') throw new Error('A readable suggestion was not returned.')
    this.#verified = answer.answered === true
    // The creator writes one of their own.
    this.#suggestion = isNoAnswer(answer) ? '' : answer.response
    if (this.draft) this.#speech = { text: tavrinAnswerSpeech(answer), forSuggestion: this.draft }
    if (!this.#verified) this.#deliveryStatus = UNVERIFIED
  }

  async post(automatic = false): Promise<void> {
    if (this.#work !== 'none' || !this.stands) return
    const { platform } = this.question.message
    if (!canWriteTo(platform)) {
      this.tell('Rumble receives chat only. Choose Speak Only to answer on stream.')
      return
    }
    const text = this.draft
    if (!text) {
      this.tell(NOTHING_WRITTEN)
      return
    }
    const { voiceListenGeneration } = this.#parts.microphone
    this.#work = 'posting'
    this.tell(`Posting to ${platform}…`)
    const doubt = await this.#deliver(text)
    this.#work = doubt ? 'none' : 'posted'
    if (!this.question.scope.isCurrent()) return
    if (doubt) {
      this.#maybePosted = true
      this.tell(doubt)
      this.#record('Chat reply needs attention', doubt)
      return
    }
    this.#posted(text, automatic, this.#parts.microphone.voiceListenGeneration === voiceListenGeneration)
  }

  /** Why nobody can say that it arrived; empty when it did. */
  async #deliver(text: string): Promise<string> {
    try {
      const { sent, handedOff } = await this.#parts.chat.postReply(this.question, text)
      if (handedOff) return `Handed to the legacy bridge. ${LOOK_FIRST}`
      return sent === true ? '' : `Delivery could not be confirmed. ${LOOK_FIRST}`
    } catch (error) {
      return `${friendlyBridgeError(error, 'Delivery could not be confirmed.')} ${LOOK_FIRST}`
    }
  }

  #posted(text: string, automatic: boolean, mayTell: boolean): void {
    const { chat } = this.#parts
    const { platform, message } = this.question.message
    const remembered = !automatic && chat.approvedAnswers.remember(normalizedQuestion(message), text)
    const lost = automatic || remembered ? '' : ' The reply could not be saved for future suggestions.'
    this.tell(`Posted to ${platform}.${lost}`)
    if (automatic) this.#record('Autopilot answer', 'posted automatically')
    else this.#record('Approved chat reply', remembered ? 'posted and remembered' : 'posted')
    if (!automatic && mayTell) {
      chat.tavrinReply(
        remembered
          ? `Your approved response was posted to ${platform} and remembered for similar future questions.`
          : `Your approved response was posted to ${platform}. It could not be saved for future suggestions.`,
      )
    }
    setTimeout(() => this.question.scope.isCurrent() && chat.questions.remove(this.question), SHOWN_POSTED)
  }

  speakOnly(): void {
    if (!this.stands) return
    if (!this.draft) {
      this.tell(NOTHING_WRITTEN)
      return
    }
    this.#say(this.speech)
    this.#record('Spoken answer', 'not posted')
    this.tell('Spoken on stream only. Nothing was posted to chat.')
  }

  /** What waits to be said goes with its question, when a platform removes that. */
  #say(text: string): void {
    const { chat } = this.#parts
    chat.questions.latest = this.question
    chat.tavrinReply(text, { about: this.question.message })
  }

  #record(kind: string, outcome: string): void {
    const { platform } = this.question.message
    this.#parts.interactions.record(kind, `${this.asker} · ${platform} · ${outcome}`)
  }
}
