/*
 * Builds the controls for one question's answer: a button that prepares a draft, an editor for it,
 * and buttons that post or speak it. The view keeps no state of its own. Each press calls the
 * answer object, and draw() copies that object's fields back into the page. Changes made
 * elsewhere, as by the autopilot, arrive through the answer's changed listeners and end in the
 * same draw().
 */
import {
  createButton,
  createField,
  element,
  secondHand,
  setFlag,
  setText,
  setValue,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { QuestionAnswerView } from '../../../chat/chat-feed/window/index.ts'
import { canWriteTo } from '../../../chat/chat-readers/chat-platforms.ts'
import type { QuestionAnswer } from './question-answer.ts'

const LONGEST_ANSWER = 500

function prepareLabel({ work, suggestion }: QuestionAnswer): string {
  if (work === 'preparing') return 'Preparing…'
  // An empty suggestion still counts as prepared: the service had nothing usable, and the editor
  // opens blank for the creator's own words.
  return suggestion === undefined ? 'Prepare Suggested Answer' : 'Prepare a New Answer'
}

function approveLabel({ work, maybePosted, question }: QuestionAnswer): string {
  if (!canWriteTo(question.message.platform)) return 'Rumble sending unavailable'
  if (work === 'posting') return 'Posting…'
  if (work === 'posted') return 'Posted'
  return maybePosted ? 'Post Again…' : 'Approve and Post'
}

/** Where the creator reads an answer over before anybody else does. */
export function createAnswerView(
  answer: QuestionAnswer,
  /** Asks whether to post once more what may stand in the chat already. */
  confirmAgain: () => Promise<boolean>,
): QuestionAnswerView {
  /** What the creator does shows at once. What the autopilot does can wait for the page's next turn. */
  async function press(deed: () => unknown): Promise<void> {
    // The deed runs up to its first await before this draw. A post has set its work to 'posting'
    // by then, so the button is disabled before a second click can come.
    const done = deed()
    draw()
    await done
    draw()
  }

  const prepare = createButton('', 'secondary', () => press(() => answer.suggest()))
  const editor = element('textarea', {
    class: 'questionDraft',
    rows: 3,
    maxLength: LONGEST_ANSWER,
    dir: 'auto',
    oninput: () => press(() => answer.edit(editor.value)),
  })
  const approve = createButton('', 'secondary', async () => {
    if (!answer.maybePosted || (await confirmAgain())) await press(() => answer.post())
  })
  const speak = createButton('Speak Only', 'secondary', () => press(() => answer.speakOnly()))
  const drafted = element(
    'div',
    { class: 'questionAnswer' },
    createField('Review or edit before anything is posted', editor),
    element('div', { class: 'actions questionActions' }, approve, speak),
  )
  const line = element('p', { class: 'help questionDeliveryStatus', role: 'status' })

  function draw(): void {
    const { work, suggestion, draft, deliveryStatus, question } = answer
    setText(prepare, prepareLabel(answer))
    setFlag(prepare, 'disabled', work !== 'none')
    show(drafted, suggestion !== undefined)
    // An edit has reached the suggestion before this runs, so typing leaves the editor alone. Only
    // a draft that came from elsewhere replaces its text.
    if (suggestion !== undefined && editor.value !== suggestion) setValue(editor, suggestion)
    setText(approve, approveLabel(answer))
    // The draft is trimmed, so a text of spaces alone cannot be posted. Speak Only stays enabled
    // where the chat cannot be written to.
    setFlag(approve, 'disabled', work !== 'none' || draft === '' || !canWriteTo(question.message.platform))
    setText(line, deliveryStatus)
    show(line, deliveryStatus !== '')
  }

  answer.changed.add(() => secondHand.join(draw))
  draw()
  return { buttons: [prepare], root: element('div', { class: 'questionAnswerPlace' }, drafted, line) }
}
