/*
 * Takes up waiting questions one at a time, has an answer prepared for each, and then does what
 * the platform's mode says: post it, speak it, or leave the draft to the creator. A pass picks and
 * marks a question, prepares its answer, and checks that nothing changed meanwhile before it acts.
 * Only the autopilot mode also asks the blocking rules, which use the memory of earlier automatic
 * answers. tryOut puts a made-up question through those same rules.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import type { ViewerQuestion, WaitingQuestions } from '../../../chat/chat-feed/window/index.ts'
import type { ResponseMode } from '../../interactions/interaction-settings.ts'
import type { Interactions } from '../../interactions/window/index.ts'
import type { Microphone } from '../../listening/window/index.ts'
import { AnswerMemory, automaticAnswerBlockReason, type PreparedAnswer } from '../answer-rules.ts'
import type { AnswerOptions, QuestionAnswer } from './question-answer.ts'

const NOT_PREPARED = 'The private test could not prepare an answer.'

export interface AutopilotOptions {
  status: Pick<StatusView, 'sessionActive' | 'creator'>
  microphone: Pick<Microphone, 'voiceListenGeneration'>
  questions: Pick<WaitingQuestions, 'viewerQuestions' | 'asked'>
  interactions: Pick<Interactions, 'settings' | 'record'>
  /** Whether a message names the creator or the assistant. */
  isMention(message: ViewerQuestion['message']): boolean
  answerTo(question: ViewerQuestion): QuestionAnswer
  tavrinHelp: AnswerOptions['tavrinHelp']
}

const preparedOf = ({ question, draft, verified, isOld }: QuestionAnswer): PreparedAnswer => ({
  platform: question.message.platform,
  question: question.message.message,
  answer: draft,
  verified,
  isOld,
})

/** “@Ann when do you stream again?” is said to somebody. */
const isAddressed = ({ message, reply }: ViewerQuestion['message']) =>
  reply !== undefined || /(?<!\S)@[\p{L}\p{N}_]/u.test(message)

/** Later, nobody knows any more what an answer is about. A draft may still help the creator. */
const LATEST_ANSWER = 180_000
/**
 * These two modes reach the public without a press by the creator, so the age limit applies to
 * them alone.
 */
const answersAlone = (mode: ResponseMode) => mode === 'autopilot' || mode === 'speak'

/** Deals with the viewers' questions by itself, each platform's as the creator chose. */
export class QuestionAutopilot {
  readonly #parts: AutopilotOptions
  readonly #memory = new AnswerMemory()
  /** Each question has one turn, whatever came of it. */
  readonly #interactionProcessedQuestions = new WeakSet<ViewerQuestion>()
  /**
   * Stays set until an answer is prepared and dealt with. The next question is therefore judged
   * with the last answer already in the memory, which the duplicate and cooldown rules rely on.
   */
  #interactionQuestionBusy = false

  readonly #askedAt = new WeakMap<ViewerQuestion, number>()

  constructor(parts: AutopilotOptions) {
    this.#parts = parts
    parts.questions.asked.add((question) => void this.#askedAt.set(question, performance.now()))
  }

  /** Another stream begins: its viewers may ask the same again. What waits has had its turn all the same. */
  forget(): void {
    this.#memory.forget()
  }

  /** Takes up the oldest question that nobody has taken up. Never fails. */
  async runQuestionAutopilotPass(): Promise<void> {
    const { status, questions, answerTo } = this.#parts
    if (this.#interactionQuestionBusy || !status.sessionActive) return
    const question = questions.viewerQuestions.find((waiting) => this.#isForUs(waiting))
    if (!question) return
    this.#interactionProcessedQuestions.add(question)
    // The mark and this flag are both set before anything is awaited, so a timer tick during a
    // slow answer cannot take up a second question.
    this.#interactionQuestionBusy = true
    // The flag is cleared even if the work throws. Left set, it would make every later pass return
    // at once.
    await this.#takeUp(answerTo(question)).finally(() => {
      this.#interactionQuestionBusy = false
    })
  }

  /**
   * A question that is turned down here is not marked. It can still get its turn later, for
   * instance when its platform is switched on.
   */
  #isForUs(question: ViewerQuestion): boolean {
    const { interactions, isMention } = this.#parts
    const { message } = question
    const { platforms, platformModes } = interactions.settings
    const mode = platformModes[message.platform]
    // A question that was not announced through asked has no time and counts as infinitely old. At
    // an age of 200,000 ms, autopilot and speak pass a question over, while ask and suggestions
    // still draft an answer.
    const age = performance.now() - (this.#askedAt.get(question) ?? Number.NEGATIVE_INFINITY)
    return (
      !this.#interactionProcessedQuestions.has(question) &&
      platforms[message.platform] &&
      mode !== 'off' &&
      (age <= LATEST_ANSWER || !answersAlone(mode)) &&
      (!isAddressed(message) || isMention(message))
    )
  }

  async #takeUp(answer: QuestionAnswer): Promise<void> {
    const { status, microphone, interactions } = this.#parts
    const { platform } = answer.question.message
    const mode = interactions.settings.platformModes[platform]
    const { voiceListenGeneration } = microphone
    // The creator is quicker: what they prepared or wrote stays theirs.
    if (answer.suggestion !== undefined || answer.work !== 'none') return
    // Prepared without speech, since #answer decides afterwards whether anything is said.
    await answer.suggest(false)
    const { platforms, platformModes } = interactions.settings
    // The creator may have ended the session, stopped listening or changed the platform's settings
    // while the service was answering. In each of these cases the draft stays and nothing more is
    // done with it.
    const asBefore =
      status.sessionActive &&
      microphone.voiceListenGeneration === voiceListenGeneration &&
      platforms[platform] &&
      platformModes[platform] === mode
    // A failed request does not throw out of suggest(); it leaves the answer unverified. So failed
    // and unverified answers end here in every mode, with the status that suggest() gave them.
    if (asBefore && answer.stands && answer.verified && answer.draft) await this.#answer(answer, mode)
  }

