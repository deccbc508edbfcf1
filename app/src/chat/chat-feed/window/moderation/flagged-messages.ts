/*
 * Acts on chat messages that came with moderation reasons, and puts those reasons and the manual
 * choices into the message's row. `moderate` files the reasons and a status line under the chat
 * object; `addActions` looks them up there, so a chat that didn't pass through `moderate` gets
 * nothing added. Both ways of acting, automatic and by button, go through the same `perform` and
 * write to the same line. Automatic actions also hang on a counter that voice listening shares
 * with all messages.
 */
import type { ModerationSettings } from '../../../../base/core/service-contract.ts'
import {
  createButton,
  createStateWord,
  element,
  onceAtATime,
  type StatusLine,
} from '../../../../base/page-tools/window/index.ts'
import type { StreamSession } from '../../../../base/window-shell/window/index.ts'
import type { ModerationReason } from '../../../chat-rules/moderation-reasons.ts'
import { AutomaticModeration, type ModerationAction } from '../../automatic-moderation.ts'
import { bodyOf, createRowLine } from '../feed/chat-row.ts'
import type { ShownChat } from '../feed/shown-chat.ts'
import { NOT_ON_TIKTOK } from './message-options.ts'
import { actionNames, type PerformModeration } from './moderation.ts'

const SERIOUS = 'Automatic moderation paused for creator review because this may be a serious safety incident.'
/** Where the creator's own LIVE page is read, the menu of a message has TikTok's actions. */
const BY_HAND = 'Mute or block this viewer in the options of their message. Tavrin never does that by itself.'

const choices: readonly ModerationAction[] = ['warn', 'delete', 'timeout', 'ban']

export interface FlaggedMessagesOptions {
  perform: PerformModeration
  mode(): ModerationSettings['mode'] | undefined
  session: StreamSession
  /** A message that only a person may judge. */
  held(chat: ShownChat): void
}

export interface FlaggedMessages {
  /** Acts by itself where the creator wants that. */
  moderate(chat: ShownChat, reasons: readonly ModerationReason[]): Promise<void>
  /** Shows in the message's row why it was flagged, and what can be done. */
  addActions(row: HTMLElement, chat: ShownChat): void
  forget(): void
}

/** The messages that the creator's moderation settings object to. */
export function createFlaggedMessages(parts: FlaggedMessagesOptions): FlaggedMessages {
  const automatic = new AutomaticModeration()
  /** Rises when voice listening starts or ends; automatic actions that were planned before are dropped then. */
  let voiceListenGeneration = 0
  let { voiceListeningActive } = parts.session
  parts.session.changed.add(() => {
    // The session's change event may be about something else. Without this comparison any such
    // change would drop planned actions.
    if (voiceListeningActive === parts.session.voiceListeningActive) return
    voiceListeningActive = !voiceListeningActive
    voiceListenGeneration += 1
  })
  // Keyed weakly by the chat object itself, so an entry doesn't keep a chat alive once nothing
  // else holds it.
  const flags = new WeakMap<ShownChat, { reasons: readonly ModerationReason[]; line: StatusLine }>()

  async function moderate(chat: ShownChat, reasons: readonly ModerationReason[]): Promise<void> {
    const line = createRowLine()
    // Filed before the early returns below, so that a TikTok message, or one in a mode other than
    // automatic, still shows its reasons in the row.
    flags.set(chat, { reasons, line })
    if (chat.message.platform === 'tiktok') {
      line.say(chat.message.source === 'direct-tiktok' ? BY_HAND : NOT_ON_TIKTOK)
      return
    }
    if (parts.mode() !== 'automatic') return
    const actions = automatic.decide(chat.message, reasons)
    if (actions === 'review') {
      line.say(SERIOUS, 'waiting')
      parts.held(chat)
      return
    }
    const listening = voiceListenGeneration
    for (const action of actions) {
      // Asked again before each action, because `perform` is awaited in between. If two actions
      // were planned and listening starts during the first, the second is dropped; the first has
      // been handed over and isn't called back.
      if (listening !== voiceListenGeneration) return
      await parts.perform({ chat, reasons, action, manual: false, say: line.say })
    }
  }

  return {
    moderate,
    addActions(row, chat) {
      const flag = flags.get(chat)
      if (!flag) return
      const { reasons, line } = flag
      const buttons = choices.map((action) => {
        const button = createButton(actionNames[action], 'secondary', () =>
          onceAtATime(button, () => parts.perform({ chat, reasons, action, manual: true, say: line.say })),
        )
        return button
      })
      const why = createStateWord('waiting', `Held from speech: ${reasons.join(', ')}`)
      row.dataset.flagged = 'true'
      // TikTok rows get the reasons and the line, but no buttons. The line is the one `moderate`
      // wrote to, so what it said before the row was filled shows as well.
      bodyOf(row).append(
        element(
          'div',
          { class: 'flaggedActions' },
          why,
          ...(chat.message.platform === 'tiktok' ? [] : [element('div', { class: 'actions' }, ...buttons)]),
        ),
        line.root,
      )
    },
    forget: () => automatic.forget(),
  }
}
