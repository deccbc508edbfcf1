import {
  createButton,
  createStatusLine,
  element,
  onceAtATime,
  type StatusLine,
} from '../../../base/page-tools/window/index.ts'
import { createOutputLinks, type OutputLinks } from './output-links.ts'
import type { StudioTools } from './studio-card.ts'

export interface OutputsPageOptions {
  copy(text: string): Promise<unknown>
  /** Sends an invented follower to the stream, and says how that goes. Answers whether viewers see it. */
  sendTest(say: StatusLine['say']): Promise<boolean>
}

const queued =
  'Test queued. Look in your broadcasting software’s active Alerts & Giveaways source. This is not confirmation of display; other active local alert sources may also show it.'

const capture = [
  'In OBS, Meld, TikTok Studio, or Streamlabs, add the URL above as a ',
  element('strong', { text: 'Browser source' }),
  '. Do not add QIV Tavrin as a Window, Application, Display, or Screen capture. If QIV appears inside itself, hide or remove that capture layer and keep only the Browser source.',
]

/** The browser sources of the open project, with a test and what goes wrong most. */
export function createOutputsPage(tools: StudioTools, { copy, sendTest }: OutputsPageOptions): OutputLinks {
  const links = createOutputLinks(tools, copy, 'projectSourceCopyStatus')
  const testStatus = createStatusLine('projectBroadcastTestStatus')
  const test = createButton(
    'Send a test alert',
    'secondary',
    () =>
      onceAtATime(test, async () => {
        // Otherwise it has just been said why nobody sees it.
        if (await sendTest(testStatus.say)) testStatus.say(queued, 'good')
      }),
    { id: 'testProjectBroadcast' },
  )
  const root = element(
    'div',
    { class: 'outputsPage' },
    element('section', { class: 'card outputsHead' }, links.head, test, testStatus.root),
    links.root,
    element(
      'section',
      { class: 'card' },
      element('h3', { text: 'Prevent a repeating-window capture' }),
      element('p', { class: 'help' }, ...capture),
    ),
  )
  return { ...links, root }
}
