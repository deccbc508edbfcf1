/*
 * Builds the card of one browser source: what it is for, its address and its name, with buttons
 * that copy the last two. The caller provides copy and hears through copied how it went, in words
 * on success and as undefined on failure. The project's details are missing until show runs; show
 * can run again at any time, since it only writes into elements that already exist.
 */
import {
  createButton,
  createStateWord,
  element,
  setAttribute,
  setState,
  setText,
} from '../../../base/page-tools/window/index.ts'
import type { OverlayBrowserOutput, OverlayOutputKind } from '../../overlay-widgets/project-outputs.ts'
import { backgroundSourceOptionalNote } from '../../overlay-widgets/stream-sources.ts'
import { createSourceAddress } from '../../overlay-widgets/window/index.ts'

const COPIED_SHOWN = 1500

/** What viewers see of each page, and where it belongs. */
const purposes: Readonly<Record<OverlayOutputKind, string>> = {
  background: `${backgroundSourceOptionalNote} If you use the optional Background, put it below your game and camera. Starting Soon, Be Right Back and Ending bring their own.`,
  foreground: 'Chat, names, goals and sponsors. Put it above your game and camera.',
  'alerts-giveaways': 'Alerts, giveaways and polls, each for a moment. Put it on top.',
}
/** Projects for between games begin like this. */
const withoutAlerts = 'This project shows no alerts yet. To see them here, add “Alerts” to its scene in Project Editor.'

export interface OutputCard {
  readonly root: HTMLElement
  show(output: OverlayBrowserOutput, state: { connected: boolean; showsAlerts: boolean }): void
}

export interface OutputCardOptions {
  copy(text: string): Promise<unknown>
  /** What was copied, in words; nothing when it couldn't be. */
  copied(what: string | undefined): void
}

/** One of a project's browser sources: its address and its name, to be copied or dragged into a scene. */
export function createOutputCard({ copy, copied }: OutputCardOptions): OutputCard {
  const heading = element('h3')
  const state = createStateWord('quiet', '')
  const purpose = element('p', { class: 'help' })
  const name = element('span', { class: 'outputName' })
  const copyName = createButton('Copy name', 'quiet', async () => {
    try {
      // Read from the element at the press, so the button copies the name that show wrote last.
      await copy(name.textContent ?? '')
      sayCopied(copyName, 'Copy name')
      copied('Source name')
    } catch {
      // Selects the name, so that it can still be copied by hand; undefined tells the caller that
      // copying failed.
      getSelection()?.selectAllChildren(name)
      copied(undefined)
    }
  })
  const address = createSourceAddress({
    copy,
    outcome(done) {
      // Uses address inside its own options, so outcome must not run before createSourceAddress
      // has returned.
      if (done) sayCopied(address.copyButton, 'Copy URL')
      copied(done ? 'Private browser URL' : undefined)
    },
  })
  setText(address.copyButton, 'Copy URL')

  // The label to return to is passed in, because reading it from the button could pick up
  // “Copied!” when a second press comes within the 1500 ms.
  function sayCopied(button: HTMLButtonElement, label: string): void {
    setText(button, 'Copied!')
    setTimeout(() => setText(button, label), COPIED_SHOWN)
  }

  return {
    root: element(
      'section',
      { class: 'card outputCard' },
      element('header', { class: 'cardHead' }, heading, state),
      purpose,
      address.root,
      element('div', { class: 'outputSourceName' }, name, copyName),
    ),
    show(output, { connected, showsAlerts }) {
      const { kind, label, sourceName } = output
      setText(heading, label)
      // Only the alerts card depends on showsAlerts: 'alerts-giveaways' with false explains how to
      // add alerts, while 'foreground' with false keeps its usual purpose.
      setText(purpose, kind === 'alerts-giveaways' && !showsAlerts ? withoutAlerts : purposes[kind])
      setText(name, sourceName)
      setAttribute(name, 'title', sourceName)
      address.show(output)
      setAttribute(address.link, 'data-output', kind)
      // Goes to the alerts card alone, as an id may stand only once in a page that holds several
      // of these cards.
      setAttribute(address.link, 'id', kind === 'alerts-giveaways' ? 'studioAlertUrl' : undefined)
      // The visible button text is the same on each card, so the accessible name says which source
      // is meant.
      setAttribute(address.copyButton, 'aria-label', `Copy URL of ${label}`)
      setAttribute(copyName, 'aria-label', `Copy name of ${label}`)
      setState(state, connected ? 'good' : 'quiet', connected ? 'Connected' : 'Not added yet')
    },
  }
}
