/*
 * Shows the open project's output links in a panel that a button opens and closes. The links are
 * built at the first opening and kept from then on, and they are refreshed on opening and on
 * updates while open.
 */
import { createButton, element, setAttribute, setClass, show } from '../../../base/page-tools/window/index.ts'
import { createOutputLinks, type OutputLinks } from './output-links.ts'
import type { StudioCard, StudioTools } from './studio-card.ts'

export interface BroadcasterLinks extends StudioCard {
  /** Opens and closes them. */
  readonly button: HTMLButtonElement
}

/** The open project's browser sources beneath the bar, for whoever doesn't want to leave the canvas. */
export function createBroadcasterLinks(tools: StudioTools, copy: (text: string) => Promise<unknown>): BroadcasterLinks {
  let links: OutputLinks | undefined
  let isOpen = false
  const root = element('section', { id: 'broadcasterLinksPanel', class: 'card', 'aria-label': 'Broadcaster links' })
  const button = createButton('Broadcaster links', 'secondary', () => open(!isOpen), {
    id: 'editorBroadcasterLinks',
    'aria-controls': root.id,
  })

  function open(wanted: boolean): void {
    isOpen = wanted
    show(root, wanted)
    setClass(button, 'active', wanted)
    setAttribute(button, 'aria-expanded', String(wanted))
    if (!wanted) return
    if (!links) {
      links = createOutputLinks(tools, copy)
      root.append(links.head, links.root)
    }
    links.update()
  }
  // Starts closed through the same function, so visibility, button state and aria-expanded agree
  // from the beginning.
  open(false)

  return {
    root,
    button,
    // A closed panel skips updates, since opening it refreshes the links anyway.
    update() {
      if (isOpen) links?.update()
    },
  }
}
