import { chatRemovedBy, type Removal } from '@qiv/events/chat-moderation'
import { counted } from '../../../base/core/counted.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { platformNames } from '../../../base/core/platforms.ts'
import {
  clockTime,
  createButton,
  createCard,
  createEmptyState,
  createFadingLine,
  element,
  leaveRow,
  replaceKeyedChildren,
  secondHand,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { ChatScope } from '../../../base/window-shell/window/index.ts'
import { shownName } from '../../chat-readers/chat-display-name.ts'
import type { TavrinChatMessage } from '../../chat-readers/chat-message.ts'

const MOST_QUESTIONS = 100
/** While the creator points or writes there: in a busy chat, the rows would go on sliding under their hands. */
const MOST_IN_USE = 200

/** A viewer's question that waits for the creator. */
export interface ViewerQuestion {
  readonly message: TavrinChatMessage
  readonly scope: ChatScope
}

export interface QuestionActions {
  /** Answers why it can't be read aloud; nothing when it is. */
  read(question: ViewerQuestion): string
  /** The creator leaves it unanswered. */
  dismissed(question: ViewerQuestion): void
  /** The question left the queue. */
  removed(question: ViewerQuestion): void
}

/** What a feature adds to a question's row. */
export interface QuestionAnswerView {
  readonly buttons: readonly HTMLElement[]
  /** Stands beneath the question. */
  readonly root: HTMLElement
}

/** The questions that wait, for every feature that deals with them. */
export interface WaitingQuestions {
  /** The oldest first. */
  readonly viewerQuestions: readonly ViewerQuestion[]
  /** The one that the creator heard of last: “that question”. It may wait no longer. */
  latest: ViewerQuestion | undefined
  /** Each question in the moment in which it is asked. */
  readonly asked: Listeners<ViewerQuestion>
  /** Others wait than before. */
  readonly changed: Listeners<void>
  /** Reads it aloud. Answers why it can't be; nothing when it is. */
  read(question: ViewerQuestion): string
  remove(question: ViewerQuestion): void
  /** From now on each row has room for an answer. */
  provideAnswers(create: (question: ViewerQuestion) => QuestionAnswerView): void
}

export interface ViewerQuestions extends WaitingQuestions {
  readonly root: HTMLElement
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
export function createViewerQuestions({ read, dismissed, removed }: QuestionActions): ViewerQuestions {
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
  const asked = new Listeners<ViewerQuestion>()
  const changed = new Listeners<void>()
  let questions: ViewerQuestion[] = []
  let createAnswer: ((question: ViewerQuestion) => QuestionAnswerView) | undefined

  const remove = (question: ViewerQuestion) => take((other) => other === question)

  function readAloud(question: ViewerQuestion): string {
    waiting.latest = question
    return read(question)
  }

  function leaveUnanswered(question: ViewerQuestion): void {
    dismissed(question)
    remove(question)
  }

  function createQuestionRow(question: ViewerQuestion): HTMLElement {
    const { message } = question
    const { platform } = message
    const asker = shownName(message)
    const name = `${asker} on ${platformNames[platform]}`
    const answer = createAnswer?.(question)
    const dismiss = createButton('Dismiss', 'quiet', () => leaveRow(dismiss, () => leaveUnanswered(question)), {
      'aria-label': `Dismiss: ${name}`,
    })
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
          element('bdi', { text: asker }),
          element('span', { class: 'caption', text: clockTime(message.publishedAt) }),
        ),
        element('p', { class: 'questionText', dir: 'auto', text: message.message }),
      ),
      element(
        'div',
        { class: 'rowActions questionActions' },
        createButton('Read to Me', 'secondary', () => line.say(readAloud(question), 'waiting'), {
          'aria-label': `Read to Me: ${name}`,
        }),
        ...(answer?.buttons ?? []),
        dismiss,
      ),
      answer?.root,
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
    void changed.tell()
  }

  const waiting: ViewerQuestions = {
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
    latest: undefined,
    asked,
    changed,
    read: readAloud,
    remove,
    provideAnswers(create) {
      createAnswer = create
    },
    add(question) {
      questions = [...questions, question]
      const inUse = list.matches(':hover') || list.contains(document.activeElement)
      const most = inUse ? MOST_IN_USE : MOST_QUESTIONS
      while (questions.length > most) removed(questions.shift()!)
      secondHand.join(renderQuestionQueue)
      void asked.tell(question)
      void changed.tell()
    },
    moderate: (removal) => take(({ message }) => chatRemovedBy(removal, message)),
    clear: () => take(() => true),
  }
  renderQuestionQueue()
  return waiting
}
