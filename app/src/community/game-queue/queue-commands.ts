/*
 * Turns a line of chat into a change of the queue and an answer for the viewer. A line passes
 * several gates in order: it must be a command of a running queue, must be neither late nor
 * already seen, and must come from somebody who can be told apart. Only then does it join, leave
 * or ask for a place. Unlike the creator's actions, this changes the given state itself, and the
 * result tells the caller whether to save it.
 */
import { isMoment, text } from '../../base/core/normalize.ts'
import { shownName } from '../../chat/chat-readers/chat-display-name.ts'
import type { ChatLine } from '../../chat/chat-readers/chat-message.ts'
import { isTikTokHandle } from '../../chat/chat-readers/chat-platforms.ts'
import { commandLine } from '../../chat/chat-rules/chat-commands.ts'
import { unnamedViewer } from '../../chat/chat-rules/sender-names.ts'
import {
  finishClosed,
  type GameQueueState,
  handleId,
  playerName,
  type QueuePlayer,
  queueBounds,
  queueCommands,
} from './game-queue.ts'

export interface QueueMessage
  extends Pick<
    ChatLine,
    | 'id'
    | 'platform'
    | 'message'
    | 'publishedAt'
    | 'authorId'
    | 'authorName'
    | 'source'
    | 'authorHandle'
    | 'authorDisplayName'
  > {
  /** The viewer's name as an answer in the creator's name may hold it. */
  postedName?: string
}

export interface QueueResult {
  /** The line was a command of the queue. */
  handled: boolean
  /** The queue has to be saved. */
  changed: boolean
  /**
   * Missing when the line was no command of the queue, came too early or was seen before.
   */
  reply?: string
}

const LONGEST_ID = 300
const LONGEST_USER = 200
const LONGEST_REPLY_NAME = 50
const unknownViewer = 'Your platform user ID was unavailable. Please try again when the chat connection is ready.'

export const commandText = ({ message }: Pick<QueueMessage, 'message'>) => commandLine(message)

/** Who wrote the line: their account, or the name that TikTok's page shows; empty when neither is known. */
export function participantOf({ authorId = '', source, authorHandle }: QueueMessage): string {
  const account = authorId.trim()
  if (account) return account
  // The handle stands in for an account only on lines from this source. It is kept as
  // "handle:user8374652".
  return source === 'direct-tiktok' && isTikTokHandle(authorHandle) ? handleId(authorHandle) : ''
}

/**
 * A command that has passed the gates, with the writer's account already worked out. The key is
 * used only if they join.
 */
interface Asked {
  command: string
  message: QueueMessage
  userId: string
  key: string
}

/** Does what a viewer asks for, and answers what to tell them. */
function answer(state: GameQueueState, { command, message, userId, key }: Asked): string {
  const { settings, waiting, called, mode } = state
  const { platform } = message
  const shown = shownName(message)
  // The platform counts too: the same ID on two platforms means two players.
  const isThem = (player: QueuePlayer) => player.platform === platform && player.userId === userId
  const place = waiting.findIndex(isThem)
  const isCalled = called.some(isThem)
  const name = text(message.postedName, LONGEST_REPLY_NAME) || unnamedViewer

  // Asking for a place and leaving come before the look at the mode, so both also work while
  // entries are paused or closed.
  if (command === settings.position) {
    if (isCalled) return `${name}, you have been called up!`
    if (place >= 0) return `${name}, you are #${place + 1} in the waiting list.`
    return `${name}, you are not in the queue. Use ${settings.join} when entries are open.`
  }
  if (command === settings.leave) {
    if (!isCalled && place < 0) return `${name}, you are not in the game queue.`
    state.waiting = waiting.filter((player) => !isThem(player))
    state.called = called.filter((player) => !isThem(player))
    return `${name}, you have left the game queue.`
  }
  // Somebody already in the queue hears so first, even when it is closed or full.
  if (isCalled) return `${name}, you have already been called up!`
  if (place >= 0) return `${name}, you are already #${place + 1} in the waiting list.`
  if (mode !== 'open') return `Game queue entries are ${mode}. Please wait for the creator to reopen them.`
  if (waiting.length >= settings.maximum) return 'The game queue is full. Please try again when a space opens.'
  const at = message.publishedAt
  state.waiting = [...waiting, { key, platform, userId, name: playerName(shown), ...(at && { at }) }]
  return `${name}, you joined the game queue at #${state.waiting.length}.`
}

/** Reads one line of chat and changes the queue by it. `key` is the new player's, if the line makes one. */
export function queueCommand(state: GameQueueState, message: QueueMessage, key: string): QueueResult {
  const { settings } = state
  const { platform, id, publishedAt } = message
  const command = commandText(message)
  const isOurs = state.enabled && settings.platforms.includes(platform) && queueCommands(settings).includes(command)
  if (!isOurs) return { handled: false, changed: false }
  // A line without a readable time counts as late. One sent at the very moment of opening is still
  // in time.
  const late = !isMoment(publishedAt) || Date.parse(publishedAt) < Date.parse(state.startedAt)
  const event = `${platform}:${id}`
  // Still handled, as it was a command, but it gets no answer and needs no saving.
  if (!id || id.length > LONGEST_ID || late || state.seen.includes(event)) return { handled: true, changed: false }
  // Noted before the answer, so that the same line read twice can't act twice. Only the newest are
  // kept, which bounds the saved state.
  state.seen = [...state.seen, event].slice(-queueBounds.seen)
  const userId = participantOf(message)
  const reply =
    userId && userId.length <= LONGEST_USER ? answer(state, { command, message, userId, key }) : unknownViewer
  // Leaving may have removed the last player of a closed queue.
  finishClosed(state)
  // Changed even if the viewer only asked for their place, because the list of seen lines has
  // grown.
  return { handled: true, changed: true, reply }
}
