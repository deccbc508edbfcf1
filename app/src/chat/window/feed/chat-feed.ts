import { chatRemovedBy, type Removal } from '@qiv/events/chat-moderation'
import type { ChatFilter } from '../../../chat-readers/chat-platforms.ts'
import {
  containHistory,
  createButton,
  element,
  onceAtATime,
  setText,
  show,
} from '../../../window-shell/window/index.ts'
import { bodyOf, createChatRow, createReplyLine, type QuickAction } from './chat-row.ts'
import { createFeedHold } from './feed-hold.ts'
import { newestOfEachPlatform, type ShownChat } from './shown-chat.ts'

/** Of each platform. */
const MOST_ROWS = 200
/** Then the waiting ones are cut to what will have a row. */
const MOST_WAITING = 6 * MOST_ROWS
/** Lines that come together are shown together. */
const GATHERING = 60
/** A busy chat moves once a second and stands still in between, so that it can be read. */
const BETWEEN_STEPS = 1000

export interface ChatFeedParts {
  /** Adds what can be done with a message to its row. */
  addOptions(row: HTMLElement, chat: ShownChat): void
  /** Lets go of whatever keeps a row open. */
  closeOptions(): void
  act(chat: ShownChat, action: QuickAction): Promise<void>
}

export interface ChatFeed {
  readonly root: HTMLElement
  readonly list: HTMLElement
  /** Leads to what waits. It stands outside the list, where it appears under nobody's pointer. */
  readonly news: HTMLElement
  add(chat: ShownChat): void
  remove(removal: Removal): void
  clear(): void
  filter(filter: ChatFilter): void
}

/**
 * The newest messages, newest first in the page whatever end they are shown at. New ones join in steps, and wait while
 * somebody reads further back or points at a row.
 */
export function createChatFeed({ addOptions, closeOptions, act }: ChatFeedParts): ChatFeed {
  // The page's own markup holds its place.
  const list = document.getElementById('chatFeed') ?? element('div', { id: 'chatFeed' })
  const news = createButton('', 'primary', follow, { id: 'chatNews', hidden: true })
  const root = element('div', { id: 'feed', class: 'chatFrame' }, list)
  const hold = createFeedHold(root, list, step)
  const rows = new Map<ShownChat, HTMLElement>()
  const chats = new WeakMap<Element, ShownChat>()
  /** Replies whose quoted message was taken away. */
  const unquoted = new WeakSet<ShownChat>()
  let drawn: ShownChat[] = []
  let waiting: ShownChat[] = []
  /** Some that waited were let go of. */
  let more = ''
  let timer: ReturnType<typeof setTimeout> | undefined
  let lastStep = Number.NEGATIVE_INFINITY
  let filter: ChatFilter = 'all'
  containHistory(list, 'Unified chat history')
  list.setAttribute('aria-description', 'Enter leads to the newest message, the arrow keys to the others.')
  list.addEventListener('click', actOnRow)
  list.addEventListener('keydown', walkRows)

  function actOnRow({ target }: Event): void {
    const button = (target as Element).closest<HTMLButtonElement>('.chatQuickActions button')
    const chat = chats.get(button?.closest('.chatMessage') ?? list)
    if (button && chat) void onceAtATime(button, () => act(chat, button.dataset.action as QuickAction))
  }

  /** Leads the keyboard from one row's options to the next. */
  function walkRows(event: KeyboardEvent): void {
    const row = (event.target as Element).closest('.chatMessage')
    const older = list.dataset.newest === 'bottom' ? 'ArrowUp' : 'ArrowDown'
    const step = event.key === older || !row ? 'nextElementSibling' : 'previousElementSibling'
    if (row ? !/^Arrow(Up|Down)$/.test(event.key) : event.key !== 'Enter') return
    let next = row ? row[step] : list.firstElementChild
    while (next && !next.checkVisibility()) next = next[step]
    event.preventDefault()
    next?.querySelector<HTMLElement>('.optionsToggle')?.focus()
  }

  function createRow(chat: ShownChat): HTMLElement {
    const row = createChatRow(chat)
    const reply = unquoted.has(chat) ? undefined : createReplyLine(chat.message)
    if (reply) bodyOf(row).prepend(reply)
    addOptions(row, chat)
    rows.set(chat, row)
    chats.set(row, chat)
    return row
  }

  function flush(): void {
    const kept = newestOfEachPlatform([...drawn, ...waiting], MOST_ROWS)
    const stays = new Set(kept)
    for (const chat of drawn) if (!stays.has(chat)) drop(chat)
    const fresh = waiting.filter((chat) => stays.has(chat))
    list.prepend(...fresh.map(createRow).reverse())
    drawn = kept
    waiting = []
    more = ''
    showNews()
  }

  function drop(chat: ShownChat): void {
    rows.get(chat)?.remove()
    rows.delete(chat)
  }

  function step(): void {
    clearTimeout(timer)
    timer = undefined
    if (waiting.length === 0) return
    lastStep = performance.now()
    if (hold.holds()) {
      showNews()
      timer = setTimeout(step, BETWEEN_STEPS)
      return
    }
    // A pixel further down, the browser would keep the old lines in place instead.
    list.scrollTop = 0
    flush()
  }

  function follow(): void {
    closeOptions()
    hold.release()
    flush()
  }

  function showNews(): void {
    const count = waiting.filter(({ message }) => filter === 'all' || message.platform === filter).length
    setText(news, `${count}${more} new`)
    show(news, count > 0)
  }

  return {
    root,
    list,
    news,
    add(chat) {
      waiting.push(chat)
      if (waiting.length > MOST_WAITING) {
        waiting = newestOfEachPlatform(waiting, MOST_ROWS)
        more = '+'
      }
      timer ??= setTimeout(step, Math.max(GATHERING, lastStep + BETWEEN_STEPS - performance.now()))
    },
    remove(removal) {
      const stays = (chat: ShownChat) => !chatRemovedBy(removal, chat.message)
      for (const chat of drawn) if (!stays(chat)) drop(chat)
      drawn = drawn.filter(stays)
      waiting = waiting.filter(stays)
      for (const chat of [...drawn, ...waiting]) {
        const { platform, reply } = chat.message
        if (!reply || platform !== removal.platform) continue
        if (removal.kind === 'message' && reply.messageId !== removal.messageId) continue
        unquoted.add(chat)
        rows.get(chat)?.querySelector('.chatReplyContext')?.remove()
      }
      showNews()
    },
    clear() {
      for (const chat of drawn) drop(chat)
      drawn = []
      waiting = []
      showNews()
    },
    filter(chosen) {
      filter = chosen
      list.dataset.filter = chosen
      showNews()
    },
  }
}
