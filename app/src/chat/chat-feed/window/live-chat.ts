/*
 * Puts the feed, the composer, the kept messages and the moderation together into one card. Quick
 * actions, message options and flagged messages share one `perform`, and its outcomes come back
 * through `actionEnded`, which shows, records and resolves them. A removal reported by the
 * platform takes the other way, through `moderate`, which clears the message from the feed and the
 * kept panel and corrects the counts. The counts are the caller's own object, changed in place.
 */
import type { Removal } from '@qiv/events/chat-moderation'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import type { ChatView, Shell } from '../../../base/window-shell/window/index.ts'
import type { ChatSource } from '../../../voice/speech/speech-queue.ts'
import type { MountedSpeech } from '../../../voice/speech/window/index.ts'
import type { chatReadersBridge } from '../../chat-readers/bridge.ts'
import { shownName } from '../../chat-readers/chat-display-name.ts'
import type { TavrinChatMessage } from '../../chat-readers/chat-message.ts'
import type { ChatCounts } from '../chat-feed-texts.ts'
import type { ChatAttention } from './chat-attention.ts'
import { type ChatComposer, createComposer } from './composer/composer.ts'
import type { CheckTikTokAccount } from './composer/tiktok-account.ts'
import { createChatFeed } from './feed/chat-feed.ts'
import type { ShownChat } from './feed/shown-chat.ts'
import { createFeedCard } from './feed-card.ts'
import { createChatContextPanel } from './kept-panel.ts'
import { createFlaggedMessages, type FlaggedMessages } from './moderation/flagged-messages.ts'
import { type AppendTikTokControls, createMessageOptions, MANUAL_REVIEW } from './moderation/message-options.ts'
import { createModeration, type ModerationOutcome } from './moderation/moderation.ts'
import { createOutcomeLine } from './moderation/outcome-line.ts'

/**
 * Derived from the bridge's table, so that a call changed there shows up here as a type error.
 */
export type ChatBridge = BridgeOf<typeof chatReadersBridge>

/** What the creator can do as the account that is signed in on TikTok's own page. */
export interface TikTokChat {
  /**
   * Read through `tiktok()` at each use, because both members can appear after the card was built.
   */
  appendControls: AppendTikTokControls
  checkAccount: CheckTikTokAccount
}

export interface LiveChatOptions {
  shell: Shell
  bridge: ChatBridge
  view: ChatView
  speech: Pick<MountedSpeech, 'names' | 'withdrawMessages'>
  attention: ChatAttention
  /**
   * Shared with the caller. `moderate` lowers its numbers, and the card reads them.
   */
  counts: ChatCounts
  /** Notes what the assistant did with a viewer. */
  record(kind: string, ...details: string[]): void
  /** Absent until Direct TikTok has started. */
  tiktok(): TikTokChat | undefined
  startSession(): void
}

export interface LiveChat {
  readonly root: HTMLElement
  readonly clearButton: HTMLElement
  readonly flagged: FlaggedMessages
  readonly broadcast: ChatComposer['broadcast']
  add(chat: ShownChat): void
  /** Redraws what depends on the counts and on the platforms in use. */
  updateChatView(): void
  /**
   * For removals that a platform reported. What the creator does here goes through `perform`
   * instead.
   */
  moderate(removal: Removal): void
}

/** The card with every platform's chat, and all that the creator can do in it. */
export function createLiveChat(parts: LiveChatOptions): LiveChat {
  const { shell, bridge, view, speech, attention, counts, record, tiktok } = parts
  const { status, frame } = shell
  const kept = createChatContextPanel(bridge.openOriginalChat)
  const lastOutcome = createOutcomeLine()

  /** The platform's own report can take seconds, in which the voice would read on. */
  function silence({ id, platform, authorId }: TavrinChatMessage, alsoTheirOthers: boolean): void {
    // After a "delete" just the message itself matches. After an action against the viewer, the
    // others by the same author match too. A message without an `authorId` matches by its own id
    // alone, or all authorless messages of the platform would fall silent together.
    const unwanted = (source: ChatSource) =>
      source.platform === platform &&
      (source.id === id || (alsoTheirOthers && Boolean(authorId) && source.authorId === authorId))
    void speech.withdrawMessages(unwanted)
  }

  function actionEnded(outcome: ModerationOutcome, reasons: readonly string[]): void {
    const { chat, action, state, sentence } = outcome
    const { platform } = chat.message
    const name = shownName(chat.message)
    lastOutcome.show(outcome)
    if (state === 'good') {
      // A warning leaves the message standing, so it may still be read out. Other actions withdraw
      // it from the voice without waiting for the platform's report.
      if (action !== 'warn') silence(chat.message, action !== 'delete')
      record('Moderation action', platform, name, action, reasons.join(', '))
      // Reached after a success alone. After a failure the entry stays open, and the sentence
      // about it is recorded.
      attention.resolve('moderation', chat.message)
    } else record('Moderation needs attention', platform, name, sentence)
  }

  const { perform, removed } = createModeration({
    moderationAction: bridge.moderationAction,
    confirm: frame.confirmInApp,
    ended: actionEnded,
  })
  const flagged = createFlaggedMessages({
    perform,
    session: shell.session,
    // Asked for at each use, since the mode can change while the chat runs, and there is none
    // before the first status.
    mode: () => status.current?.tavrinProfile.moderation?.mode,
    held: ({ message }) =>
      record('Moderation review', message.platform, shownName(message), 'serious incident held for review'),
  })
  const options = createMessageOptions({
    kept,
    perform,
    openViewerChannel: bridge.openViewerChannel,
    omitSpokenName: speech.names.omitSpokenName,
    tiktokControls: () => tiktok()?.appendControls,
  })
  const feed = createChatFeed({
    addFlag: flagged.addActions,
    addOptions: options.add,
    closeOptions: options.close,
    // A click on a quick button is the creator's own decision, so it is passed as manual, with the
    // reasons that stand for that.
    act: (chat, action) => perform({ chat, reasons: MANUAL_REVIEW, action, manual: true }),
  })

  const composer = createComposer({
    status,
    view,
    sendChatResponse: bridge.sendChatResponse,
    checkTikTokAccount: () => tiktok()?.checkAccount,
  })
  const card = createFeedCard({
    feed,
    kept,
    outcome: lastOutcome.root,
    composer,
    counts,
    status,
    clear: view.clearChatHistory,
    start: parts.startSession,
  })

  // Clearing empties the kept messages along with the feed.
  view.onClear(() => {
    kept.clear()
    feed.clear()
  })
  // The composer, the kept messages and the flagged ones are tied to one creator and start afresh
  // together.
  view.onCreator((creator) => {
    composer.resetChatComposerScope(creator)
    kept.setContext(creator)
    flagged.forget()
  })
  status.draw(composer.syncChatComposer)
  status.draw(card.followStatus)

  return {
    root: card.root,
    clearButton: card.clearButton,
    flagged,
    broadcast: composer.broadcast,
    add: feed.add,
    updateChatView: card.updateChatView,
    moderate(removal) {
      removed(removal)
      // `feed.remove` answers with the messages it took away, and each takes off what it had
      // added. If one counted as messages and questions and another as messages, messages drop by
      // two and questions by one. Gifts and other lines without `counted` change nothing.
      for (const count of feed.remove(removal).flatMap(({ counted = [] }) => counted)) counts[count] -= 1
      kept.moderate(removal)
      // Comes last, so that the card is drawn with the lowered counts.
      card.updateChatView()
    },
  }
}
