/*
 * Saves a command's reply on the service and turns the outcome into a result that the window can
 * show. The request carries the reply that the window last knew as `previous`, and a 409 comes
 * back as a conflict with its reason. The creator's scope is taken before the request and checked
 * after it, on success and on failure.
 */
import { ApiRequestError, type Core, confirmed } from '../../../base/core/main/index.ts'
import { listed, text } from '../../../base/core/normalize.ts'
import type { ChatFillRequest, ChatFillResult } from '../bridge.ts'

const ANSWER_LIMIT = 15_000
const LONGEST_REPLY = 500
const unconfirmed = 'Could not confirm the save. Check Chat commands before trying again.'

type Refusal = Extract<ChatFillResult, { ok: false }>

function refused(message: string, reason: Refusal['reason'] = 'error'): Refusal {
  return { ok: false, reason, message }
}

function whyNotFilled(error: unknown): Refusal {
  // Without an answer nobody knows whether the reply was saved, so it is never sent again by itself.
  if (!(error instanceof ApiRequestError)) return refused(unconfirmed)
  if (error.status === 404) {
    const notYet =
      'Filling chat commands is not available on the QIV service yet. Try again after the next service update.'
    return refused(notYet, 'unavailable')
  }
  // Statuses besides 404 and 409 keep the service's own words under the general reason "error".
  if (error.status !== 409) return refused(error.message)
  const { code, current } = error.body
  // A code outside these three falls back to "error", so the window only meets reasons that it
  // knows.
  const conflict = refused(error.message, listed(code, ['error', 'custom_reply', 'renamed'], 'error'))
  // `current` is added only when the service sent a string, which may be empty.
  return typeof current === 'string' ? { ...conflict, current: text(current, LONGEST_REPLY) } : conflict
}

/** Saves the reply of "!sponsors" or "!charity" on the service. Answers every failure instead of throwing it. */
export async function fillChatCommand(core: Core, creator: string, fill: ChatFillRequest): Promise<ChatFillResult> {
  if (!creator) return refused('Reconnect your creator profile first.')
  const { command } = fill
  if ((command !== 'sponsors' && command !== 'charity') || typeof fill.response !== 'string') {
    return refused('Choose !sponsors or !charity.')
  }
  const response = text(fill.response, LONGEST_REPLY)
  const request = {
    command,
    response,
    previous: text(fill.previous, LONGEST_REPLY),
    replaceCustom: fill.replaceCustom === true,
  }
  const scope = core.account.scope()
  const changed = refused('Your creator profile changed. Check Chat commands.')
  try {
    const answer = await core.api('chat-commands/fill', request, { limit: ANSWER_LIMIT })
    // Comes before `confirmed`, so after a change of creator neither success nor refusal is
    // reported for the wrong profile.
    if (!scope.current()) return changed
    confirmed(answer)
    return {
      ok: true,
      message: text(answer.message, 500) || 'Saved.',
      response: text(answer.response, LONGEST_REPLY, response),
    }
  } catch (error) {
    // The same holds for errors, including one thrown by `confirmed` above.
    return scope.current() ? whyNotFilled(error) : changed
  }
}
