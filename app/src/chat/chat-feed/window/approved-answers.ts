import type { ChatView } from '../../../base/window-shell/window/index.ts'
import {
  type ApprovedAnswers,
  readCreatorApprovedAnswers,
  saveApprovedAnswers,
  withApprovedAnswer,
} from '../chat-preferences.ts'

/** The replies that the creator approved, by the question that they answer. */
export interface AnswerLibrary {
  find(question: string): string | undefined
  /** Approved on an earlier evening: stream, plans and goals may be others by now. */
  isOld(question: string): boolean
  /** Answers whether it is kept for the next start; until then it holds in any case. */
  remember(question: string, answer: string): boolean
  /** The stream is over. */
  endEvening(): void
}

export function createAnswerLibrary(view: Pick<ChatView, 'chatViewCreator' | 'onCreator'>): AnswerLibrary {
  let answers: ApprovedAnswers = {}
  const tonight = new Set<string>()
  view.onCreator((creator) => {
    tonight.clear()
    answers = readCreatorApprovedAnswers(localStorage, creator)
  })

  return {
    find: (question) => (Object.hasOwn(answers, question) ? answers[question] : undefined),
    isOld: (question) => !tonight.has(question),
    endEvening: () => tonight.clear(),
    remember(question, answer) {
      tonight.add(question)
      answers = withApprovedAnswer(answers, question, answer)
      return saveApprovedAnswers(localStorage, view.chatViewCreator, answers)
    },
  }
}
