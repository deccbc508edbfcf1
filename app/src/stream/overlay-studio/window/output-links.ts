import { createStatusLine, element, setText } from '../../../base/page-tools/window/index.ts'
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
import { createOutputCard } from './output-card.ts'
import { projectsOpen, type StudioCard, type StudioTools } from './studio-card.ts'

const notLoaded = 'Load a connected project before copying its browser sources.'
const notCopied = 'Could not copy. Select the source name or URL above and copy it manually.'

export interface OutputLinks extends StudioCard {
  /** Names the project and the size of its sources. */
  readonly head: HTMLElement
  /** Which of the project's sources are there. */
  readonly connected: ReadonlySet<OverlayOutputKind>
  takeSeen(seen: OutputsSeen): void
}

/** The three browser sources of the open project, in the format that is open, to be copied. */
export function createOutputLinks(
  tools: StudioTools,
  copy: (text: string) => Promise<unknown>,
  id?: string,
): OutputLinks {
  const { editing, shell } = tools
  let seen: OutputsSeen = {}
  const connected = new Set<OverlayOutputKind>()
  const heading = element('h3')
  const dimensions = element('p', { class: 'help' })
  const status = createStatusLine(id)
  const cards = Object.keys(outputLabels).map(() =>
    createOutputCard({
      copy: async (text) => {
        if (!projectsOpen(tools)) throw new Error(notLoaded)
        await copy(text)
      },
      copied(what) {
        if (what) status.say(`${what} copied for ${heading.textContent}.`, 'good')
        else status.say(projectsOpen(tools) ? notCopied : notLoaded, 'waiting')
      },
    }),
  )

  function update(): void {
    const { id, canvasFormat } = editing.project
    const { width, height } = canvasSizes[canvasFormat]
    setText(heading, `${projectTitle(editing.project)} · Browser links`)
    setText(dimensions, `${formatNames[canvasFormat]} · set every browser source to ${width} × ${height}`)
    const showsAlerts = projectWidgetShown(editing.layout, 'alert')
    connected.clear()
    for (const [place, output] of projectOutputs(shell.settings.overlayOrigin, editing).entries()) {
      const isConnected = isThere(seen[outputSeenKey(output.kind, id, canvasFormat)])
      cards[place]?.show(output, { connected: isConnected, showsAlerts })
      if (isConnected) connected.add(output.kind)
    }
  }

  return {
    head: element('div', {}, heading, dimensions),
    root: element('div', {}, element('div', { class: 'outputCards' }, ...cards.map((card) => card.root)), status.root),
    update,
    connected,
    takeSeen(next) {
      seen = next
      update()
    },
  }
}
