/*
 * Shows the address of each browser source with ways to copy or drag it, the steps for using it,
 * and whether it is connected. The elements are built once; `update` then changes only the state
 * words and the look of the copy buttons, from the times it is given. Copying by link or by button
 * runs the same function, and its outcome appears in one status line shared by all sources.
 */
import {
  createButton,
  createCard,
  createStateWord,
  createStatusLine,
  element,
  setAttribute,
  setState,
} from '../../window-shell/window/index.ts'
import type { AlertSourcesSeen } from '../bridge.ts'
import { type BrowserSource, browserSources, sourceConnected } from '../browser-source.ts'

export interface BrowserSourceCard {
  readonly root: HTMLElement
  /** Says which sources are there. */
  update(seen: AlertSourcesSeen, now: number): void
}

/**
 * Said after a copy that worked.
 */
const copied =
  'Alert URL copied. Paste it into a Browser source in your streaming studio on this computer, above your game and camera. Test before going live.'
/**
 * Relies on the link having been selected first, since Ctrl+C copies the selection.
 */
const notCopied =
  'Automatic copying was unavailable. The URL is selected; press Ctrl+C, then paste it into your studio’s Browser source.'

const steps = [
  'Add a “Browser” source to your scene, above your game and camera.',
  'Paste the address and enter the size shown above it.',
  'Send a test alert below. It shows in your scene a moment later.',
]

/** Where alerts come onto the stream: the addresses, how to use them, and whether it worked. */
export function createBrowserSourceCard(
  overlayOrigin: string,
  copy: (text: string) => Promise<unknown>,
): BrowserSourceCard {
  const outcome = createStatusLine()

  function createSource({ name, width, height, address, dropAddress }: BrowserSource) {
    const state = createStateWord('quiet', '')
    const link = element('a', { class: 'alertSourceLink', href: address, text: address, title: 'Drag into your scene' })
    // The main window is no browser: the link is only there to be dragged and copied.
    link.addEventListener('click', (event) => {
      // Keeps the click from leading the window away to the address; it copies instead.
      event.preventDefault()
      void copyAddress()
    })
    link.addEventListener('dragstart', ({ dataTransfer }) => {
      // The drag carries `dropAddress` instead of the address on show. It goes out both as a link
      // and as plain text, for targets that accept only one of them.
      dataTransfer?.setData('text/uri-list', dropAddress)
      dataTransfer?.setData('text/plain', dropAddress)
    })

    // A refused copy is handled here and doesn't reach the callers, so the click handler can leave
    // the promise alone.
    async function copyAddress(): Promise<void> {
      try {
        await copy(address)
        outcome.say(copied, 'good')
      } catch {
        // Selects the address so that the creator can copy it by hand, as the message then says.
        getSelection()?.selectAllChildren(link)
        outcome.say(notCopied)
      }
    }

    const copyButton = createButton('Copy', 'secondary', copyAddress, {
      'aria-label': `Copy the ${name.toLowerCase()} address`,
    })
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
      element('div', { class: 'alertSourceAddress' }, link, copyButton),
    )
    return { root, state, copyButton }
  }

  // Joins each source's data with its elements, so that `update` finds the format next to the
  // state word and button it has to change.
  const sources = browserSources(overlayOrigin).map((source) => ({ ...source, ...createSource(source) }))
  const root = createCard(
    { title: 'In your streaming software' },
    element(
      'div',
      { class: 'alertSourceColumns' },
      element('ul', { class: 'rows', 'aria-label': 'Browser sources' }, ...sources.map((source) => source.root)),
      element(
        'div',
        { class: 'alertSourceHelp' },
        element('ol', { class: 'steps' }, ...steps.map((text) => element('li', { text }))),
        element('p', {
          class: 'help',
          text: 'Or drag an address straight into your scene: name and size come with it.',
        }),
      ),
    ),
    outcome.root,
  )
  return {
    root,
    update(seen, now) {
      // True only while no source at all is connected. Then the landscape button stands out; as
      // soon as either format connects, both buttons are secondary, even if landscape is the one
      // still missing.
      const next = sources.every(({ format }) => !sourceConnected(seen[format], now))
      for (const { format, state, copyButton } of sources) {
        const connected = sourceConnected(seen[format], now)
        // The one thing to do while nothing shows alerts yet.
        setAttribute(copyButton, 'class', next && format === 'landscape' ? 'primary' : 'secondary')
        setState(state, connected ? 'good' : 'quiet', connected ? 'Connected' : 'Not added yet')
      }
    },
  }
}
