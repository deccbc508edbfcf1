/*
 * Lays out the open project's browser sources as cards, under a heading that gives the size to
 * set, with one status line that the cards share. The cards are made once and filled by update,
 * from the project, its layout and the pages that onStream lists, so update has to run before they
 * show anything useful.
 */
import { createStatusLine, element, setText } from '../../../base/page-tools/window/index.ts'
import { canvasSizes } from '../../overlay-projects/widget-placement.ts'
import { formatNames } from '../../overlay-widgets/browser-source.ts'
import { outputLabels, projectOutputs, projectTitle } from '../../overlay-widgets/project-outputs.ts'
import { projectWidgetShown } from '../../overlay-widgets/widget-visibility.ts'
import { createOutputCard } from './output-card.ts'
import { projectsOpen, type StudioCard, type StudioTools } from './studio-card.ts'

const notLoaded = 'Load a connected project before copying its browser sources.'
const notCopied = 'Could not copy. Select the source name or URL above and copy it manually.'

export interface OutputLinks extends StudioCard {
  /** Names the project and the size of its sources. */
  readonly head: HTMLElement
}

/** The three browser sources of the open project, in the format that is open, to be copied. */
export function createOutputLinks(
  tools: StudioTools,
  copy: (text: string) => Promise<unknown>,
  id?: string,
): OutputLinks {
  const { editing, shell, onStream } = tools
  const heading = element('h3')
  const dimensions = element('p', { class: 'help' })
  const status = createStatusLine(id)
  // Only the number of keys counts here: update pairs cards with outputs by their position, not by
  // kind.
  const cards = Object.keys(outputLabels).map(() =>
    createOutputCard({
      copy: async (text) => {
        // Thrown rather than said, so that the card takes its path for a failed copy. For the
        // source name that ends in copied(undefined), where the same check picks notLoaded over
        // notCopied.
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
    const { canvasFormat } = editing.project
    const { width, height } = canvasSizes[canvasFormat]
    setText(heading, `${projectTitle(editing.project)} · Browser links`)
    setText(dimensions, `${formatNames[canvasFormat]} · set every browser source to ${width} × ${height}`)
    const showsAlerts = projectWidgetShown(editing.layout, 'alert')
    const pages = onStream.pages()
    for (const [place, output] of projectOutputs(shell.settings.overlayOrigin, editing).entries()) {
      // An output without a card at its place is passed over.
      cards[place]?.show(output, { connected: pages.includes(output.kind), showsAlerts })
    }
  }

  return {
    head: element('div', {}, heading, dimensions),
    root: element('div', {}, element('div', { class: 'outputCards' }, ...cards.map((card) => card.root)), status.root),
    update,
  }
}
