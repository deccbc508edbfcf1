import { emotePictureUrl } from '@qiv/events/emote-pictures'
import { asTyped, isMoment, isRecord, list, personName, text } from '../../base/core/normalize.ts'
import { isPlatform, type PlatformId } from '../../base/core/platforms.ts'
import type { ChatMessage, ChatRemoval, ChatRole, Emote, Profile } from '../../base/core/service-contract.ts'
import type { ChatClassification } from '../chat-rules/chat-classifier.ts'
import type { RemovedViewer } from '../chat-rules/removed-viewer.ts'
import type { Viewer } from '../chat-rules/viewer.ts'

const LONGEST_ID = 200
const LONGEST_NAME = 100
const LONGEST_MESSAGE = 2000
const MOST_EMOTES = 64
const LONGEST_EMOTE_NAME = 80
/** The highest standing first. */
export const chatRoles: readonly ChatRole[] = ['broadcaster', 'owner', 'moderator', 'vip', 'subscriber']
/** Other platforms' names for these roles. */
const otherRoleNames = new Map<string, ChatRole>([
  ['lead_moderator', 'moderator'],
  ['founder', 'subscriber'],
  ['member', 'subscriber'],
])

/**
 * One line of chat. The service fills in what its platform tells; a line that this computer read from the creator's
 * TikTok page has no account id and no roles.
 */
export interface ChatLine extends Partial<ChatMessage> {
  /** Empty when the service gave none; such a line can't be told from a repeat of itself. */
  id: string
  platform: PlatformId
  /** Tells viewers apart. People are shown `shownName` instead: on TikTok most account names are numbers. */
  authorName: string
  message: string
  /**
   * Nobody typed it: an assistant posted it in the creator's name, or the service answered a command. Or the creator's
   * other computer answers it. It is only shown.
   */
  automatic?: boolean | undefined
  /** The viewers whom a line names that an assistant or the service posted. */
  names?: readonly Viewer[]
  /** The creator's other computer has probably greeted whoever wrote it. */
  greeted?: boolean

  // Only on lines from the TikTok page:
  /** Missed while the page was loaded anew. */
  catchUp?: boolean | undefined
  source?: 'direct-tiktok'
  authorHandle?: string
  authorDisplayName?: string
  identityVerified?: boolean
  automationAllowed?: boolean
  /** Written under a handle of the creator's own. It gives no rights, but they aren't a viewer of theirs. */
  fromCreator?: boolean
}

/** A line as the main window gets it, with the assistant's profile and what the chat rules found in it. */
export interface TavrinChatMessage extends ChatLine, ChatClassification {
  /** Without the moderation settings: their word lists are long, and the status snapshot has them. */
  profile: Partial<Omit<Profile, 'moderation'>>
  /** Its sender was banned for good, and was let back in: they write again. Their time is this computer's. */
  letBackIn?: Viewer
  /** Its sender advertised earlier in this stream. */
  promotionFollowUp?: boolean
  /** Verified on Twitch; the main window adds it after asking. */
  isFollower?: boolean
}

/** A line that no chat has brought. What isn't given is empty. */
export function madeLine(
  given: Pick<TavrinChatMessage, 'id' | 'platform'> & Partial<TavrinChatMessage>,
): TavrinChatMessage {
  return {
    authorName: '',
    message: '',
    publishedAt: new Date().toISOString(),
    responseWorthyQuestion: false,
    blockedPhraseMatched: false,
    profile: {},
    ...given,
  }
}

/** How many of the newest lines the app keeps for the stream. */
export const MOST_STREAM_LINES = 12

/** A removal that a platform confirmed: one message, one viewer's messages or the whole chat. */
export type ChatModerationEvent = ChatRemoval & {
  /** Whose words went; added here, where it is known who wrote lately. */
  viewer?: RemovedViewer
}

/** The highest standing of whoever wrote a line, as it is shown beside their name. */
export function shownRole({ roles = [], fromCreator }: Pick<ChatLine, 'roles' | 'fromCreator'>): ChatRole | undefined {
  return fromCreator ? 'broadcaster' : chatRoles.find((role) => roles.includes(role))
}

function optionalText(value: unknown, most: number): string | undefined {
  return typeof value === 'string' ? text(value, most) : undefined
}

