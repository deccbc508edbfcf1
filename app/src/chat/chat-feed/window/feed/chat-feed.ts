import './feed.css'
import type { Removal } from '@qiv/events/chat-moderation'
import { Listeners } from '../../../../base/core/listeners.ts'
import {
  containHistory,
  createButton,
  element,
  secondHand,
  setText,
  show,
} from '../../../../base/page-tools/window/index.ts'
import type { ChatFilter } from '../../../chat-readers/chat-platforms.ts'
import { createFeedHold } from './feed-hold.ts'
import { FeedLines } from './feed-lines.ts'
import { createFeedRows, type FeedRowOptions } from './feed-rows.ts'
import { walkRowsByKey } from './row-keys.ts'
import type { ShownChat } from './shown-chat.ts'

/** The height of a row with one line, in pixels. */
const LOWEST_ROW = 30
/** Rows beyond the visible ones, so that scrolling can begin at once. Older rows are added then. */
const SPARE_ROWS = 4
const MORE_ROWS = 100
/** Milliseconds that a new line waits for others, so that lines which come together are shown together. */
const GATHERING = 60
/** The most milliseconds between two steps: a busy chat stands still in between, so that it can be read. */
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
  /** Answers what was removed. */
  remove(removal: Removal): ShownChat[]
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
  const lines = new FeedLines()
  /** How many rows fill the list. While its page isn't open, the list has no height. */
  let filling = 0
  let older = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  let lastStep = Number.NEGATIVE_INFINITY

  const reach = () => filling + SPARE_ROWS + older

  function untilStep(): number {
    const rest = lastStep + BETWEEN_STEPS - performance.now()
    return Math.max(GATHERING, Math.min(rest, secondHand.untilTurn))
  }

  function draw(): void {
    rows.show(lines.newestFirst(reach()))
    showNews()
  }

  function flush(): void {
    lines.join()
    older = 0
    draw()
  }

  /** Somebody goes back through the chat: the older rows join behind the others, some with every frame. */
  function showOlder(): void {
    if (!hold.holds() || reach() >= lines.length) return
    older += MORE_ROWS
    draw()
    requestAnimationFrame(showOlder)
  }

  function step(): void {
    clearTimeout(timer)
    timer = undefined
    if (!lines.isDue) return
    lastStep = performance.now()
    if (hold.holds()) {
      void grown.tell()
      showNews()
      timer = setTimeout(step, BETWEEN_STEPS)
      return
    }
    // If it were scrolled by even a pixel, the browser would keep the old lines in place. It measures the page for this,
    // so nothing is changed before.
    list.scrollTop = 0
    flush()
    void grown.tell()
  }

  function follow(): void {
    closeOptions()
    hold.release()
    flush()
  }

  function showNews(): void {
    setText(news, `${lines.unseen} new`)
    show(news, lines.unseen > 0 && hold.holds())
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
      lines.add(chat)
      timer ??= setTimeout(step, untilStep())
    },
    remove(removal) {
      const held = hold.holds()
      const removed = lines.remove(removal, (chat) => held && rows.leaveGap(chat))
      for (const answer of lines.answersTo(removal)) rows.unquote(answer)
      draw()
      if (lines.hasGaps) timer ??= setTimeout(step, BETWEEN_STEPS)
      return removed
    },
    clear() {
      lines.clear()
      draw()
    },
    filter(chosen) {
      if (!lines.choose(chosen)) return
      list.scrollTop = 0
      draw()
    },
  }
}
