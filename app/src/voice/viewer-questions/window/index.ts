/*
 * Joins the parts that deal with viewers' questions. Each question gets one answer object, which
 * the view, the autopilot and the returned suggestAnswer all share. A timer lets the autopilot
 * look through the waiting questions, and the chat's question list gets its answer views from
 * here.
 */
import './viewer-questions.css'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { MountedChat, ViewerQuestion } from '../../../chat/chat-feed/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import { automationPage, type Interactions } from '../../interactions/window/index.ts'
import type { Microphone } from '../../listening/window/index.ts'
import type { MountedSpeech } from '../../speech/window/index.ts'
import type { voiceCommandsBridge } from '../../voice-commands/bridge.ts'
import { createAnswerView } from './answer-view.ts'
import { createAutopilotTest } from './autopilot-test.ts'
import { QuestionAnswer } from './question-answer.ts'
import { QuestionAutopilot } from './question-autopilot.ts'

const BETWEEN_PASSES = 2500
const POST_AGAIN = 'This answer may stand in the chat already. Post it once more?'

export interface ViewerQuestionsOptions {
  chat: MountedChat
  microphone: Microphone
  interactions: Interactions
  stream: Pick<MountedStreamSession, 'atEnd'>
  speech: Pick<MountedSpeech, 'isMention'>
}

export interface MountedAnswers {
  /** Prepares an answer and says it. */
  suggestAnswer(question: ViewerQuestion): Promise<void>
}

/** Prepares answers to what viewers ask, for the creator to approve, or by itself where they allow it. */
export function mountViewerQuestions(
  shell: Pick<Shell, 'status' | 'frame' | 'chatView'>,
  { tavrinHelp }: Pick<BridgeOf<typeof voiceCommandsBridge>, 'tavrinHelp'>,
  { chat, microphone, interactions, stream, speech }: ViewerQuestionsOptions,
): MountedAnswers {
  const { status, frame, chatView } = shell
  // Held weakly, so an answer can go with its question once nothing else refers to that.
  const answers = new WeakMap<ViewerQuestion, QuestionAnswer>()

  function answerTo(question: ViewerQuestion): QuestionAnswer {
    // Sharing the object matters: a second one for the same question would not know of a post
    // under way, or of one that may have arrived already.
    const known = answers.get(question) ?? new QuestionAnswer(question, { tavrinHelp, chat, microphone, interactions })
    answers.set(question, known)
    return known
  }

  const autopilot = new QuestionAutopilot({
    status,
    microphone,
    interactions,
    questions: chat.questions,
    isMention: speech.isMention,
    answerTo,
    tavrinHelp,
  })
  chat.questions.provideAnswers((question) =>
    createAnswerView(answerTo(question), () => frame.confirmInApp(POST_AGAIN)),
  )
  // Preparing can outlast the 2500 ms between passes. A pass that begins meanwhile returns at
  // once, because the autopilot still counts as busy.
  setInterval(() => void autopilot.runQuestionAutopilotPass(), BETWEEN_PASSES)
  chatView.onCreator(() => autopilot.forget())
  // After this the autopilot may answer the same words again, while answers approved so far count
  // as old and wait for a new approval before they are posted by themselves.
  stream.atEnd('microphone', () => {
    autopilot.forget()
    chat.approvedAnswers.endEvening()
  })
  frame.place(() => createAutopilotTest((...asked) => autopilot.tryOut(...asked)), { ...automationPage, order: 130 })

  return { suggestAnswer: (question) => answerTo(question).suggest() }
}