  /**
   * The mode 'off' does not get this far: #isForUs leaves it out, and the mode must still be the
   * same after preparing.
   */
  async #answer(answer: QuestionAnswer, mode: ResponseMode): Promise<void> {
    const { platform } = answer.question.message
    if (mode === 'speak') answer.speakOnly()
    if (mode === 'ask') answer.tell('Waiting for your approval. Nothing was posted.')
    if (mode === 'suggestions') {
      answer.tell('Draft prepared silently. Nothing was posted.')
      this.#parts.interactions.record('Suggested answer', `Prepared silently for ${answer.asker} from ${platform}.`)
    }
    if (mode === 'autopilot') await this.#answerAlone(answer)
  }

  async #answerAlone(answer: QuestionAnswer): Promise<void> {
    const { interactions } = this.#parts
    const { platform } = answer.question.message
    const prepared = preparedOf(answer)
    const reason = this.#whyNot(prepared)
    // A cooldown of 30 seconds with the last answer 10 seconds ago gives "waiting 20 more
    // seconds". The question is not tried again when that time is over, because its turn is used
    // up; the draft waits for the creator.
    if (reason) {
      answer.tell(`Autopilot paused this answer: ${reason}.`)
      interactions.record('Autopilot review', `${answer.asker} · ${platform} · ${reason}`)
      return
    }
    // Before it is sent: one whose answer gets lost is never sent a second time.
    this.#memory.remember(prepared, performance.now())
    if (platform === 'twitch' || platform === 'kick') {
      await answer.post(true)
      return
    }
    answer.speakOnly()
    // This has to follow speakOnly(), which sets a status of its own that this sentence replaces.
    answer.tell(`${platform} posting is not available yet. Autopilot answered aloud instead.`)
    interactions.record('Autopilot spoken answer', `${answer.asker} · ${platform} · posting unavailable`)
  }

  #whyNot(prepared: PreparedAnswer): string {
    return automaticAnswerBlockReason(prepared, this.#parts.interactions.settings, this.#memory, performance.now())
  }

  /** What would become of a question, in a sentence. Nothing is posted, said or remembered. */
  async tryOut(question: string, platform: PlatformId): Promise<string> {
    const { tavrinHelp, interactions, status } = this.#parts
    if (!question.trim()) return 'Enter a pretend viewer question first.'
    const { creator } = status
    try {
      const { response, answered } = await tavrinHelp(question.trim(), 'public')
      // The creator may have changed during the request. An answer prepared for the earlier one is
      // dropped before it is shown or recorded.
      if (status.creator !== creator) return ''
      if (typeof response !== 'string') throw new Error(NOT_PREPARED)
      // The real memory is read but not added to, so a question that was answered this stream is
      // reported as such. Approved answers are not looked up here; the verdict rests on the
      // service's reply alone.
      const reason = this.#whyNot({ platform, question, answer: response, verified: answered === true })
      const mode = interactions.settings.platformModes[platform]
      // The entry holds the platform and the verdict, but neither the question nor the answer.
      interactions.record(
        'Private Autopilot test',
        `${platform} · ${reason || 'routine answer allowed'} · nothing posted`,
      )
      return `Private result · ${platform} · ${mode}: “${response}” ${outcomeOf(mode, reason)}`
    } catch (error) {
      return friendlyBridgeError(error, NOT_PREPARED)
    }
  }
}

function outcomeOf(mode: ResponseMode, reason: string): string {
  // Comes before the reason, which does not matter where nothing would be answered at all.
  if (mode === 'off') return 'Answering is off for this platform.'
  if (reason) return `Autopilot would ask you first because ${reason}.`
  return mode === 'autopilot' ? 'Autopilot would answer this.' : `This would follow the selected ${mode} mode.`
}
