/*
 * Answers what the main window asks about chat: it registers bridge handlers, checks the loosely
 * typed values that arrive and passes them on to the service, the profile or the browser. Requests
 * about followers, settings, sending and moderation carry the creator whom the window showed, and
 * that id is compared with the current account before anything is done. Settings go through one
 * shared save, chat lines through the given sender, and a confirmed moderation goes on to the
 * delivery so that the app applies it at once. Nothing is answered until `handle` has run.
 */
import type { AccountSession } from '../../../base/account/main/index.ts'
import { type Core, confirmed, mayBeDone } from '../../../base/core/main/index.ts'
import { record, text } from '../../../base/core/normalize.ts'
import { isPlatform, type PlatformId } from '../../../base/core/platforms.ts'
import type { Profile, ServiceRequest } from '../../../base/core/service-contract.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import {
  type ChatReaderSettings,
  type ChatResponseRequest,
  type ChatResponseResult,
  chatReadersBridge,
  type ModerationActionRequest,
  type ModerationActionResult,
} from '../bridge.ts'
import { normalizeChatModerationEvent } from '../chat-message.ts'
import { chatReaderSettingsFromProfile } from '../chat-reader-settings.ts'
import { openOriginalChat, openViewerChannel } from './chat-channels.ts'
import { fillChatCommand } from './chat-command-fill.ts'
import type { ChatDelivery } from './chat-delivery.ts'
import type { SendChat } from './chat-sender.ts'

const FOLLOWER_LIMIT = 6000

export interface ChatActionOptions {
  core: Core
  account: Pick<AccountSession, 'paired' | 'profile' | 'saveProfile'>
  delivery: ChatDelivery
  send: SendChat
}

/** The platform that the window names, in any letter case. */
export function chosenPlatform(value: unknown): PlatformId {
  const platform = text(value, 20).toLowerCase()
  if (!isPlatform(platform)) throw new Error('Choose a supported chat platform.')
  return platform
}

/** What the creator changed. The rest of the profile stays, whoever changed it meanwhile. */
function readerSettingsFrom(edits: unknown): Partial<ChatReaderSettings> {
  // Taking the two numbers out leaves the flags in `asked`. A flag counts only when its name was
  // sent, so an absent one isn't mistaken for "off": `{ rememberChat: true, other: 1 }` yields
  // just `rememberChat`.
  const { chatRetentionDays, chatCooldownSeconds, ...asked } = record(edits)
  const flags = (['chatReaderEnabled', 'readAllChat', 'rememberChat'] as const).filter((name) => name in asked)
  // The comparison is strict, so the string "7" is refused. None of the allowed values is 0, which
  // is why `!days` can stand for "no match" below.
  const days = ([1, 7, 30, 90] as const).find((allowed) => allowed === chatRetentionDays)
  if (chatRetentionDays !== undefined && !days) throw new Error('Choose 1, 7, 30 or 90 days for remembered chat.')
  // The 1 only lets an absent value pass the range check; it isn't saved, because the result below
  // asks again whether the window sent one. "5" is taken as 5, while 0, 2.5 and 61 are refused.
  const seconds = Number(chatCooldownSeconds ?? 1)
  if (!Number.isInteger(seconds) || seconds < 1 || seconds > 60) {
    throw new Error('Choose a whole number from 1 to 60 seconds between messages.')
  }
  // Keys that weren't asked for are left out altogether, since the caller spreads this over the
  // known settings and a key set to undefined would wipe the known value.
  return {
    ...Object.fromEntries(flags.map((name) => [name, asked[name] === true])),
    ...(days && { chatRetentionDays: days }),
    ...(chatCooldownSeconds !== undefined && { chatCooldownSeconds: seconds }),
  }
}

/** An empty answer tells the window that nobody knows whether the platform did it. */
function nobodyKnows(error: unknown): Record<string, never> {
  // Other errors go on to the window as failures, so a plain refusal isn't shown as an open
  // question.
  if (mayBeDone(error)) return {}
  throw error
}

/** What the creator does in chat from the main window. Each action belongs to the creator whom the window showed. */
export class ChatActions {
  readonly #parts: ChatActionOptions

  constructor(parts: ChatActionOptions) {
    this.#parts = parts
  }

