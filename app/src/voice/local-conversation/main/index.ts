/*
 * Connects the conversation's bridge calls to the service's help and the local model. A turn
 * gathers the facts, asks the help first, and goes to the model only when the help has no answer.
 * Because the creator may switch or stop at any wait, each step is followed by a check against the
 * scope and signal taken at the start. `reset` is shared by the bridge, that check and quitting.
 */
import { type Core, confirmed } from '../../../base/core/main/index.ts'
import { text } from '../../../base/core/normalize.ts'
import { unlessAborted } from '../../../base/core/wait.ts'
import type { StreamReportsHost } from '../../../evening/stream-reports/main/index.ts'
import { localConversationBridge } from '../bridge.ts'
import type { LocalConversationReply } from '../conversation-reply.ts'
import { LocalConversation, STOPPED } from './local-conversation.ts'

const LONGEST_QUESTION = 900
const LONGEST_TURN = 4000
const HELP_LIMIT = 12_000

const NOT_CONNECTED = 'Connect your creator profile first.'
const CREATOR_CHANGED = 'Creator changed. Start a new conversation.'

/** Answers what the creator types or says: from the service's shared help, or from the model on this computer. */
export function startLocalConversation(core: Core, reports: Pick<StreamReportsHost, 'streams'>): void {
  const { bridge, account, quit, api } = core
  const conversation = new LocalConversation()
  let asking = new AbortController()

  // Two things may be under way: the help request, ended by the signal, and the model's turn,
  // ended by the conversation. The fresh controller lets the next turn start unstopped.
  function reset(): void {
    asking.abort(new Error(STOPPED))
    asking = new AbortController()
    conversation.reset()
  }

  /** How the stream stands when a turn begins. */
  async function facts(): Promise<string> {
    const status = core.status.status()
    const [latest] = await reports.streams()
    return JSON.stringify({
      tavrinName: status.tavrinName,
      connectedPlatforms: status.connectedPlatforms,
      livePlatforms: status.livePlatforms,
      serverOnline: status.serverOnline,
      tiktokConnected: status.directTikTok.connected,
      activeChatReaders: status.activePlatforms,
      discordConfigured: status.discordConfigured,
      overlayConfigured: status.overlayConfigured,
      latestRecap: latest
        ? { startedAt: latest.startedAt, endedAt: latest.endedAt, platforms: latest.platforms, totals: latest.totals }
        : null,
    })
  }

  async function turn(said: string): Promise<LocalConversationReply> {
    const scope = account.scopeOf(account.creatorId, NOT_CONNECTED)
    // Held for the whole turn, because a reset replaces `asking`; reading it again later would
    // give a signal that was never stopped.
    const { signal } = asking
    // A stop is reported as such. A changed creator also resets, so that the earlier talk is
    // forgotten before the error is thrown.
    const check = () => {
      signal.throwIfAborted()
      if (scope.current()) return
      reset()
      throw new Error(CREATOR_CHANGED)
    }
    const known = await facts()
    check()
    // The help is asked under the limit of 900, while the model below gets `said` under the limit
    // of 4000.
    const question = text(said, LONGEST_QUESTION)
    const asked = api('help', { question, audience: 'private' }, { limit: HELP_LIMIT })
    const help = confirmed(await unlessAborted(signal, asked))
    check()
    // An answer from the help returns directly and does not enter the model's history.
    if (help.answered === true && typeof help.response === 'string') return { response: help.response }
    const style = core.status.status().tavrinProfile.personality ?? ''
    const reply = await conversation.turn({ creatorId: scope.creatorId, text: said, facts: known, style })
    // If the creator changed while the model was answering, the reply is withheld and the history
    // it just entered is cleared.
    check()
    return reply
  }

  bridge.handle(localConversationBridge.conversationTurn, (said) => turn(text(said, LONGEST_TURN)))
  bridge.handle(localConversationBridge.conversationResult, (outcome) =>
    conversation.result(text(outcome, LONGEST_TURN)),
  )
  bridge.handle(localConversationBridge.conversationStatus, () => conversation.status())
  bridge.handle(localConversationBridge.conversationReset, reset)
  quit.onQuit('local conversation', reset)
}
