/*
 * Builds the card around the feed and owns one piece of state, the chosen filter. A pressed tab or
 * lines coming in lead to updateChatView, which writes the counts and goes on to followStatus;
 * that reads the status afresh, settles the filter and hands it to the tabs, the feed and the kept
 * panel. Nothing here listens to the status or draws at creation, so the card's owner has to call
 * followStatus.
 */
import { platformNames } from '../../../base/core/platforms.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import {
  createButton,
  createCard,
  element,
  setAttribute,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import {
  type ChatFilter,
  type CreatorPlatform,
  creatorPlatformOrder,
  platformsTurnedOn,
  visibleChatFilter,
} from '../../chat-readers/chat-platforms.ts'
import { type ChatCounts, chatCountsText, emptyChatGuidance } from '../chat-feed-texts.ts'
import type { ChatComposer } from './composer/composer.ts'
import { createChatDirectionControl } from './feed/chat-direction.ts'
import type { ChatFeed } from './feed/chat-feed.ts'
import type { ChatContextPanel } from './kept-panel.ts'

const filters: readonly ChatFilter[] = ['all', ...creatorPlatformOrder]

export interface FeedCardOptions {
  feed: ChatFeed
  kept: ChatContextPanel
  /** How the last moderation action went. */
  outcome: HTMLElement
  composer: ChatComposer
  counts: ChatCounts
  status: StatusView
  clear(): void
  /** Starts the session, or leads to where platforms are connected. */
  start(): void
}

export interface FeedCard {
  readonly root: HTMLElement
  readonly clearButton: HTMLElement
  /**
   * The feed's clear() doesn't tell `grown`, so after clearing, the counts and the guidance change
   * only when this is called.
   */
  updateChatView(): void
  /** The same without the counts, which change with the feed's steps. */
  followStatus(): void
}

/** The chat of every platform: what to show of it, the feed itself and the creator's own line. */
export function createFeedCard(parts: FeedCardOptions): FeedCard {
  // `counts` is taken once and read again with every update, so its owner has to change this
  // object rather than replace it.
  const { feed, kept, outcome, composer, counts, status, clear } = parts
  const guidance = element('p')
  const startButton = createButton('', 'secondary', parts.start)
  const empty = element('div', { class: 'chatEmpty' }, guidance, startButton)
  const statistics = element('p', { id: 'chatStatistics', class: 'caption' })
  const clearButton = createButton('Clear', 'quiet', clear, { id: 'clearChat', 'aria-label': 'Clear chat' })
  let chatFilter: ChatFilter = 'all'

  const tabs = filters.map((filter) => ({
    filter,
    button: createButton(filter === 'all' ? 'All' : platformNames[filter], 'quiet', () => {
      chatFilter = filter
      updateChatView()
    }),
  }))
  const filterTabs = element(
    'div',
    { class: 'filters chatFilters', role: 'group', 'aria-label': 'Chat to show' },
    ...tabs.map(({ button }) => button),
    kept.originalChat,
  )

  function updateChatView(): void {
    setText(statistics, chatCountsText(counts))
    followStatus()
  }

  function followStatus(): void {
    const snapshot = status.current
    // Without a paired snapshot every platform gets its tab. Paired with only twitch and kick
    // turned on, the tabs are All and those two.
    const on: readonly CreatorPlatform[] = snapshot?.paired ? platformsTurnedOn(snapshot) : creatorPlatformOrder
    // Stored back, so a choice that was replaced here doesn't return by itself when its platform
    // does.
    chatFilter = visibleChatFilter(chatFilter, on)
    for (const { filter, button } of tabs) {
      show(button, filter === 'all' || on.includes(filter))
      setAttribute(button, 'aria-pressed', String(filter === chatFilter))
    }
    // Runs even when the filter is the same. The feed then returns early; otherwise each step
    // would scroll the reader back to the newest line.
    feed.filter(chatFilter)
    kept.setFilter(chatFilter)
    showGuidance(snapshot)
  }

  function showGuidance(snapshot: BridgeStatus | undefined): void {
    // Judged by the counts, not by the visible rows: a filter that matches no line doesn't bring
    // up the guidance.
    const quiet = counts.messages === 0
    const connected = snapshot?.paired && platformsTurnedOn(snapshot).length > 0
    setText(guidance, emptyChatGuidance(snapshot))
    setText(startButton, connected ? 'Start Dazivo Dirududov' : 'Open Connection Center')
    // Hidden while no status is known and while the assistant runs. It stands inside `empty`, so
    // it also disappears with the first message.
    show(startButton, snapshot !== undefined && !status.assistantRunning)
    show(empty, quiet)
    show(clearButton, !quiet)
  }

  // Placed beside the list, not in it, so drawing the rows leaves it alone.
  feed.root.append(empty)
  const root = createCard(
    {
      id: 'liveChatCard',
      title: 'Unified live chat',
      findBy: 'ban, timeout, moderation, delete message, reply',
      aside: element('div', { class: 'chatFacts' }, feed.news, statistics, clearButton),
    },
    element('div', { class: 'chatToolbar' }, filterTabs, createChatDirectionControl(feed.list, localStorage)),
    feed.root,
    element('div', { class: 'chatNotices' }, kept.root, kept.line, outcome),
    composer.root,
  )

  feed.grown.add(updateChatView)
  return { root, clearButton, updateChatView, followStatus }
}
