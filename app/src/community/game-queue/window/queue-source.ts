/*
 * Offers the address of the queue's own overlay page for copying or dropping, and a sample of that
 * page in a frame. The address follows the desk's state at each draw, while the sample takes it
 * only when its button is pressed.
 */
import { createButton, createCard, createStatusLine, element, show } from '../../../base/page-tools/window/index.ts'
import { createSourceAddress } from '../../../stream/overlay-widgets/window/index.ts'
import type { QueueDesk } from './queue-card.ts'

const copied = 'Queue URL copied.'
const notCopied = 'Could not copy. Select and copy the URL above.'

/** A browser source of the queue's own, for who doesn't want it on a project. */
export function createQueueSourceCard(desk: QueueDesk, copy: (text: string) => Promise<unknown>): HTMLElement {
  const status = createStatusLine()
  const address = createSourceAddress({
    copy,
    outcome: (done) => status.say(done ? copied : notCopied, done ? 'good' : 'quiet'),
  })
  address.copyButton.dataset.q = 'copy'
  const frame = element('iframe', { class: 'queueSample', title: 'Sample of the queue', tabIndex: -1 })
  const sample = element('div', { 'data-queue-preview': '', hidden: true }, frame)
  function preview(shown: boolean): void {
    const url = desk.state?.overlayUrl
    // A hidden sample goes to about:blank, so the overlay page doesn't keep running unseen.
    frame.src = shown && url ? `${url}?preview=1` : 'about:blank'
    show(sample, shown)
    // Both buttons are declared further down, which works because preview runs only on a press,
    // after they exist.
    show(showButton, !shown)
    show(hideButton, shown)
  }
  const showButton = createButton('Show a sample', 'secondary', () => preview(true), { 'data-q': 'preview' })
  const hideButton = createButton('Hide the sample', 'secondary', () => preview(false), {
    'data-q': 'hide-preview',
    hidden: true,
  })
  desk.draws(() => {
    const url = desk.state?.overlayUrl
    // The size matches the 460 × 640 in the help text. Here and in the sample a query is appended
    // with '?', so overlayUrl must come without one. With no address, this string is built but not
    // used.
    const size = `${url}?layer-name=QIV%20Queue&layer-width=460&layer-height=640`
    address.show(url ? { url, dropAddress: size } : undefined)
  })
  return createCard(
    {
      title: 'In a browser source of its own',
      help: 'Only needed where your overlay project doesn’t show the queue. Add a “Browser” source of 460 × 640.',
      findBy: 'queue browser source, OBS',
    },
    address.root,
    status.root,
    element('div', { class: 'actions' }, showButton, hideButton),
    sample,
  )
}
