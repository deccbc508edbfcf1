import { tikTokTextEmoji } from '@qiv/events/tiktok-text-emoji'
import { counted } from '../../base/core/counted.ts'
import type { TavrinChatMessage } from '../../chat/chat-readers/chat-message.ts'
import { emojiSequence, readableSpeechText, spokenViewerName, wordsForVoice } from './speech-text.ts'

/** From what the spoken form of a chat message is made. */
export interface ChatSpeechInput {
  platform?: string
  /** Already in the form that may be spoken. */
  authorName: string
  message: string
  /** The text without the platform's emotes; may be empty. */
  speechText?: string
  /** How many emotes were taken out of it. */
  emoteCount?: number
  messageShortened?: boolean
  /** False leaves the sender's name out. */
  readSenderNames?: boolean
}

export interface ChatSpeech {
  /** Empty when nothing in the message can be said. */
  speech: string
  emoteCount: number
  onlyEmotes: boolean
}

/** "[emote:37226:KEKW]" and ":_hype:". Colons within words and times are no marks of emotes. */
const taggedEmote = /\[emote:\d+:[^\]]*\]|(?<![\p{L}\p{N}]):[a-z_][\w-]*:/giu

/** Unicode counts these as emoji, but people write them as ordinary signs. */
const writtenSign = /^[©®™]/

function extractVisualEmotes(text: string): { text: string; count: number } {
  let count = 0
  const taken = () => {
    count += 1
    return ' '
  }
  const rest = text
    .replace(taggedEmote, taken)
    .replace(emojiSequence, (emoji) => (writtenSign.test(emoji) ? emoji : taken()))
  return { text: rest.replace(/\s+/g, ' ').trim(), count }
}

const lettersIn = (text: string) => text.replace(taggedEmote, '').match(/\p{L}/gu)?.length ?? 0

/**
 * What our voices say of a viewer's message. Where they can't say most of it, the rest would be a scrap, so only its emotes
 * are left.
 */
export function voicedMessage(message: string): string {
  const words = wordsForVoice(message)
  if (lettersIn(words) >= lettersIn(message) / 2) return words
  return [taggedEmote, emojiSequence].flatMap((emote) => message.match(emote) ?? []).join(' ')
}

/** “10/10” and “2:2” repeat nothing. */
const score = /\d[/:]\d/

/** How often a text says one and the same phrase; 0 when it says anything else. */
function repeatedPhraseCount(text: string): number {
  if (score.test(text)) return 0
  const words = text
    .toLocaleLowerCase('en-US')
    .replace(/[^\p{L}\p{N}'-]+/gu, ' ')
    .trim()
    .split(' ')
  for (let length = 1; length <= words.length / 2; length += 1) {
    if (words.length % length !== 0) continue
    if (words.every((word, at) => at < length || word === words[at - length])) return words.length / length
  }
  return 0
}

/** Of “?” alone only “Ada says” would be heard. */
const sayable = /[\p{L}\p{N}\p{S}]/u

function sentence(text: string): string {
  return /[.!?…。！？]["'”’)\]]*$/.test(text) ? text : `${text}.`
}

function countEmotes(count: number): string {
  return `${counted(count, 'emote')}.`
}

/** Who says what, in words; the message alone when sender names aren't read. */
function wording(author: string | undefined, text: string, emotes: number): string {
  const said = text && (author ? `${author} says, ${sentence(text)}` : sentence(text))
  if (!emotes) return said
  const counted = countEmotes(emotes)
  if (!author) return said ? `${said} ${counted}` : counted
  return said ? `${said} ${author} also sent ${counted}` : `${author} sent ${counted}`
}

/** How a chat message is read aloud. Emotes and repeated phrases are counted instead of read. */
export function summarizeChatSpeech(input: ChatSpeechInput): ChatSpeech {
  const said = input.speechText ?? input.message
  const seen = extractVisualEmotes(input.platform === 'tiktok' ? tikTokTextEmoji(said) : said)
  const readable = readableSpeechText(seen.text)
  const repeats = repeatedPhraseCount(readable)
  const text = repeats || !sayable.test(readable) ? '' : readable
  const emoteCount = Math.max(0, Math.floor(input.emoteCount ?? 0)) + seen.count + repeats

  const author = input.readSenderNames === false ? undefined : spokenViewerName(input.authorName)
  const speech = wording(author, text, emoteCount)
  const shortened = input.messageShortened === true && 'Message shortened.'
  return {
    speech: [speech, shortened].filter(Boolean).join(' '),
    emoteCount,
    onlyEmotes: text === '' && emoteCount > 0,
  }
}

/** Equal for messages that differ only in letter case and spaces. */
function normalizedChatSpeechKey(author: string, message: string): string {
  return [author, message].map((part) => part.trim().toLocaleLowerCase('en-US').replace(/\s+/g, ' ')).join('\n')
}

/** Tells one delivery of a message from another. A message without an id is known by who wrote what. */
export function chatSpeechDeliveryKey({ platform, id, authorName, message }: TavrinChatMessage): string {
  return id ? `${platform}:${id}` : `${platform}\n${normalizedChatSpeechKey(authorName, message)}`
}
