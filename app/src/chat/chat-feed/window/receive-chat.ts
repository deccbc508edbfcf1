import { isViewerArrival } from '@qiv/events/viewer-arrival'
import type { ModerationSettings } from '../../../base/core/service-contract.ts'
import type { ChatView } from '../../../base/window-shell/window/index.ts'
import type { MountedSpeech } from '../../../voice/speech/window/index.ts'
import type { TavrinChatMessage } from '../../chat-readers/chat-message.ts'
import { isKnownChatBot } from '../../chat-rules/chat-bots.ts'
import type { ChatRemovals } from '../../chat-rules/chat-removals.ts'
import { type ModerationReason, moderationReasons } from '../../chat-rules/moderation-reasons.ts'
import { isFromCreator } from '../../chat-rules/sender-names.ts'
import type { ChatCounts } from '../chat-feed-texts.ts'
import type { ChatAttention } from './chat-attention.ts'
import type { ShownChat } from './feed/shown-chat.ts'
import type { LiveChat } from './live-chat.ts'
import { inPortions } from './portions.ts'
import type { ViewerQuestion } from './viewer-questions.ts'
import type { Welcomes } from './welcomes/welcomes.ts'

const UNSAFE = 'Please check the on-screen message.'

export interface ReceiveChatOptions {
  view: ChatView
  removals: ChatRemovals
  chat: Pick<LiveChat, 'add' | 'flagged' | 'broadcast'>
  counts: ChatCounts
  customBots(): readonly string[]
  moderation(): Partial<ModerationSettings> | undefined
  receiveQuestion(question: ViewerQuestion): void
  welcomes: Pick<Welcomes, 'welcomeViewer'>
  attention: Pick<ChatAttention, 'raise'>
  speech: Pick<MountedSpeech, 'queueChatSpeech' | 'queueTavrinSpeech' | 'names'>
}

interface Arrival {
  message: TavrinChatMessage
  /** The creator sent it from this window. */
  own: boolean
  generation: number
}

export interface ReceiveChat {
  /** A message that the readers have brought: it is shown, and whatever else is due happens to it. */
  arrive(message: TavrinChatMessage): Promise<void>
  /**
   * The assistant's own line, which nobody judges: it is shown, and said unless it comes late (`catchUp`). `about`: the
   * viewer's message that it answers.
   */
  showReply(message: TavrinChatMessage, about?: TavrinChatMessage): void
}

export function createReceiveChat(parts: ReceiveChatOptions): ReceiveChat {
  const { view, removals, counts, welcomes, attention, speech } = parts

  function showChat(message: TavrinChatMessage, mark?: ShownChat['mark'], also?: keyof ChatCounts): ShownChat {
    const counted = [...(isViewerArrival(message) ? [] : ['messages' as const]), ...(also ? [also] : [])]
    for (const count of counted) counts[count] += 1
    const chat = { message, scope: view.scope(), mark, counted }
    parts.chat.add(chat)
    return chat
  }

  const isCommand = ({ automationCommand, message }: TavrinChatMessage) =>
    automationCommand === true || message.startsWith('!')
  const isBot = ({ authorName }: TavrinChatMessage) => isKnownChatBot(authorName, parts.customBots())

  /** Anybody can take a bot's name or begin with a "!". Only a bot that the creator made a moderator isn't judged. */
  function reasonsAgainst(message: TavrinChatMessage): ModerationReason[] {
    if (message.roles?.includes('moderator') && isBot(message)) return []
    return moderationReasons(message, parts.moderation())
  }

  /** Lines that are only shown: nobody said them to the creator. */
  const isForBots = (message: TavrinChatMessage) => isCommand(message) || isBot(message)

  function receiveQuestion(chat: ShownChat): void {
    const { message } = chat
    parts.receiveQuestion(chat)
    attention.raise('question', message, message.message)
  }

  function receiveChat(message: TavrinChatMessage): void {
    if (removals.has(message)) return
    if (message.automatic) {
      showChat(message, 'quiet')
      if (message.greeted) welcomes.welcomeViewer(message, 'chat')
      return
    }
    if (isViewerArrival(message)) {
      showChat(message, 'quiet')
      if (!message.catchUp) welcomes.welcomeViewer(message, 'arrival')
      return
    }
    const reasons = reasonsAgainst(message)
    if (reasons.length > 0) {
      const chat = showChat(message, undefined, 'flagged')
      attention.raise('moderation', message, reasons.join(', '))
      void parts.chat.flagged.moderate(chat, reasons)
      return
    }
    if (isForBots(message)) {
      showChat(message, 'quiet')
      return
    }
    const asked = message.responseWorthyQuestion && !isFromCreator(message)
    const chat = asked ? showChat(message, 'question', 'questions') : showChat(message)
    if (asked) receiveQuestion(chat)
    // Too old to greet anybody for, or to read aloud.
    if (message.catchUp) return
    welcomes.welcomeViewer(message, 'chat')
    speech.queueChatSpeech(message)
  }

  /** A message that waited belongs to the creator whose chat was shown when it came. */
  const receive = inPortions(({ message, own, generation }: Arrival) => {
    if (generation !== view.chatViewGeneration) return
    if (!own) receiveChat(message)
    else if (!removals.has(message)) showChat(message)
  })

  return {
    async arrive(message) {
      const generation = view.chatViewGeneration
      const own = await parts.chat.broadcast.isOwnEcho(message.platform, message.id, message.message)
      receive({ message, own, generation })
    },
    showReply(message, about) {
      showChat(message, 'assistant')
      if (message.catchUp) return
      const words = speech.names.safeAnnouncement(message.message, UNSAFE)
      speech.queueTavrinSpeech(words, message.profile, 'reply', about)
    },
  }
}
