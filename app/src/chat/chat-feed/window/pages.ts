import type { BridgeStatus } from '../../../base/core/status.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import {
  chatAccessOff,
  chatsBeingRead,
  chatsInWords,
  missingChatsHeadline,
} from '../../chat-readers/chats-being-read.ts'
import { waitsForStream } from '../../chat-readers/waits-for-stream.ts'

const PANEL = 'localPanel'
/** The pages on which chat leads and everything else stands beside it. */
const chatPages = ['community', 'live']

/** How chat stands, in the fewest words. */
export function chatHeadline(status: BridgeStatus | undefined): string {
  if (status && !status.paired) return 'This computer is not connected'
  if (status && chatAccessOff(status)) return 'Chat is switched off'
  const missing = status && missingChatsHeadline(status)
  if (missing) return missing
  const { activePlatforms = [], readerHealth = {} } = status ?? {}
  const awake = activePlatforms.filter((platform) => !waitsForStream(readerHealth[platform]))
  const lost = awake.filter((platform) => readerHealth[platform]?.state === 'unavailable')
  const read = chatsBeingRead({ activePlatforms, readerHealth })
  if (lost.length === 1) return `${chatsInWords(lost)} needs a look`
  if (lost.length > 1) return `${chatsInWords(lost)} need a look`.replace(/^./, (letter) => letter.toUpperCase())
  if (read.length > 0) return `Reading ${chatsInWords(read)}`
  if (awake.length > 0) return 'Connecting to your chats'
  return activePlatforms.length > 0 ? 'Waiting for stream' : 'Chat is not being read'
}

export interface ChatPageCards {
  feed: HTMLElement
  questions: HTMLElement
  readers: HTMLElement
  settings: HTMLElement
  welcomes: HTMLElement
}

/** Gives the feed the height of its pages, with the other cards beside it where there is room. */
export function placeChatPages({ frame, navigation, status }: Shell, cards: ChatPageCards): void {
  const headline = () => chatHeadline(status.current)
  frame.place(cards.feed, { panel: PANEL, routes: chatPages, order: 10 })
  frame.place(cards.questions, { panel: PANEL, routes: ['live'], order: 60 })
  frame.place(cards.readers, { panel: PANEL, routes: ['community'], order: 150 })
  frame.place(cards.settings, { panel: PANEL, routes: ['community'], order: 300 })
  frame.place(cards.welcomes, { panel: 'tavrinAutomationPanel', routes: ['tavrin-automation'] })
  for (const route of chatPages) navigation.provide(route, { panel: PANEL, headline })
  navigation.provide('tavrin-automation', {
    panel: 'tavrinAutomationPanel',
    headline: () => 'Choose what your Tavrin does automatically',
  })
  navigation.onRoute((route) => frame.panel(PANEL).classList.toggle('chatLeads', chatPages.includes(route)))
}