/** A flag is either true or left out, which keeps the lines small. */
function marked(value: unknown): true | undefined {
  return value === true ? true : undefined
}

function timeText(value: unknown): string | undefined {
  return isMoment(value) ? text(value, 40) : undefined
}

/** A role as a platform names it, in any letter case. */
export function chatRole(value: unknown): ChatRole | undefined {
  const name = text(value, 40).toLowerCase()
  return otherRoleNames.get(name) ?? chatRoles.find((role) => role === name)
}

function normalizeEmote(value: unknown, platform: PlatformId): Emote | undefined {
  if (!isRecord(value)) return undefined
  const { start, end } = value
  const imageUrl = emotePictureUrl(platform, value.imageUrl)
  if (!imageUrl || !Number.isSafeInteger(start) || !Number.isSafeInteger(end)) return undefined
  return { start: start as number, end: end as number, name: text(value.name, LONGEST_EMOTE_NAME), imageUrl }
}

function normalizeReply(value: unknown): ChatMessage['reply'] {
  if (!isRecord(value)) return undefined
  return {
    messageId: text(value.messageId, LONGEST_ID),
    authorName: personName(value.authorName, LONGEST_NAME),
    message: asTyped(text(value.message, LONGEST_MESSAGE)),
  }
}

/** Some chat programs end a line with an unseen mark, so that the same words can be sent twice: "!join" stays "!join". */
const writtenLine = (value: unknown) => asTyped(text(value, LONGEST_MESSAGE)).replace(/\s*\u{e0000}+\s*$/u, '')

/** A line from a page of the service; the platform is the reader's, whatever the line says. */
export function normalizeChatLine(value: unknown, platform: PlatformId): ChatLine | undefined {
  if (!isRecord(value)) return undefined
  const emotes = list(value.emotes, MOST_EMOTES, (emote) => normalizeEmote(emote, platform))
  return {
    id: text(value.id, LONGEST_ID),
    platform,
    authorId: optionalText(value.authorId, LONGEST_ID),
    authorName: personName(value.authorName, LONGEST_NAME),
    authorUsername: optionalText(value.authorUsername, LONGEST_NAME),
    channelSlug: optionalText(value.channelSlug, LONGEST_NAME),
    roles: list(value.roles, chatRoles.length, chatRole),
    message: writtenLine(value.message),
    action: marked(value.action),
    speechText: optionalText(value.speechText, LONGEST_MESSAGE),
    messageShortened: marked(value.messageShortened),
    emoteCount: Number.isSafeInteger(value.emoteCount) ? (value.emoteCount as number) : undefined,
    emotes: emotes.length > 0 ? emotes : undefined,
    publishedAt: timeText(value.publishedAt),
    reply: normalizeReply(value.reply),
    automationCommand: marked(value.automationCommand),
    giveawayEntry: marked(value.giveawayEntry),
    giveawayClaim: marked(value.giveawayClaim),
    giveawayWinner: optionalText(value.giveawayWinner, LONGEST_NAME),
  }
}

/** Nothing for a removal that doesn't say which message, viewer or chat it is about. */
export function normalizeChatModerationEvent(value: unknown): ChatModerationEvent | undefined {
  if (!isRecord(value) || !isPlatform(value.platform)) return undefined
  const id = text(value.id, LONGEST_ID)
  const occurredAt = timeText(value.occurredAt) ?? ''
  if (!id) return undefined
  const removal = { id, platform: value.platform, occurredAt }
  const messageId = text(value.messageId, LONGEST_ID)
  const authorId = text(value.authorId, LONGEST_ID)
  if (value.kind === 'message' && messageId) return { ...removal, kind: 'message', messageId }
  if (value.kind === 'user' && authorId && occurredAt) {
    const authorName = text(value.authorName, LONGEST_NAME)
    const authorUsername = text(value.authorUsername, LONGEST_NAME)
    const names = { ...(authorName && { authorName }), ...(authorUsername && { authorUsername }) }
    return { ...removal, kind: 'user', authorId, ...names, ...(value.forGood === true && { forGood: true }) }
  }
  if (value.kind === 'clear' && occurredAt) return { ...removal, kind: 'clear' }
  return undefined
}
