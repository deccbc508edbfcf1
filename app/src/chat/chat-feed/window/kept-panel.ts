/*
 * Keeps chosen messages in a list beside the moving chat and opens the platforms' own chats.
 * `KeptChatMessages` holds the messages, and each change to it here is followed by `draw`, which
 * builds the list anew. Everything belongs to the creator set by `setContext`: buttons and late
 * answers compare the creator they started with to the current one, so that nothing of one creator
 * shows up under another.
 */
import type { Removal } from '@qiv/events/chat-moderation'
import { type PlatformId, platformNames } from '../../../base/core/platforms.ts'
import {
  createButton,
  createFadingLine,
  element,
  setAttribute,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { DetailResult } from '../../chat-readers/bridge.ts'
import type { ChatFilter } from '../../chat-readers/chat-platforms.ts'
import { KeptChatMessages, type KeptMessage } from '../kept-messages.ts'
import { createRowLine } from './feed/chat-row.ts'

export interface ChatContextPanel {
  /** What the creator keeps in view, beside the moving chat. */
  readonly root: HTMLElement
  /** Opens the chosen platform's own chat. */
  readonly originalChat: HTMLButtonElement
  /** Says how that went. */
  readonly line: HTMLElement
  /**
   * An empty string stands for no creator: new message controls are then disabled, and the
   * original chat can't be opened. The same creator again changes nothing.
   */
  setContext(creator: string): void
  /** The platform whose chat alone is shown. */
  setFilter(filter: ChatFilter): void
  /**
   * Empties the kept messages. The creator and the chosen platform stay.
   */
  clear(): void
  moderate(removal: Removal): void
  /** Calls `done` once the message is kept. */
  addMessageControls(menu: HTMLElement, message: KeptMessage, done?: () => void): void
}

/** Up to three messages that stay in view, and the ways into the platforms' own chats. */
export function createChatContextPanel(
  openOriginalChat: (platform: PlatformId) => Promise<DetailResult>,
): ChatContextPanel {
  const kept = new KeptChatMessages()
  const list = element('ul', { class: 'keptMessages', 'aria-label': 'Messages you keep in view' })
  const root = element('section', { class: 'keptPanel', hidden: true, 'aria-label': 'Kept in view' }, list)
  const line = createFadingLine('chatContextStatus')
  const originalChat = createButton('', 'quiet', () => void openChosenChat(), { hidden: true })
  originalChat.classList.add('originalChat')
  let creator = ''
  let platform: ChatFilter = 'all'
  // Numbers the attempts to open the chosen chat, so that an answer can tell whether it belongs to
  // the latest one.
  let request = 0

  // Has to run after each change to `kept`, which doesn't touch the page itself. An empty panel is
  // hidden.
  function draw(): void {
    const messages = kept.list()
    list.replaceChildren(...messages.map(createKeptRow))
    show(root, messages.length > 0)
  }

  function createKeptRow(message: KeptMessage): HTMLElement {
    const { id, platform: source, authorName } = message
    const remove = () => {
      kept.remove(source, id)
      line.say('Removed from your kept messages. Platform chat is unchanged.')
      draw()
    }
    // `bdi` sets the direction of the name and of the whole line apart from their surroundings, so
    // that a name written from right to left doesn't shuffle the brackets, the colon or the
    // message.
    return element(
      'li',
      { 'data-kept-row': id },
      element(
        'bdi',
        {},
        `[${platformNames[source]}] `,
        element('bdi', { class: 'chatName', text: authorName }),
        `: ${message.message}`,
      ),
      createButton('Remove', 'quiet', remove, { 'aria-label': `Remove kept message from ${authorName}` }),
    )
  }

  async function openChosenChat(): Promise<void> {
    if (!creator) {
      line.say('Connect this computer in Connection Center first.')
      return
    }
    if (platform === 'all') return
    request += 1
    // Both are noted before the wait. If the creator changes meanwhile, the answer about the
    // former channel is not shown.
    const [owner, generation] = [creator, request]
    const isCurrent = () => owner === creator && generation === request
    setFlag(originalChat, 'disabled', true)
    line.say('Checking this creator’s channel…')
    try {
      const { detail } = await openOriginalChat(platform)
      if (isCurrent()) line.say(detail)
    } catch {
      if (isCurrent()) line.say('Could not open original chat. Check the QIV connection and try again.')
    }
    // Also done for an outdated answer, because there is one button for all creators and it would
    // otherwise stay disabled.
    setFlag(originalChat, 'disabled', false)
  }

  function addMessageControls(menu: HTMLElement, message: KeptMessage, done = () => {}): void {
    // The creator for whom this menu was made. A menu still open after a change can neither keep a
    // message nor open a chat.
    const owner = creator
    const status = createRowLine()

    function keep(): void {
      if (!owner || owner !== creator) return
      const full = 'Three messages are already kept. Remove one before keeping another.'
      const isKept = kept.keep(message)
      line.say(isKept ? 'Message kept.' : full)
      draw()
      // A refusal leaves the menu as it is, so that the creator can remove a message and try
      // again.
      if (isKept) done()
    }

    async function open(): Promise<void> {
      if (!owner || owner !== creator) return
      setFlag(openButton, 'disabled', true)
      status.say('Opening platform chat…')
      // A failure becomes a sentence too, so that the steps below serve both outcomes and the
      // button comes back after either.
      const detail = await openOriginalChat(message.platform).then(
        (answer) => answer.detail,
        () => 'Could not open platform chat. Check the connection in Connection Center.',
      )
      if (owner !== creator) return
      status.say(detail)
      setFlag(openButton, 'disabled', false)
    }

    const keepButton = createButton('Keep in view', 'secondary', keep, {
      title: 'Keep privately in QIV on this computer. Does not pin on the platform.',
      disabled: !owner,
    })
    const openButton = createButton('Open platform chat', 'secondary', () => void open(), {
      title: 'Open the platform for pinning and other native chat controls.',
      disabled: !owner,
    })
    menu.append(keepButton, openButton, status.root)
  }

  return {
    root,
    originalChat,
    line: line.root,
    setContext(next) {
      if (next === creator) return
      creator = next
      kept.setCreator(next)
      draw()
    },
    setFilter(filter) {
      platform = filter
      // For "all" there is no single chat to open, and Rumble gets no button here either. The old
      // text then stays on the hidden button.
      const opens = filter !== 'all' && filter !== 'rumble'
      if (opens) {
        setText(originalChat, `Open ${platformNames[filter]} chat`)
        // Follows `setText`, since it copies the text that was just set.
        setAttribute(originalChat, 'title', originalChat.textContent)
      }
      show(originalChat, opens)
    },
    clear() {
      kept.clear()
      draw()
    },
    moderate(removal) {
      // The platform's removal also takes the kept copy, so that a removed message doesn't stay in
      // view.
      kept.moderate(removal)
      draw()
    },
    addMessageControls,
  }
}
