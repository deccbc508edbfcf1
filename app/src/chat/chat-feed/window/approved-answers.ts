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
  /** Answers whether it is kept for the next start; until then it holds in any case. */
  remember(question: string, answer: string): boolean
}

export function createAnswerLibrary(view: Pick<ChatView, 'chatViewCreator' | 'onCreator'>): AnswerLibrary {
  let answers: ApprovedAnswers = {}
  view.onCreator((creator) => {
    answers = readCreatorApprovedAnswers(localStorage, creator)
  })

  return {
    find: (question) => (Object.hasOwn(answers, question) ? answers[question] : undefined),
    remember(question, answer) {
      answers = withApprovedAnswer(answers, question, answer)
      return saveApprovedAnswers(localStorage, view.chatViewCreator, answers)
    },
  }
}
