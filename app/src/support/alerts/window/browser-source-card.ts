/*
 * Builds the card with one browser source address for each canvas format, the steps for using it
 * and a button for a test alert. The elements are made once and start without addresses; update
 * fills them in place and has to be called after creation and after each change of project or
 * stream. It picks the project whose alerts are shown, which needn't be the open one. Copying,
 * tests and obstacles all report to the same status line, so the latest message replaces the one
 * before.
 */
import {
  allowUnless,
  createButton,
  createCard,
  createStateWord,
  createStatusLine,
  element,
  type StatusLine,
  setButtonKind,
  setClass,
  setState,
  setText,
} from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { projectOf } from '../../../stream/overlay-projects/project-layout.ts'
import {
  canvasFormats,
  canvasSizes,
  type OverlayStudioCanvasFormat,
} from '../../../stream/overlay-projects/widget-placement.ts'
import { formatNames } from '../../../stream/overlay-widgets/browser-source.ts'
import { projectOutput } from '../../../stream/overlay-widgets/project-outputs.ts'
import { createSourceAddress, type OnStream } from '../../../stream/overlay-widgets/window/index.ts'

export interface BrowserSourceCard {
  readonly root: HTMLElement
  /** Gives the addresses of the open project, or of one that shows alerts, and says which sources are there. */
  update(): void
  /** `obstacle`: why no test can be sent now. */
  allowTest(obstacle: string): void
}

const copied =
  'Alert URL copied. Paste it into a Browser source in your streaming studio on this computer, above your game and camera. Test before going live.'
const notCopied =
  'Automatic copying was unavailable. The URL is selected; press Ctrl+C, then paste it into your studio’s Browser source.'

const steps = [
  'Add a “Browser” source to your scene, above your game and camera.',
  'Paste the address and enter the size shown above it.',
  'Send a test alert. It shows in your scene a moment later.',
]

export interface BrowserSourceOptions {
  /**
   * Held as an object and read anew in each update, so that a change of the open project is seen.
   */
  editing: Pick<Editing, 'project' | 'config'>
  onStream: Pick<OnStream, 'layoutFor' | 'pages'>
  copy(text: string): Promise<unknown>
  test(say: StatusLine['say']): void
}

/** Where alerts come onto the stream: the addresses, how to use them, and whether it worked. */
export function createBrowserSourceCard(
  overlayOrigin: string,
  { editing, onStream, copy, test }: BrowserSourceOptions,
): BrowserSourceCard {
  const outcome = createStatusLine()
  const whose = element('p', { class: 'help' })

  function createSource(format: OverlayStudioCanvasFormat) {
    const name = formatNames[format]
    const { width, height } = canvasSizes[format]
    const state = createStateWord('quiet', '')
    const link = createSourceAddress({
      copy,
      outcome: (done) => (done ? outcome.say(copied, 'good') : outcome.say(notCopied)),
    })
    // The copy buttons would otherwise have the same name for a screen reader; this gives “Copy
    // the portrait address”, for example.
    link.copyButton.setAttribute('aria-label', `Copy the ${name.toLowerCase()} address`)
    const root = element(
      'li',
      { class: 'alertSource' },
      element(
        'div',
        { class: 'alertSourceHead' },
        element('strong', { text: name }),
        element('span', { class: 'caption', text: `${width} × ${height}` }),
        state,
      ),
      link.root,
    )
    // The parts that update changes later are handed out beside the element that holds them.
    return { format, root, state, link }
  }

  const sources = canvasFormats.map(createSource)
  // The test gets the card's status line to speak through, as its outcome may come long after the
  // press.
  const testButton = createButton('Send a test alert', 'secondary', () => test(outcome.say))
  const root = createCard(
    { id: 'alertSources', title: 'In your streaming software', findBy: 'OBS, browser source, overlay, test alert' },
    whose,
    element(
      'div',
      { class: 'alertSourceColumns' },
      element('ul', { class: 'rows', 'aria-label': 'Browser sources' }, ...sources.map((source) => source.root)),
      element(
        'div',
        { class: 'alertSourceHelp' },
        element('ol', { class: 'steps' }, ...steps.map((text) => element('li', { text }))),
        testButton,
        element('p', {
          class: 'help',
          text: 'Or drag an address straight into your scene: name and size come with it.',
        }),
        element('p', {
          class: 'help',
          text: 'Added, but not connected? Your streaming software was opened first: refresh the source there.',
        }),
      ),
    ),
    outcome.root,
  )
  return {
    root,
    allowTest(obstacle) {
      // Status drawings repeat often. A reason that the button already has as its title isn't said
      // again, so a message about copying stays; an empty obstacle after a real one clears the
      // line.
      if (testButton.title !== obstacle) outcome.say(obstacle)
      allowUnless(testButton, obstacle)
    },
    update() {
      const { project, config } = editing
      // Those for between games begin without alerts: their sources would stay empty all evening.
      const shown = projectOf(config, onStream.layoutFor('alert').id)
      // Finishes the sentence below. With “Live” shown while “Ending” is open, it reads: With the
      // design and places of “Live”. Your open project is “Ending”.
      const open = shown.id === project.id ? ', your open project.' : `. Your open project is “${project.name}”.`
      setText(whose, `With the design and places of “${shown.name}”${open}`)
      const isThere = (format: OverlayStudioCanvasFormat) => onStream.pages(shown, format).includes('alerts-giveaways')
      // True only while no format has its source open. One connected source, in either format,
      // turns all copy buttons secondary.
      const next = !canvasFormats.some(isThere)
      setClass(root, 'sourcesConnected', !next)
      for (const { format, state, link } of sources) {
        // The address is built for the project that shows alerts, while the highlighted button
        // below goes by the canvas format of the open project.
        link.show(projectOutput('alerts-giveaways', overlayOrigin, { project: shown, config }, format))
        const connected = isThere(format)
        // While no source is connected, copying its address is the next step.
        setButtonKind(link.copyButton, next && format === project.canvasFormat ? 'primary' : 'secondary')
        setState(state, connected ? 'good' : 'quiet', connected ? 'Connected' : 'Not added yet')
      }
    },
  }
}
