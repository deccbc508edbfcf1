/*
 * Hands the chat cards to the window's frame and to the live screen, and registers the headlines
 * of two routes. The feed goes to both: it has a place on the community page, and the live screen
 * borrows it. It runs through once and keeps no state; what must follow later changes is passed on
 * as callbacks.
 */
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { LiveScreen } from '../../../evening/live-screen/window/index.ts'
import { chatHeadline } from '../../chat-readers/chat-headline.ts'

const PANEL = 'localPanel'
const ROUTE = 'community'

export interface ChatPageCards {
  feed: HTMLElement
  clear: HTMLElement
  questions: HTMLElement
  readers: HTMLElement
  settings: HTMLElement
  welcomes: HTMLElement
}

/** Gives the feed the height of its pages, with the other cards beside it where there is room. */
export function placeChatPages(
  { frame, navigation, status }: Shell,
  live: Pick<LiveScreen, 'place' | 'borrow'>,
  cards: ChatPageCards,
): void {
  frame.place(cards.feed, { panel: PANEL, routes: [ROUTE], order: 10 })
  live.borrow('chat', cards.feed)
  live.borrow('clear-chat', cards.clear)
  live.place('questions', cards.questions)
  frame.place(cards.readers, { panel: PANEL, routes: [ROUTE], order: 150 })
  frame.place(cards.settings, { panel: PANEL, routes: [ROUTE], order: 300 })
  frame.place(cards.welcomes, { panel: 'tavrinAutomationPanel', routes: ['tavrin-automation'] })
  // A function, so that the headline is worked out from the status at the time of asking, not from
  // the one at start.
  navigation.provide(ROUTE, { panel: PANEL, headline: () => chatHeadline(status.current) })
  navigation.provide('tavrin-automation', {
    panel: 'tavrinAutomationPanel',
    headline: () => 'Choose what your Tavrin does automatically',
  })
  // Toggled with an explicit condition, so that leaving the route takes the class away again.
  navigation.onRoute((route) => frame.panel(PANEL).classList.toggle('chatLeads', route === ROUTE))
}
