import { isRecord } from '../../base/core/normalize.ts'
import type { ChatRole } from '../../base/core/service-contract.ts'
import { chatRole } from '../../chat/chat-readers/chat-message.ts'
import { isSenderIn, type Sender, senderKey } from '../../chat/chat-rules/sender-names.ts'

const chatAudienceModes = ['everyone', 'followers', 'subscribers', 'moderators', 'vips', 'selected'] as const
export type ChatAudienceMode = (typeof chatAudienceModes)[number]

/** Whose chat is read aloud. Every message is shown, whatever it says. */
export interface ChatAudience {
  mode: ChatAudienceMode
  /** The senders of the mode "selected", as they are compared. */
  names: readonly string[]
}

/** The parts of a message that decide whether it is read. */
export interface AudienceMessage extends Sender {
  platform: string
  roles?: readonly string[]
  /** Only after the platform confirmed it. */
  isFollower?: boolean
}

const MOST_NAMES = 100
const LONGEST_NAME = 100

const everyone: ChatAudience = { mode: 'everyone', names: [] }
const nobody: ChatAudience = { mode: 'selected', names: [] }

function parseAudience(value: unknown): ChatAudience | undefined {
  if (!isRecord(value) || !Array.isArray(value.names) || value.names.length > MOST_NAMES) return undefined
  const mode = chatAudienceModes.find((known) => known === value.mode)
  const fits = value.names.every((name) => typeof name === 'string' && name.length <= LONGEST_NAME)
  if (!mode || !fits) return undefined
  return { mode, names: [...new Set(value.names.map(senderKey))].filter(Boolean) }
}

const keyOf = (creatorId: string) => `qiv-chat-audience:${encodeURIComponent(creatorId)}`

/**
 * The creator's choice. Unlike other preferences it is read from the bare storage: a choice that is there but can't be
 * read means that nobody is read aloud: it may have allowed only a few people.
 */
export function chatAudience(storage: Pick<Storage, 'getItem'>, creatorId: string): ChatAudience {
  if (!creatorId) return everyone
  try {
    const stored = storage.getItem(keyOf(creatorId))
    return stored === null ? everyone : (parseAudience(JSON.parse(stored)) ?? nobody)
  } catch {
    return nobody
  }
}

export function saveChatAudience(storage: Pick<Storage, 'setItem'>, creatorId: string, value: ChatAudience): void {
  const audience = creatorId ? parseAudience(value) : undefined
  if (!audience) throw new Error('Choose a valid audience and up to 100 sender names.')
  try {
    storage.setItem(keyOf(creatorId), JSON.stringify(audience))
  } catch {
    throw new Error('Could not save the reading audience.')
  }
}

const rolesFor: Readonly<Record<'subscribers' | 'moderators' | 'vips', readonly ChatRole[]>> = {
  subscribers: ['subscriber'],
  moderators: ['moderator', 'broadcaster', 'owner'],
  vips: ['vip'],
}
/** The platforms that tell who belongs to these audiences. */
const platformsFor: Readonly<Partial<Record<ChatAudienceMode, readonly string[]>>> = {
  followers: ['twitch'],
  subscribers: ['twitch', 'kick', 'youtube'],
  moderators: ['twitch', 'kick', 'youtube'],
  vips: ['twitch', 'kick'],
}

/** Whether any of a platform's viewers can be heard. */
export function audienceReaches(mode: ChatAudienceMode, platform: string): boolean {
  return platformsFor[mode]?.includes(platform) ?? true
}

/** Whether a message may be spoken. Only roles that its platform confirms count. */
export function chatAudienceAllows({ mode, names }: ChatAudience, message: AudienceMessage): boolean {
  if (mode === 'everyone') return true
  if (!audienceReaches(mode, message.platform)) return false
  if (mode === 'followers') return message.isFollower === true
  if (mode === 'selected') return isSenderIn(names, message)
  const roles = message.roles?.map(chatRole) ?? []
  return rolesFor[mode].some((role) => roles.includes(role))
}
