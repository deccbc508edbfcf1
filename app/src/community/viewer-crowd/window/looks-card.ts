/*
 * Carries the remembered looks from one computer to another by download and import, and lists what
 * viewers can say. Both buttons run through `press`, which locks them, waits for the bridge and
 * puts the outcome into one status line. The card calls the bridge directly and not through the
 * desk, so it keeps a `busy` flag of its own beside the desk's.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { counted } from '../../../base/core/counted.ts'
import { createButton, createCard, createStatusLine, element } from '../../../base/page-tools/window/index.ts'
import type { viewerCrowdBridge } from '../bridge.ts'
import { crowdHelp } from '../crowd-command.ts'
import { type CrowdDesk, lockButtons } from './crowd-desk.ts'

type LooksBridge = Pick<BridgeOf<typeof viewerCrowdBridge>, 'exportViewerTavrins' | 'importViewerTavrins'>

/** What viewers can say, and how their looks come to another computer. */
export function createLooksCard(desk: CrowdDesk, bridge: LooksBridge): HTMLElement {
  const line = createStatusLine()
  let busy = false

  async function download(creator: string): Promise<string> {
    const { saved, count } = await bridge.exportViewerTavrins(creator)
    // Cancelling is an ordinary outcome and not an error, so `press` reports it in the same way as
    // a download. `add` does likewise when no file was chosen.
    return saved
      ? `Downloaded ${counted(count, 'remembered tavrin')}. Use Add from a download on your other computer.`
      : 'Download cancelled. Nothing was changed.'
  }

  async function add(creator: string): Promise<string> {
    const { imported, added, total } = await bridge.importViewerTavrins(creator)
    return imported
      ? `Added ${counted(added, 'tavrin')}; ${total} remembered in total. Newer copies on this computer were kept.`
      : 'No file chosen. Nothing was changed.'
  }

  // Makes the handler for a button: `doing` is said during the work, and the sentence `work`
  // returns is said after it. As `busy` is shared, one button's work locks the other too.
  const press = (doing: string, work: (creator: string) => Promise<string>) => async () => {
    const { creator } = desk
    busy = true
    draw()
    // Said after drawing, because `draw` empties the line when the creator has changed.
    line.say(doing)
    try {
      const outcome = await work(creator)
      // While this waited, another creator may have been chosen. The work is done all the same,
      // but its outcome isn't told to the wrong one.
      if (creator === desk.creator) line.say(outcome, 'good')
    } catch (error) {
      const unknown = 'That did not finish. Your remembered tavrins are unchanged; try again.'
      if (creator === desk.creator) line.say(friendlyBridgeError(error, unknown), 'bad')
    }
    // Reached after a failure too, since the error is caught above. Otherwise both buttons would
    // stay locked.
    busy = false
    draw()
  }
  const buttons = [
    createButton('Download looks', 'secondary', press('Preparing the download…', download)),
    createButton('Add from a download', 'secondary', press('Choose a Viewer Tavrins download…', add)),
  ]
  // For whom the line was last drawn, so that `draw` notices a change and drops the former
  // creator's message.
  let owner = desk.creator

  function draw(): void {
    if (owner !== desk.creator) line.say('')
    owner = desk.creator
    // A third argument replaces the default `desk.busy`, so the desk's own state has to be named
    // here again.
    lockButtons(buttons, desk, busy || desk.busy)
  }

  desk.draws(draw)
  const { help, colors, robots, animals, jobs, styles } = crowdHelp
  return createCard(
    {
      title: 'Looks and commands',
      help: 'How each viewer looks is kept on this computer. Take it along when you stream from another one.',
      findBy: 'download, other computer, !tavrin help',
    },
    element('div', { class: 'actions' }, ...buttons),
    line.root,
    element(
      'section',
      { class: 'helpSection' },
      element('h4', { class: 'sectionHeading', text: 'What viewers can say' }),
      ...[help, colors, robots, animals, jobs, styles].map((text) => element('p', { text })),
    ),
  )
}
