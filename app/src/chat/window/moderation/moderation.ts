import type { ModerationActionRequest, ModerationActionResult } from '../../../chat-readers/bridge.ts'
import { friendlyBridgeError } from '../../../core/bridge-error.ts'
import { platformNames } from '../../../core/platforms.ts'
import type { ConfirmInApp, StateName } from '../../../page-tools/window/index.ts'
import type { ModerationAction } from '../../automatic-moderation.ts'
import type { ShownChat } from '../feed/shown-chat.ts'

const UNCONFIRMED = 'The moderation action could not be completed.'

export const actionNames: Readonly<Record<ModerationAction, string>> = {
  warn: 'Warn',
  delete: 'Delete',
  timeout: 'Timeout',
  ban: 'Ban',
}

/** How an action went: done, refused, or without an answer that tells. */
export interface ModerationOutcome {
  chat: ShownChat
  action: ModerationAction
  state: Extract<StateName, 'good' | 'bad' | 'waiting'>
  sentence: string
}

export interface ModerationParts {
  moderationAction(request: ModerationActionRequest): Promise<ModerationActionResult>
  confirm: ConfirmInApp
  /** Every action that came to an end while its creator's chat is still shown. */
  ended(outcome: ModerationOutcome, reasons: readonly string[]): void
}

/** One thing done to a message in the creator's name. */
export interface WantedAction {
  chat: ShownChat
  reasons: readonly string[]
  action: ModerationAction
  /** The creator chose it; else automatic moderation did. */
  manual: boolean
  /** Where the row tells of it. */
  say?(sentence: string, state?: StateName): void
}

export type PerformModeration = (wanted: WantedAction) => Promise<void>

/**
 * Sends one action and tells how it went. The row stays: only the platform's own word that a message is gone takes it
 * away.
 */
export function createModeration({ moderationAction, confirm, ended }: ModerationParts): PerformModeration {
  async function ask({ chat: { message, scope }, reasons, action, manual }: WantedAction) {
    try {
      const { acted = false, message: answer = '' } = await moderationAction({
        expectedCreatorId: scope.creator,
        manual,
        platform: message.platform,
        action,
        messageId: message.id,
        authorId: message.authorId ?? '',
        authorName: message.authorName,
        reason: reasons.join(', '),
      })
      if (!acted && !answer) throw new Error(UNCONFIRMED)
      return acted ? { state: 'good' as const, sentence: `✓ ${answer}` } : { state: 'bad' as const, sentence: answer }
    } catch (error) {
      const sentence = friendlyBridgeError(error, UNCONFIRMED)
      // Without a sentence from the service nobody knows whether the platform did it.
      if (sentence !== UNCONFIRMED) return { state: 'bad' as const, sentence }
      return { state: 'waiting' as const, sentence: `${UNCONFIRMED} Check the platform’s chat before you try again.` }
    }
  }

  return async function performModerationAction(wanted) {
    const { chat, action, manual, reasons, say = () => {} } = wanted
    const { scope, message } = chat
    if (!scope.isCurrent()) return
    if (action === 'ban' && manual) {
      const sure = await confirm(`Ban ${message.authorName} on ${platformNames[message.platform]}?`)
      if (!sure || !scope.isCurrent()) return
    }
    say(`${actionNames[action]} in progress…`)
    const { state, sentence } = await ask(wanted)
    if (!scope.isCurrent()) return
    say(sentence, state)
    ended({ chat, action, state, sentence }, reasons)
  }
}
