/*
 * Shows the service's messages as cards in one fixed section and remembers which of them were
 * dismissed. Each `sync` filters the messages by the remembered ids and rebuilds the cards only if
 * the remainder differs from what was drawn last. A dismissal is stored first and its card removed
 * afterwards, so that the next `sync` leaves the message out.
 */
import { texts } from '../../core/normalize.ts'
import type { PageStorage } from '../../core/page-storage.ts'
import type { Message } from '../../core/service-contract.ts'
import { createButton, element, pageStorage, show } from '../../page-tools/window/index.ts'

type OpenAction = Exclude<Message['action'], ''>

export interface AppMessageBannerOptions {
  open(action: OpenAction): void
  storage?: PageStorage
}

export interface AppMessageBanner {
  readonly root: HTMLElement
  /** Shows these messages, less the dismissed ones. */
  sync(messages: readonly Message[]): void
}

const DISMISSED_KEY = 'qiv-dismissed-app-messages'
const MOST_DISMISSED = 50
const ID_LENGTH = 36

const actionLabels: Readonly<Record<OpenAction, string>> = {
  connections: 'Open Connection Center',
  account: 'Open Account & Settings',
}

const style = `
.appMessages {
  position: fixed; z-index: 60; inset: 14px 14px auto;
  display: grid; gap: 8px; max-height: calc(40dvh - 28px); overflow: hidden auto;
}
.appMessage {
  --tone: #a06bff;
  display: flex; flex-wrap: wrap; align-items: center; gap: 8px 24px;
  padding: 8px 16px; border-radius: 10px; overflow-wrap: anywhere;
  background: color-mix(in srgb, var(--raised), var(--tone) 12%);
  box-shadow: inset 3px 0 0 var(--tone), var(--shadow);
}
.appMessage.warning { --tone: var(--waiting); }
.appMessage > :first-child { flex: 1 1 320px; }
.appMessage p { margin: 0; }
.appMessageActions { display: flex; flex-wrap: wrap; gap: 8px; }
`

/** The dismissed ids, the latest last. What storage refuses is remembered while the page runs. */
function createDismissals(storage: PageStorage) {
  // Stays empty as long as storage accepts each write. After a refusal it holds the whole list,
  // not just the newest id.
  let unsaved: string[] = []
  const read = () => [...texts(storage.read(DISMISSED_KEY), MOST_DISMISSED, ID_LENGTH), ...unsaved]
  return {
    read,
    add(id: string) {
      // An id that is dismissed again moves to the end, and beyond 50 the earliest ones are
      // dropped.
      const next = [...read().filter((other) => other !== id), id].slice(-MOST_DISMISSED)
      unsaved = storage.write(DISMISSED_KEY, next) ? [] : next
    },
  }
}

/** The service's short messages, on top of the window until they are dismissed. */
export function createAppMessageBanner({ open, storage = pageStorage() }: AppMessageBannerOptions): AppMessageBanner {
  const dismissals = createDismissals(storage)
  let shown = ''
  if (!document.getElementById('appMessagesStyle')) {
    document.head.append(element('style', { id: 'appMessagesStyle', text: style }))
  }
  // Only one banner may stand in the document, so a new one takes the place of the former.
  document.getElementById('appMessages')?.remove()
  const root = element('section', {
    id: 'appMessages',
    class: 'appMessages',
    'aria-label': 'Messages from QIV',
    hidden: true,
  })
  document.body.append(root)
  // The window makes room, so that no message covers a button, least of all the one that it leads to.
  new ResizeObserver(() => {
    const { offsetHeight } = root
    // The 14 matches the section's distance from the top: 50 pixels of cards make 64px of room,
    // and a height of 0 makes 0px, without the distance.
    document.body.style.setProperty('--messages-room', `${offsetHeight && offsetHeight + 14}px`)
  }).observe(root)

  function dismiss(id: string, card: HTMLElement): void {
    dismissals.add(id)
    card.remove()
    show(root, root.childElementCount > 0)
    // The signature no longer matches the cards. No list serializes to an empty string, so the
    // next `sync` is sure to draw.
    shown = ''
  }

  function createMessageCard({ id, title, body, tone, action }: Message): HTMLElement {
    const card = element(
      'div',
      { class: tone === 'warning' ? 'appMessage warning' : 'appMessage', role: 'status', 'data-message-id': id },
      element('div', {}, element('strong', { text: title }), element('p', { text: body })),
      element(
        'div',
        { class: 'appMessageActions' },
        action && createButton(actionLabels[action], 'primary', () => open(action)),
        createButton('Dismiss', 'secondary', () => dismiss(id, card)),
      ),
    )
    return card
  }

  return {
    root,
    sync(messages) {
      const dismissed = dismissals.read()
      const kept = messages.filter(({ id }) => !dismissed.includes(id))
      const signature = JSON.stringify(kept)
      // Equal content leaves the elements in place, so a snapshot that repeats the messages
      // doesn't take the focus from a button in a card.
      if (signature === shown) return
      shown = signature
      root.replaceChildren(...kept.map(createMessageCard))
      show(root, kept.length > 0)
    },
  }
}
