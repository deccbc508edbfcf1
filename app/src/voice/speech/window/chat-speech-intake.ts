/*
 * Turns chat messages into items of the speech queue, or drops them. A message passes the silenced
 * platforms and removals, then the audience, then the mute and bot checks, and is worded last. In
 * followers mode an unverified message leaves for a lookup and starts again from the top when it
 * comes back. Emotes of a sender whose emotes still wait are added to that item. The only state
 * kept here is the record of recent deliveries; the queue belongs to the caller.
 */
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import { isKnownChatBot } from '../../../chat/chat-rules/chat-bots.ts'
import type { ChatRemovals } from '../../../chat/chat-rules/chat-removals.ts'
import { type ChatAudience, chatAudienceAllows } from '../chat-audience.ts'
import { type ChatSpeechInput, chatSpeechDeliveryKey, summarizeChatSpeech, voicedMessage } from '../chat-speech.ts'
import type { ChatSource, PaidSpeech, SpeechQueueItem } from '../speech-queue.ts'

/**
 * In milliseconds, on the clock of performance.now.
 */
const DUPLICATE_WINDOW = 15_000
/**
 * Counts the item's first message too: chatSource holds that one, and chatSources takes up to 99
 * more.
 */
const MOST_SOURCES = 100

export interface ChatSpeechIntakeOptions {
  isSilent(platform: PlatformId): boolean
  removals: ChatRemovals
  audience(): ChatAudience
  verifyFollower(message: TavrinChatMessage, verified: (message: TavrinChatMessage) => void): unknown
  muted(text: string): boolean
  /** Whether it names the creator or the assistant. Asked for every message that may be read. */
  isMention(message: TavrinChatMessage): boolean
  /** Some creators have only questions and mentions read. */
  readsAll(): boolean
  customBots(): readonly string[]
  safeSenderName(message: TavrinChatMessage): string
  readSenderNames(): boolean
  waiting(): readonly SpeechQueueItem[]
  add(item: SpeechQueueItem): void
  say(sentence: string): void
}

function sourceOf({ id, platform, authorId, authorHandle, publishedAt }: TavrinChatMessage): ChatSource {
  return { id, platform, authorId, authorHandle, publishedAt }
}

/** As many as can be read within a minute or two. */
const MOST_PAID = 15

/** `paid`: what the viewer gave to be heard, so that a busy chat doesn't push the message out. */
export type QueueChatSpeech = (message: TavrinChatMessage, paid?: PaidSpeech) => void

/** Decides which chat is read aloud. Whatever it turns away stays visible in the chat. */
export function createChatSpeechIntake(parts: ChatSpeechIntakeOptions): QueueChatSpeech {
  /** When each message came, so that one that is delivered twice is spoken once. */
  const recentSpokenChat = new Map<string, number>()

  // Asking also records the message, so it must come after the other reasons to drop it. A Map
  // keeps the order of insertion, so the oldest entries come first and the loop can stop at the
  // first recent one. A repeat doesn't renew the time: after a delivery at 0, one at 14,000 is
  // turned away and one at 16,000 passes.
  function isRepeat(message: TavrinChatMessage): boolean {
    const now = performance.now()
    for (const [key, at] of recentSpokenChat) {
      if (now - at <= DUPLICATE_WINDOW) break
      recentSpokenChat.delete(key)
    }
    const key = chatSpeechDeliveryKey(message)
    if (recentSpokenChat.has(key)) return true
    recentSpokenChat.set(key, now)
    return false
  }

  const summaryOf = (input: ChatSpeechInput) =>
    summarizeChatSpeech({ ...input, readSenderNames: parts.readSenderNames() })

  function isWanted(message: TavrinChatMessage): boolean {
    if (message.blockedPhraseMatched || parts.muted(message.message)) return false
    return !isKnownChatBot(message.authorUsername || message.authorName, parts.customBots())
  }

  /** Takes emotes into the same sender's ones that still wait. */
  function merge(waiting: SpeechQueueItem, source: ChatSource, emotes: number): void {
    const { chatSources = [], chatSpeechInput } = waiting
    if (chatSources.length + 1 >= MOST_SOURCES) {
      parts.say('Repeated emote speech was limited; chat display is unchanged.')
      return
    }
    // Every source is kept with the item, so that it still names each message whose emotes it
    // speaks.
    waiting.chatSources = [...chatSources, source]
    waiting.emoteCount = (waiting.emoteCount ?? 0) + emotes
    // The message is emptied, so the wording rests on the name and the total: 3 waiting emotes and
    // 2 new ones are spoken as 5.
    waiting.chatSpeechInput = { authorName: chatSpeechInput!.authorName, message: '', emoteCount: waiting.emoteCount }
    waiting.text = summaryOf(waiting.chatSpeechInput).speech
  }

  function queue(message: TavrinChatMessage, paid?: PaidSpeech): void {
    // Whether a message is meant for the creator is settled once, here. readsAll is asked each
    // time canSpeak runs, so a waiting message can lose its right to be read when that choice
    // changes. A paid message brings its own canSpeak, and without one it goes on.
    const isMeant = parts.isMention(message) || message.responseWorthyQuestion
    const canSpeak = paid ? paid.canSpeak : () => isMeant || parts.readsAll()
    if (canSpeak?.() === false) return
    const { platform, authorName, authorUsername, speechText, emoteCount, messageShortened, profile } = message
    const senderName = authorUsername || authorName
    const words = voicedMessage(speechText ?? message.message)
    const chatSpeechInput: ChatSpeechInput = {
      platform,
      authorName: parts.safeSenderName(message),
      message: message.message,
      speechText: words,
      emoteCount,
      messageShortened: messageShortened && words !== '',
    }
    const summary = summaryOf(chatSpeechInput)
    if (!summary.speech || isRepeat(message)) return

    // The platform keeps equal names on two sites apart, and case and outer spaces don't count: '
    // Ada ' on twitch gives 'twitch:ada'.
    const authorKey = `${platform}:${senderName.trim().toLowerCase()}`
    const burst = summary.onlyEmotes
      ? parts.waiting().find((item) => item.kind === 'emote' && item.authorKey === authorKey)
      : undefined
    if (burst) {
      merge(burst, sourceOf(message), summary.emoteCount)
      return
    }
    parts.add({
      text: summary.speech,
      kind: summary.onlyEmotes ? 'emote' : 'chat',
      queuedAt: performance.now(),
      profile,
      chatSource: sourceOf(message),
      chatSpeechInput,
      authorKey,
      senderName,
      emoteCount: summary.emoteCount,
      platform,
      canSpeak,
      // A method and not an arrow function, because this must be the queue item with its present
      // input.
      reword() {
        // Further emotes may have joined it.
        const renamed = { ...this.chatSpeechInput!, authorName: parts.safeSenderName(message) }
        return { chatSpeechInput: renamed, text: summaryOf(renamed).speech }
      },
      ...(paid && { event: paid.event, paid: true, mostWaiting: MOST_PAID }),
    })
  }

  // The way back from the lookup runs through this function again, so a platform silenced or a
  // message removed in the meantime is still caught. The message handed back must have isFollower
  // set, or it would be looked up once more.
  return function queueChatSpeech(message, paid) {
    if (parts.isSilent(message.platform) || parts.removals.has(message)) return
    const audience = parts.audience()
    if (audience.mode === 'followers' && !message.isFollower) {
      parts.verifyFollower(message, (verified) => queueChatSpeech(verified, paid))
    } else if (chatAudienceAllows(audience, message) && isWanted(message)) queue(message, paid)
  }
}
