import { Listeners } from '../../../../base/core/listeners.ts'
import './feed.css'
import { chatRemovedBy, type Removal } from '@qiv/events/chat-moderation'
import type { PlatformId } from '../../../../base/core/platforms.ts'
import { containHistory, createButton, element, setText, show } from '../../../../base/page-tools/window/index.ts'
import type { ChatFilter } from '../../../chat-readers/chat-platforms.ts'
import { createFeedHold } from './feed-hold.ts'
import { createFeedRows, type FeedRowOptions } from './feed-rows.ts'
import { walkRowsByKey } from './row-keys.ts'
import { newestOfEachPlatform, type ShownChat } from './shown-chat.ts'

/** How many messages of each platform can be scrolled back to. */
const MOST_KEPT = 200
/** When more messages wait, those that couldn't be kept anyway are dropped. */
const MOST_WAITING = 6 * MOST_KEPT
/** The height of a row with one line, in pixels. */
const LOWEST_ROW = 30
/** Rows beyond the visible ones, so that scrolling can begin at once. Older rows are added then. */
const SPARE_ROWS = 4
const MORE_ROWS = 100
/** Milliseconds that a new line waits for others, so that lines which come together are shown together. */
const GATHERING = 60
/** Milliseconds between two steps: a busy chat stands still in between, so that it can be read. */
const BETWEEN_STEPS = 1000

export interface ChatFeedOptions extends FeedRowOptions {
  /** Closes the open row menu. */
  closeOptions(): void
}

export interface ChatFeed {
  readonly root: HTMLElement
  readonly list: HTMLElement
  /** The button "12 new". It stands outside the list, where it can't appear under somebody's pointer. */
  readonly news: HTMLElement
  /** Lines came in. Told with the feed's steps, so that everything around it stands still in between too. */
  readonly grown: Listeners<void>
  add(chat: ShownChat): void
  remove(removal: Removal): void
  clear(): void
  filter(filter: ChatFilter): void
}

/**
 * The newest messages, newest first in the page whatever end they are shown at. New ones join in steps, and wait while
 * somebody reads further back or points at a row.
 */
export function createChatFeed({ closeOptions, ...rowParts }: ChatFeedOptions): ChatFeed {
  // The page's own markup may have it already.
  const list = document.getElementById('chatFeed') ?? element('div', { id: 'chatFeed' })
  const news = createButton('', 'primary', follow, { id: 'chatNews', hidden: true })
  const root = element('div', { id: 'feed', class: 'chatFrame' }, list)
  const hold = createFeedHold(root, list, { released: step, away: showOlder })
  const rows = createFeedRows(list, rowParts)
  const grown = new Listeners<void>()
  /** Removed messages that left an empty place, so that no other row slides under a pointer that is about to click. */
  const gaps = new Set<ShownChat>()
  /** The oldest first. */
  let chats: ShownChat[] = []
  let waiting: ShownChat[] = []
  /** The platforms of the waiting messages that were dropped; they still count as new. */
  let skipped: PlatformId[] = []
  /** How many rows fill the list. While its page isn't open, the list has no height. */
  let filling = 0
  let older = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  let lastStep = Number.NEGATIVE_INFINITY
  let filter: ChatFilter = 'all'

  const reach = () => filling + SPARE_ROWS + older
  const isShown = ({ message }: ShownChat) => filter === 'all' || message.platform === filter

  function draw(): void {
    rows.show(chats.filter(isShown).slice(-reach()).reverse())
    showNews()
  }

  function closeGaps(): void {
    chats = chats.filter((chat) => !gaps.has(chat))
    gaps.clear()
  }

  function leaveGaps(removed: readonly ShownChat[]): void {
    for (const chat of removed) if (rows.leaveGap(chat)) gaps.add(chat)
  }

  function flush(): void {
    closeGaps()
    chats = newestOfEachPlatform([...chats, ...waiting], MOST_KEPT)
    waiting = []
    skipped = []
    older = 0
    draw()
  }

  /** Somebody goes back through the chat: the older rows join behind the others, some with every frame. */
  function showOlder(): void {
    if (!hold.holds() || reach() >= chats.length) return
    older += MORE_ROWS
    draw()
    requestAnimationFrame(showOlder)
  }

  function step(): void {
    clearTimeout(timer)
    timer = undefined
    if (waiting.length === 0 && gaps.size === 0) return
    lastStep = performance.now()
    void grown.tell()
    if (hold.holds()) {
      showNews()
      timer = setTimeout(step, BETWEEN_STEPS)
      return
    }
    // If it were scrolled by even a pixel, the browser would keep the old lines in place.
    list.scrollTop = 0
    flush()
  }

  function follow(): void {
    closeOptions()
    hold.release()
    flush()
  }

  function showNews(): void {
    const unseen = skipped.filter((platform) => filter === 'all' || platform === filter)
    const count = waiting.filter(isShown).length + unseen.length
    setText(news, `${count} new`)
    show(news, count > 0 && hold.holds())
  }

  /** Answers to a removed message don't quote it any more. */
  function unquote(removal: Removal): void {
    for (const chat of [...chats, ...waiting]) {
      const { platform, reply } = chat.message
      if (!reply || platform !== removal.platform) continue
      if (removal.kind === 'message' && reply.messageId !== removal.messageId) continue
      rows.unquote(chat)
    }
  }

  function fill(height: number): void {
    const rowsBefore = filling
    filling = Math.ceil(height / LOWEST_ROW)
    if (filling > rowsBefore) draw()
  }

  containHistory(list, 'Unified chat history')
  new ResizeObserver(([size]) => fill(size!.contentRect.height)).observe(list)
  walkRowsByKey(list)
  return {
    root,
    list,
    news,
    grown,
    add(chat) {
      waiting.push(chat)
      if (waiting.length > MOST_WAITING) {
        const kept = new Set(newestOfEachPlatform(waiting, MOST_KEPT))
        for (const chat of waiting) if (!kept.has(chat)) skipped.push(chat.message.platform)
        waiting = [...kept]
      }
      timer ??= setTimeout(step, Math.max(GATHERING, lastStep + BETWEEN_STEPS - performance.now()))
    },
    remove(removal) {
      const isRemoved = ({ message }: ShownChat) => chatRemovedBy(removal, message)
      if (hold.holds()) leaveGaps(chats.filter(isRemoved))
      chats = chats.filter((chat) => gaps.has(chat) || !isRemoved(chat))
      waiting = waiting.filter((chat) => !isRemoved(chat))
      unquote(removal)
      draw()
      if (gaps.size > 0) timer ??= setTimeout(step, BETWEEN_STEPS)
    },
    clear() {
      gaps.clear()
      chats = []
      waiting = []
      skipped = []
      draw()
    },
    filter(chosen) {
      if (chosen === filter) return
      filter = chosen
      closeGaps()
      list.scrollTop = 0
      draw()
    },
  }
}
