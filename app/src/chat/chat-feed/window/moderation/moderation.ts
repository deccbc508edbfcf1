import { chatRemovedBy, type Removal } from '@qiv/events/chat-moderation'
import { friendlyBridgeError } from '../../../../base/core/bridge-error.ts'
import { forgetOldest } from '../../../../base/core/forget-oldest.ts'
import { platformNames } from '../../../../base/core/platforms.ts'
import type { ConfirmInApp, StateName } from '../../../../base/page-tools/window/index.ts'
import type { ModerationActionRequest, ModerationActionResult } from '../../../chat-readers/bridge.ts'
import { shownName } from '../../../chat-readers/chat-display-name.ts'
import type { ModerationAction } from '../../automatic-moderation.ts'
import type { ShownChat } from '../feed/shown-chat.ts'

const UNCONFIRMED = 'The platform has not confirmed this yet.'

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

export interface ModerationOptions {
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

/** An action that was sent, and of which nobody knows yet how it went. */
interface Attempt {
  readonly wanted: WantedAction
  /** The platform has reported the removal that the action asked for. */
  confirmed: boolean
  /** The service's answer is over, but doesn't tell how it went. */
  unsure: boolean
}

type Answer = Pick<ModerationOutcome, 'state' | 'sentence'>

const MOST_ATTEMPTS = 100

function confirms(removal: Removal, { action, chat }: WantedAction): boolean {
  if (!chatRemovedBy(removal, chat.message)) return false
  return action === 'delete' || (action !== 'warn' && removal.kind === 'user')
}

export interface Moderation {
  /**
   * Sends one action and tells how it went. The row stays: only the platform's own word that a message is gone takes it
   * away.
   */
  perform: PerformModeration
  /** Takes a removal that a platform reported: it may tell how an action went whose answer got lost. */
  removed(removal: Removal): void
}

export function createModeration({ moderationAction, confirm, ended }: ModerationOptions): Moderation {
  const attempts = new Set<Attempt>()

  async function ask({ chat: { message, scope }, reasons, action, manual }: WantedAction): Promise<Answer> {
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
      return acted ? { state: 'good', sentence: `✓ ${answer || 'Done.'}` } : { state: 'bad', sentence: answer }
    } catch (error) {
      const sentence = friendlyBridgeError(error, UNCONFIRMED)
      // Without a sentence from the service nobody knows whether the platform did it.
      if (sentence !== UNCONFIRMED) return { state: 'bad', sentence }
      return { state: 'waiting', sentence: `${UNCONFIRMED} Check its chat before you try again.` }
    }
  }

  function tell({ wanted, confirmed }: Attempt, answer?: Answer): void {
    const { chat, action, reasons, say } = wanted
    if (!chat.scope.isCurrent()) return
    const done: Answer = { state: 'good', sentence: `✓ ${platformNames[chat.message.platform]} confirmed it.` }
    const { state, sentence } = answer && !(confirmed && answer.state === 'waiting') ? answer : done
    say?.(sentence, state)
    ended({ chat, action, state, sentence }, reasons)
  }

  return {
    async perform(wanted) {
      const { scope, message } = wanted.chat
      if (!scope.isCurrent()) return
      if (wanted.action === 'ban' && wanted.manual) {
        const sure = await confirm(`Ban ${shownName(message)} on ${platformNames[message.platform]}?`)
        if (!sure || !scope.isCurrent()) return
      }
      wanted.say?.(`${actionNames[wanted.action]} in progress…`)
      const attempt: Attempt = { wanted, confirmed: false, unsure: false }
      attempts.add(attempt)
      forgetOldest(attempts, MOST_ATTEMPTS)
      const answer = await ask(wanted)
      attempt.unsure = answer.state === 'waiting' && !attempt.confirmed
      if (!attempt.unsure) attempts.delete(attempt)
      tell(attempt, answer)
    },
    removed(removal) {
      for (const attempt of attempts) {
        if (!confirms(removal, attempt.wanted)) continue
        attempt.confirmed = true
        if (attempt.unsure && attempts.delete(attempt)) tell(attempt)
      }
    },
  }
}
