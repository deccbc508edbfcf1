import { createSelect, element, setAttribute } from '../../../../base/page-tools/window/index.ts'

/** The end of the feed at which the newest message stands. */
export type ChatNewest = 'top' | 'bottom'

/** One choice for this computer, so that creators and their moderators each read as they like. */
export const chatNewestStorageKey = 'qiv.chatNewest'

export function readChatNewest(storage?: Pick<Storage, 'getItem'>): ChatNewest {
  try {
    return storage?.getItem(chatNewestStorageKey) === 'bottom' ? 'bottom' : 'top'
  } catch {
    return 'top'
  }
}

/** The rows keep their order in the page; the style sheet turns the list around. */
export function applyChatNewest(feed: HTMLElement, newest: ChatNewest): void {
  // On the page's root, since a rule that looked into the feed would be checked with every line of chat.
  setAttribute(document.documentElement, 'data-chat-newest', newest)
  if (feed.dataset.newest === newest) return
  feed.dataset.newest = newest
  feed.scrollTop = newest === 'bottom' ? feed.scrollHeight : 0
}

export function createChatDirectionControl(
  feed: HTMLElement,
  storage: Pick<Storage, 'getItem' | 'setItem'>,
): HTMLElement {
  const choices = [
    { value: 'top', label: 'At the top' },
    { value: 'bottom', label: 'At the bottom' },
  ] as const
  const select = createSelect(choices, choose, { id: 'chatNewest' })
  select.value = readChatNewest(storage)
  applyChatNewest(feed, readChatNewest(storage))

  function choose(newest: ChatNewest): void {
    try {
      storage.setItem(chatNewestStorageKey, newest)
    } catch {
      // It holds until the window closes.
    }
    applyChatNewest(feed, newest)
  }

  return element('label', { class: 'chatDirection' }, 'Newest messages', select)
}