  handle(): void {
    const { core } = this.#parts
    const { bridge } = core
    bridge.handle(chatReadersBridge.chatFollower, (authorId, creatorId) => this.#chatFollower(authorId, creatorId))
    bridge.handle(chatReadersBridge.setChatLength, (length, creatorId) => this.#setChatLength(length, creatorId))
    bridge.handle(chatReadersBridge.setChatReaderSettings, (settings, creatorId) =>
      this.#setChatReaderSettings(settings, creatorId),
    )
    bridge.handle(chatReadersBridge.sendChatResponse, (response) => this.#sendChatResponse(response))
    bridge.handle(chatReadersBridge.moderationAction, (action) => this.#moderationAction(action))
    // The creator is read when the request arrives, not at registration, so the handler follows a
    // change of account.
    bridge.handle(chatReadersBridge.fillChatCommand, (fill) =>
      fillChatCommand(core, core.account.creatorId, record(fill)),
    )
    bridge.handle(chatReadersBridge.openViewerChannel, (viewer) => openViewerChannel(core, viewer))
    bridge.handle(chatReadersBridge.openOriginalChat, (platform) => openOriginalChat(core, platform))
  }

  async #chatFollower(authorId: string, creatorId: string): Promise<{ follower: boolean | null }> {
    const { account, api, settings } = this.#parts.core
    // Runs before and after the request: the account can change while the service answers, and the
    // answer would then be about another creator's follower.
    const check = () => {
      if (!settings.token() || account.creatorId !== creatorId) throw new Error('Creator account changed.')
    }
    check()
    // An id that isn't 1 to 30 digits can't be looked up, so the answer is "not known" without
    // asking the service.
    if (typeof authorId !== 'string' || !/^\d{1,30}$/.test(authorId)) return { follower: null }
    const { follower } = confirmed(await api('chat-follower', { authorId }, { limit: FOLLOWER_LIMIT }))
    check()
    // Null keeps "not known" apart from "doesn't follow".
    return { follower: typeof follower === 'boolean' ? follower : null }
  }

  async #setChatLength(chatMaxLength: number, creatorId: string): Promise<BridgeStatus> {
    this.#mustBeShown(creatorId)
    // `Number.isInteger` also refuses numeric strings, so "200" fails here although the cooldown
    // above would accept its like.
    if (!Number.isInteger(chatMaxLength) || chatMaxLength < 20 || chatMaxLength > 500) {
      throw new Error('Choose a whole number from 20 to 500 characters.')
    }
    return this.#saveProfile('chat-length', () => ({ chatMaxLength }), creatorId)
  }

  async #setChatReaderSettings(edits: Partial<ChatReaderSettings>, creatorId: string): Promise<BridgeStatus> {
    this.#mustBeShown(creatorId)
    const asked = readerSettingsFrom(edits)
    // The merge is a function of the profile because the save supplies the profile to build on.
    // `asked` comes last so that the creator's edits win over the known values.
    const settings = (known: Profile) => ({ ...chatReaderSettingsFromProfile(known), ...asked })
    return this.#saveProfile('chat-reader-settings', settings, creatorId)
  }

  #mustBeShown(creatorId: string): void {
    const { account, settings } = this.#parts.core
    // The id must not be empty: without that condition an empty id would match an account that has
    // no creator yet.
    if (settings.token() && creatorId && creatorId === account.creatorId) return
    throw new Error('Connect this computer to the selected creator before saving.')
  }

  async #saveProfile<Part extends 'chat-length' | 'chat-reader-settings'>(
    part: Part,
    edit: (known: Profile) => ServiceRequest<Part>,
    creatorId: string,
  ): Promise<BridgeStatus> {
    const { core, account } = this.#parts
    // The account may have changed since `#mustBeShown` looked, so the save gets its own guard. It
    // throws to stop the save, and then no new status is emitted either.
    await account.saveProfile(part, edit, () => {
      if (core.account.creatorId === creatorId) return
      throw new Error('The selected creator changed. Reload their settings before saving.')
    })
    core.status.emit()
    return core.status.status()
  }

  async #sendChatResponse(response: ChatResponseRequest): Promise<ChatResponseResult> {
    const { platform, message, replyToMessageId, expectedCreatorId, expectedTikTokAccount } = record(response)
    this.#mustBeExpected(expectedCreatorId, 'sending')
    const line = {
      platform: chosenPlatform(platform),
      message: text(message, 500),
      replyToMessageId: text(replyToMessageId, 200),
      tiktokAccount: text(expectedTikTokAccount, 100),
    }
    // Only the sending itself may end as "nobody knows". The checks above throw straight to the
    // window, because nothing has been sent by then.
    return this.#parts.send(line).catch(nobodyKnows)
  }

  async #moderationAction(wanted: ModerationActionRequest): Promise<ModerationActionResult> {
    const { core, delivery } = this.#parts
    const action = record(wanted)
    this.#mustBeExpected(action.expectedCreatorId, 'moderating')
    // Kept from before the request, to tell afterwards whether the account is still the same.
    const { creatorId } = core.account
    const request: ServiceRequest<'moderation/action'> = {
      platform: chosenPlatform(action.platform),
      // The service refuses an action that it doesn't know.
      action: text(action.action, 20).toLowerCase() as ModerationActionRequest['action'],
      messageId: text(action.messageId, 200),
      authorId: text(action.authorId, 100),
      authorName: text(action.authorName, 100),
      reason: text(action.reason, 200),
      manual: action.manual === true,
    }
    // When nobody knows the outcome, the answer is empty, so `acted` is false and no removal is
    // applied here.
    const answer = await core.api('moderation/action', request).catch(nobodyKnows)
    const acted = answer.acted === true
    const removal = normalizeChatModerationEvent(answer.moderation)
    // Only a ban that removes a user is marked as lasting. A removal that follows from another
    // action stays as the service described it.
    const isBan = removal?.kind === 'user' && request.action === 'ban'
    const moderation = isBan ? { ...removal, forGood: true } : removal
    // After a change of creator the removal would hit the new creator's lines, so it isn't
    // applied, though the window still gets its result.
    if (acted && moderation && core.account.creatorId === creatorId) delivery.applyChatModeration([moderation])
    return { acted, message: text(answer.message, 500), moderation }
  }

  #mustBeExpected(creatorId: unknown, doing: 'sending' | 'moderating'): void {
    const { core, account } = this.#parts
    // Asked first, so that an unpaired computer is told to connect rather than to check the
    // creator.
    if (!account.paired) throw new Error(`Connect this computer in Connection Center before ${doing}.`)
    if (creatorId === core.account.creatorId) return
    throw new Error(`The message creator could not be confirmed. Check the selected creator before ${doing}.`)
  }
}
