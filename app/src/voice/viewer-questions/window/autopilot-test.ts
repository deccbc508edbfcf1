/*
 * Builds a card in which a made-up question can be tried out for a chosen platform. The card
 * judges nothing itself: it hands both values to tryOut and shows the sentence that comes back.
 */
import { type PlatformId, platformChoices, supportedSourcePlatforms } from '../../../base/core/platforms.ts'
import {
  createButton,
  createCard,
  createField,
  createSelect,
  createStatusLine,
  element,
  onceAtATime,
} from '../../../base/page-tools/window/index.ts'

/** Shows what the autopilot would do with a question that nobody asked. */
export function createAutopilotTest(tryOut: (question: string, platform: PlatformId) => Promise<string>): HTMLElement {
  const question = element('input', {
    id: 'autopilotTestQuestion',
    type: 'text',
    maxLength: 500,
    autocomplete: 'off',
    placeholder: 'What time do you stream?',
  })
  const platform = createSelect(platformChoices(supportedSourcePlatforms), () => {}, { id: 'autopilotTestPlatform' })
  const result = createStatusLine('autopilotTestResult')
  result.root.dir = 'auto'
  const run = createButton('Try it privately', 'secondary', () =>
    onceAtATime(run, async () => {
      // A blank question gets no progress line, because the autopilot's tryOut replies to it at
      // once without calling the service.
      if (question.value.trim()) result.say('Preparing a private answer and checking safety…')
      // There is no catch here. The autopilot's tryOut turns a failed request into a sentence,
      // which is shown like any other result.
      result.say(await tryOut(question.value, platform.value as PlatformId))
    }),
  )
  return createCard(
    {
      id: 'autopilotTestCard',
      title: 'Try an answer',
      help: 'See what would happen to a viewer’s question. Nothing is posted or said.',
      findBy: 'autopilot, question, test answer',
    },
    element('div', { class: 'fieldRow' }, createField('A pretend question', question), createField('From', platform)),
    element('div', { class: 'actions' }, run),
    result.root,
  )
}
