import {
  createButton,
  createStatusLine,
  element,
  onceAtATime,
  type StatusLine,
  setText,
} from '../../../base/page-tools/window/index.ts'
import { canvasSizes } from '../../overlay-projects/widget-placement.ts'
import { formatNames } from '../../overlay-widgets/browser-source.ts'
import { isThere, type OutputsSeen, outputSeenKey } from '../../overlay-widgets/outputs-seen.ts'
import {
  type OverlayOutputKind,
  outputLabels,
  projectOutputs,
  projectTitle,
} from '../../overlay-widgets/project-outputs.ts'
import { projectWidgetShown } from '../../overlay-widgets/widget-visibility.ts'
import { createOutputCard, withoutAlerts } from './output-card.ts'
import { projectsOpen, type StudioCard, type StudioTools } from './studio-card.ts'

export interface OutputsPageOptions {
  copy(text: string): Promise<unknown>
  /** Sends an invented follower to the stream, and says how that goes. Answers whether it was sent. */
  sendTest(say: StatusLine['say']): Promise<boolean>
}

export interface OutputsPage extends StudioCard {
  /** Which of the project's sources are there. */
  readonly connected: ReadonlySet<OverlayOutputKind>
  takeSeen(seen: OutputsSeen): void
}

const queued =
  'Test queued. Look in your broadcasting software’s active Alerts & Giveaways source. This is not confirmation of display; other active local alert sources may also show it.'

const capture = [
  'In OBS, Meld, TikTok Studio, or Streamlabs, add the URL above as a ',
  element('strong', { text: 'Browser source' }),
  '. Do not add QIV Tavrin as a Window, Application, Display, or Screen capture. If QIV appears inside itself, hide or remove that capture layer and keep only the Browser source.',
]

/** The three browser sources of the open project, in the format that is open. */
export function createOutputsPage(tools: StudioTools, { copy, sendTest }: OutputsPageOptions): OutputsPage {
  const { editing, shell } = tools
  let seen: OutputsSeen = {}
  const connected = new Set<OverlayOutputKind>()
  const showsAlerts = () => projectWidgetShown(editing.layout, 'alert')
  const heading = element('h3')
  const dimensions = element('p', { class: 'help' })
  const status = createStatusLine('projectSourceCopyStatus')
  const cards = Object.keys(outputLabels).map(() =>
    createOutputCard({
      copy: async (text) => {
        if (!projectsOpen(tools)) throw new Error('No project is open.')
        await copy(text)
      },
      copied(what) {
        if (what) status.say(`${what} copied for ${heading.textContent}.`, 'good')
        else status.say('Could not copy. Select the source name or URL above and copy it manually.', 'waiting')
      },
    }),
  )
  const testStatus = createStatusLine('projectBroadcastTestStatus')
  const test = createButton(
    'Send a test alert',
    'secondary',
    () =>
      onceAtATime(test, async () => {
        if (!(await sendTest(testStatus.say))) return
        if (showsAlerts()) testStatus.say(queued, 'good')
        else testStatus.say(withoutAlerts, 'waiting')
      }),
    { id: 'testProjectBroadcast' },
  )
  const root = element(
    'div',
    { class: 'outputsPage' },
    element('section', { class: 'card outputsHead' }, element('div', {}, heading, dimensions), test, testStatus.root),
    element('div', { class: 'outputCards' }, ...cards.map((card) => card.root)),
    status.root,
    element(
      'section',
      { class: 'card' },
      element('h3', { text: 'Prevent a repeating-window capture' }),
      element('p', { class: 'help' }, ...capture),
    ),
  )

  function update(): void {
    const { id, canvasFormat } = editing.project
    const { width, height } = canvasSizes[canvasFormat]
    setText(heading, `${projectTitle(editing.project)} · Browser links`)
    setText(dimensions, `${formatNames[canvasFormat]} · set every browser source to ${width} × ${height}`)
    const outputs = projectOutputs(shell.settings.overlayOrigin, editing)
    connected.clear()
    for (const [place, output] of outputs.entries()) {
      const isConnected = isThere(seen[outputSeenKey(output.kind, id, canvasFormat)])
      cards[place]?.show(output, { connected: isConnected, showsAlerts: showsAlerts() })
      if (isConnected) connected.add(output.kind)
    }
  }
  return {
    root,
    update,
    connected,
    takeSeen(next) {
      seen = next
      update()
    },
  }
}
