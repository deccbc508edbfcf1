import { element, onceAtATime, placeChildren } from '../../../../base/page-tools/window/index.ts'
import { bodyOf, createChatRow, createQuickActions, createReplyLine, type QuickAction } from './chat-row.ts'
import type { ShownChat } from './shown-chat.ts'

export interface FeedRowOptions {
  /** Shows in a message's row that it was flagged. */
  addFlag(row: HTMLElement, chat: ShownChat): void
  /** Adds what can be done with a message to its row, when somebody first points at it. */
  addOptions(row: HTMLElement, chat: ShownChat): void
  act(chat: ShownChat, action: QuickAction): Promise<void>
}

export interface FeedRows {
  /** Shows these messages and no others, in their order. */
  show(chats: readonly ShownChat[]): void
  /** Leaves an empty place where a message stood. Answers false when it had none. */
  leaveGap(chat: ShownChat): boolean
  /** Takes the message away that this one quotes. */
  unquote(chat: ShownChat): void
}

/** The rows of the list, each made when its message is first shown. */
export function createFeedRows(list: HTMLElement, { addFlag, addOptions, act }: FeedRowOptions): FeedRows {
  const rows = new Map<ShownChat, HTMLElement>()
  const chatOf = new WeakMap<Element, ShownChat>()
  /** The rows that have their buttons. Most are gone before anybody points at them, and never get any. */
  const withActions = new WeakSet<Element>()
  const unquoted = new WeakSet<ShownChat>()

  function createRow(chat: ShownChat): HTMLElement {
    const card = chat.card?.()
    if (card) {
      rows.set(chat, card)
      return card
    }
    const row = createChatRow(chat)
    const reply = unquoted.has(chat) ? undefined : createReplyLine(chat.message)
    if (reply) bodyOf(row).prepend(reply)
    addFlag(row, chat)
    rows.set(chat, row)
    chatOf.set(row, chat)
    return row
  }

  function addActions({ target }: Event): void {
    const row = (target as Element).closest<HTMLElement>('.chatMessage')
    const chat = row && chatOf.get(row)
    if (!chat || withActions.has(row)) return
    withActions.add(row)
    row.append(createQuickActions())
    addOptions(row, chat)
  }

  function actOnRow({ target }: Event): void {
    const button = (target as Element).closest<HTMLButtonElement>('.chatQuickActions button')
    const chat = chatOf.get(button?.closest('.chatMessage') ?? list)
    if (button && chat) void onceAtATime(button, () => act(chat, button.dataset.action as QuickAction))
  }

  list.addEventListener('pointerover', addActions)
  list.addEventListener('focusin', addActions)
  list.addEventListener('click', actOnRow)
  return {
    show(chats) {
      const stays = new Set(chats)
      for (const chat of rows.keys()) if (!stays.has(chat)) rows.delete(chat)
      placeChildren(
        list,
        chats.map((chat) => rows.get(chat) ?? createRow(chat)),
      )
    },
    leaveGap(chat) {
      const row = rows.get(chat)
      if (!row) return false
      const gap = element('div', { class: 'chatGap', text: 'Removed' })
      gap.style.height = `${row.getBoundingClientRect().height}px`
      rows.set(chat, gap)
      return true
    },
    unquote(chat) {
      unquoted.add(chat)
      rows.get(chat)?.querySelector('.chatReplyContext')?.remove()
    },
  }
}
