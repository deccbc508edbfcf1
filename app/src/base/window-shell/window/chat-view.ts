import { Listeners } from '../../core/listeners.ts'
import type { StatusView } from './status-view.ts'

/** What the window showed when some work began. */
export interface ChatScope {
  readonly creator: string
  /** False once another creator is shown or the chat was cleared: whatever the work still brings is dropped then. */
  isCurrent(): boolean
}

/** Whose chat the window shows, and since which clearing. */
export interface ChatView {
  /** Empty while the computer isn't connected. */
  readonly chatViewCreator: string
  /** Rises with every clearing, so also with every other creator. */
  readonly chatViewGeneration: number
  scope(): ChatScope
  /** The same for work that has nothing to do with the lines: clearing them doesn't end it. */
  creatorScope(): ChatScope
  clearChatHistory(): void
  onClear(listener: () => void): () => void
  /** Hears whose chat is shown, at once and whenever that changes; an empty id stands for nobody. */
  onCreator(listener: (creator: string) => void): () => void
}

export function createChatView(status: StatusView): ChatView {
  const clearing = new Listeners()
  const arriving = new Listeners<string>()
  let chatViewCreator = ''
  let chatViewGeneration = 0
  let chatViewResetPending = false

  function clearChatHistory(): unknown[] {
    chatViewGeneration += 1
    return clearing.tellNow()
  }

  /** If a part of the window fails to let go of the former creator, the next snapshot tries again. */
  function synchronizeChatViewScope(): void {
    const next = status.creator
    if (next === chatViewCreator && !chatViewResetPending) return
    const former = chatViewCreator
    chatViewCreator = ''
    const failures = former || chatViewResetPending ? clearChatHistory() : []
    failures.push(...arriving.tellNow(next))
    chatViewResetPending = failures.length > 0
    if (chatViewResetPending) throw failures[0]
    chatViewCreator = next
  }

  function creatorScope(): ChatScope {
    const creator = chatViewCreator
    return {
      creator,
      isCurrent: () => creator !== '' && status.creator === creator && chatViewCreator === creator,
    }
  }

  status.arrive(synchronizeChatViewScope, 'chat-scope')
  status.draw(synchronizeChatViewScope, 'chat-scope')

  return {
    get chatViewCreator() {
      return chatViewCreator
    },
    get chatViewGeneration() {
      return chatViewGeneration
    },
    scope() {
      const { creator, isCurrent } = creatorScope()
      const generation = chatViewGeneration
      return { creator, isCurrent: () => isCurrent() && chatViewGeneration === generation }
    },
    creatorScope,
    clearChatHistory: () => void clearChatHistory(),
    onClear: clearing.add,
    onCreator(listener) {
      if (chatViewCreator) listener(chatViewCreator)
      return arriving.add(listener)
    },
  }
}
