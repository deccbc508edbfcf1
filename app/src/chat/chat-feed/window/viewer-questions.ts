import { chatRemovedBy, type Removal } from '@qiv/events/chat-moderation'
import { counted } from '../../../base/core/counted.ts'
import { platformNames } from '../../../base/core/platforms.ts'
import {
  clockTime,
  createButton,
  createCard,
  createEmptyState,
  element,
  replaceKeyedChildren,
  setFlag,
  setText,
  show,
  sparingly,
} from '../../../base/page-tools/window/index.ts'
import type { ChatScope } from '../../../base/window-shell/window/index.ts'
import type { TavrinChatMessage } from '../../chat-readers/chat-message.ts'
import { chatDisplayMessage } from '../chat-display-name.ts'
import { createFadingLine } from './fading-line.ts'

const MOST_QUESTIONS = 100
const BETWEEN_QUESTIONS = 1000

/** A viewer's question that waits for the creator. */
export interface ViewerQuestion {
  readonly message: TavrinChatMessage
  readonly scope: ChatScope
}

export interface QuestionActions {
  /** Answers why it can't be read aloud; nothing when it is. */
  read(question: ViewerQuestion): string
  /** The question left the queue. */
  removed(question: ViewerQuestion): void
}

export interface ViewerQuestions {
  readonly root: HTMLElement
  /** The oldest first. */
  readonly viewerQuestions: readonly ViewerQuestion[]
  add(question: ViewerQuestion): void
  moderate(removal: Removal): void
  clear(): void
}

function summary(count: number): string {
  return `${counted(count, 'question is', 'questions are')} waiting across your active chats.`
}

function keyOf({ message: { platform, id, publishedAt } }: ViewerQuestion): string {
  return JSON.stringify([platform, id, publishedAt])
}

/** The viewers' questions, so that none is lost in a busy chat. */
export function createViewerQuestions({ read, removed }: QuestionActions): ViewerQuestions {
  const said = element('p', { class: 'help' })
  const list = element('ul', { class: 'rows containedHistory', 'aria-label': 'Viewer questions' })
  const empty = createEmptyState(
    'No viewer questions are waiting.',
    'What viewers ask in any of your chats is collected here until you dismiss it.',
  )
  const clearButton = createButton('Clear', 'quiet', () => take(() => true), {
    id: 'clearQuestionsButton',
    'aria-label': 'Clear viewer questions',
  })
  const line = createFadingLine('questionQueueStatus')
  let questions: ViewerQuestion[] = []

  function createQuestionRow(question: ViewerQuestion): HTMLElement {
    const { message } = question
    const { platform, authorName } = chatDisplayMessage(message)
    const asked = `${authorName} on ${platformNames[platform]}`
    return element(
      'li',
      { class: 'row questionItem', 'data-platform': platform },
      element(
        'div',
        {},
        element(
          'p',
          { class: 'questionMeta' },
          element('span', { class: 'badge', 'data-platform': platform, text: platformNames[platform] }),
          element('bdi', { text: authorName }),
          element('span', { class: 'caption', text: clockTime(message.publishedAt) }),
        ),
        element('p', { class: 'questionText', dir: 'auto', text: message.message }),
      ),
      element(
        'div',
        { class: 'rowActions questionActions' },
        createButton('Read to Me', 'secondary', () => line.say(read(question), 'waiting'), {
          'aria-label': `Read to Me: ${asked}`,
        }),
        createButton('Dismiss', 'quiet', () => take((other) => other === question), {
          'aria-label': `Dismiss: ${asked}`,
        }),
      ),
    )
  }

  function renderQuestionQueue(): void {
    setText(said, summary(questions.length))
    replaceKeyedChildren(list, questions, keyOf, createQuestionRow)
    setFlag(clearButton, 'disabled', questions.length === 0)
    show(clearButton, questions.length > 0)
    show(said, questions.length > 0)
    show(list, questions.length > 0)
    show(empty, questions.length === 0)
  }

  function take(leaves: (question: ViewerQuestion) => boolean): void {
    const gone = questions.filter(leaves)
    if (gone.length === 0) return
    questions = questions.filter((question) => !leaves(question))
    for (const question of gone) removed(question)
    renderQuestionQueue()
  }

  const renderNewQuestions = sparingly(renderQuestionQueue, BETWEEN_QUESTIONS)

  renderQuestionQueue()
  return {
    root: createCard(
      { id: 'questionQueueCard', title: 'Viewer questions', aside: clearButton },
      said,
      list,
      line.root,
      empty,
    ),
    get viewerQuestions() {
      return questions
    },
    add(question) {
      questions = [...questions, question]
      if (questions.length > MOST_QUESTIONS) removed(questions.shift()!)
      renderNewQuestions()
    },
    moderate: (removal) => take(({ message }) => chatRemovedBy(removal, message)),
    clear: () => take(() => true),
  }
}
