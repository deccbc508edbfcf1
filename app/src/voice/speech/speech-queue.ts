import type { RemovableMessage } from '@qiv/events/chat-moderation'
import type { Profile } from '../../base/core/service-contract.ts'
import type { AlertEvent } from '../../support/stream-events/alert-event.ts'
import type { ChatSpeechInput } from './chat-speech.ts'
import { readableSpeechText } from './speech-text.ts'

/** The parts of a chat message by which a platform's removals find it. */
export type ChatSource = RemovableMessage

/** One thing to say. */
export interface SpeechQueueItem {
  text: string
  /** "chat", "emote" and "busy-summary" are chat. Features name their own lines: "welcome", "guide", "preview". */
  kind?: string
  /**
   * How many of its kind may wait. What a viewer gave least for is dropped first, then the oldest: with 1, a newer line
   * replaces the older one.
   */
  mostWaiting?: number
  /** Goes before chat and welcomes, and never grows too old. */
  priority?: number | boolean
  /** A viewer gave something to be heard, so that a busy chat doesn't push it out. */
  paid?: boolean
  /** By `performance.now()`. */
  queuedAt?: number
  /** The creator's profile when it was queued: its voice, and the pause before chat. */
  profile: Partial<Profile>
  /** The assistant doesn't listen while this waits. */
  blocksListening?: boolean

  /** The chat message that it reads. */
  chatSource?: ChatSource
  /** Further messages that were merged into it. */
  chatSources?: ChatSource[]
  /**
   * The viewers' messages that it answers or greets. It is taken back when a platform removes one of them; where it has
   * `reword`, it goes on for the others.
   */
  about?: readonly ChatSource[]
  /** Whether it is still meant for one of `about`. Asked when its turn comes. */
  isFor?(source: ChatSource): boolean
  /** From what `text` is made anew when its turn comes. */
  chatSpeechInput?: ChatSpeechInput
  /** Tells senders apart: the platform and the account name. */
  authorKey?: string
  senderName?: string
  emoteCount?: number
  /** Decides the voice, where the creator chose one for a platform. */
  platform?: string

  /** The platform whose event an announcement is about. */
  sourcePlatform?: string
  /** What a viewer gave: for this they are thanked, or heard. */
  event?: AlertEvent
  /** False once there is no reason to say it any more. Asked when its turn comes, and again when its sound is ready. */
  canSpeak?(): boolean
  /** Its words anew, for when one of them was blocked, or `about` lost one, while it waited. Without this it isn't said. */
  reword?(about?: readonly ChatSource[]): Partial<Pick<SpeechQueueItem, 'text' | 'chatSpeechInput'>>
}

/** What a viewer gave for a message to be read aloud, and until when that is wanted. */
export type PaidSpeech = Pick<SpeechQueueItem, 'event' | 'canSpeak'>

const LONGEST_SEGMENT = 240

/** After so many chat messages in a row a waiting welcome gets its turn. */
const CHAT_BURST_BEFORE_WELCOME = 3

/** Chat that takes turns with welcomes. */
export function isScheduledChat({ kind }: Pick<SpeechQueueItem, 'kind'>): boolean {
  return kind === 'chat' || kind === 'emote' || kind === 'busy-summary'
}

/** What the creator's pause of chat silences: chat itself, and welcomes. */
export function pausesWithChat(item: Pick<SpeechQueueItem, 'kind'>): boolean {
  return isScheduledChat(item) || isWelcome(item)
}

/** Whether it reads chat of these platforms, or greets nobody but their viewers. */
export function isChatOf(item: SpeechQueueItem, isMeant: (platform: string) => boolean): boolean {
  if (isScheduledChat(item)) return isMeant(item.platform ?? '')
  const greeted = isWelcome(item) ? sourcesOf(item) : []
  return greeted.length > 0 && greeted.every(({ platform }) => isMeant(platform))
}

/** The distance that the creator wants from the beginning of one chat message to the next, in milliseconds. */
export function chatPause({ profile }: SpeechQueueItem): number {
  return (profile.chatCooldownSeconds ?? 0) * 1000
}

/** Whether it reads viewers' own words, which the creator's team can pause. */
export function isChatSpeech({ chatSource, chatSources }: SpeechQueueItem): boolean {
  return Boolean(chatSource ?? chatSources?.length)
}

/** Every chat message that it reads, answers or greets. */
export function sourcesOf({ chatSource, chatSources = [], about = [] }: SpeechQueueItem): readonly ChatSource[] {
  return [...(chatSource ? [chatSource] : []), ...chatSources, ...about]
}

/** Leaves some messages out of what is said. False when that leaves nothing. */
export function leaveOut(item: SpeechQueueItem, unwanted: (source: ChatSource) => boolean): boolean {
  if (!sourcesOf(item).some(unwanted)) return true
  const about = (item.about ?? []).filter((source) => !unwanted(source))
  if (about.length === 0 || !item.reword) return false
  Object.assign(item, { about }, item.reword(about))
  return true
}

export const isWelcome = ({ kind }: Pick<SpeechQueueItem, 'kind'>) => kind === 'welcome'

/** Whose turn it is; -1 when nobody waits. `consecutiveChat` counts the chat messages spoken in a row. */
export function nextSpeechIndex(queue: readonly SpeechQueueItem[], consecutiveChat: number): number {
  const urgent = queue.findIndex((item) => item.priority && !isWelcome(item))
  if (urgent >= 0) return urgent
  const chat = queue.findIndex(isScheduledChat)
  const welcome = queue.findIndex(isWelcome)
  if (chat >= 0 && (welcome < 0 || consecutiveChat < CHAT_BURST_BEFORE_WELCOME)) return chat
  if (welcome >= 0) return welcome
  return queue.length > 0 ? 0 : -1
}

export function speechBurstAfter(item: SpeechQueueItem, consecutiveChat: number): number {
  if (isWelcome(item)) return 0
  return isScheduledChat(item) ? Math.min(CHAT_BURST_BEFORE_WELCOME, consecutiveChat + 1) : consecutiveChat
}

/** A long text of the assistant's own, in parts that can be stopped between them. */
export function speechSegments(text: string): string[] {
  const words = readableSpeechText(text)
  if (words.length <= LONGEST_SEGMENT) return words ? [words] : []
  const segments: string[] = []
  // A point within a number or an address ends no sentence.
  for (const sentence of words.split(/(?<=[.!?]) /)) {
    const last = segments.at(-1)
    if (last && last.length + 1 + sentence.length <= LONGEST_SEGMENT)
      segments[segments.length - 1] = `${last} ${sentence}`
    else segments.push(sentence)
  }
  return segments
}
