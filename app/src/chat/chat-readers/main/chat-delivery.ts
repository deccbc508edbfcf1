import { isViewerArrival } from '@qiv/events/viewer-arrival'
import type { Core } from '../../../base/core/main/index.ts'
import { remembered } from '../../../base/core/remembered.ts'
import type { ModerationSettings, Profile } from '../../../base/core/service-contract.ts'
import { classifyChat, phraseTest } from '../../chat-rules/chat-classifier.ts'
import { moderationReasons } from '../../chat-rules/moderation-reasons.ts'
import { createPromotionSessionFilter } from '../../chat-rules/promotional-spam.ts'
import { isFromCreator } from '../../chat-rules/sender-names.ts'
import { chatReadersBridge } from '../bridge.ts'
import type { ChatLine, ChatModerationEvent } from '../chat-message.ts'
import { byOurTime, chatViewer } from '../chat-viewer.ts'
import { AutomaticLines } from './automatic-lines.ts'
import { ChatAuthors } from './chat-authors.ts'
import { ChatListeners, type JudgedLine } from './chat-listeners.ts'
import { EveningRemovals } from './evening-removals.ts'
import { RecentChat } from './recent-chat.ts'

/** Hands chat on: to the main window, the stream's chat widget and the features that take part in chat. */
export class ChatDelivery {
  readonly recent: RecentChat
  readonly listeners = new ChatListeners()
  readonly authors = new ChatAuthors()
  readonly automatic = new AutomaticLines()
  readonly removed: EveningRemovals
  readonly promotions = createPromotionSessionFilter()
  /** The id of the open stream report; a feature that comes later says it. */
  openReport: () => string = () => ''
  readonly #core: Core
  readonly #blockedPhrases = remembered(({ blockedWords, customBlockedWords }: ModerationSettings) =>
    phraseTest([...blockedWords, ...customBlockedWords]),
  )

  constructor(core: Core) {
    this.#core = core
    this.recent = new RecentChat(() => core.account.creatorId)
    this.removed = new EveningRemovals(core, () => this.openReport())
  }

  /** Throws when the main window can't be told. Then nobody else was told either, and the line can be delivered again. */
  deliver(line: ChatLine, profile: Profile): void {
    const judged = this.#judge(line, profile)
    this.#core.bridge.push(chatReadersBridge.onChatMessage, judged.message)
    this.#share(judged, profile)
  }

  /** For a line that can't be read a second time: everybody else gets it even if the main window doesn't. */
  deliverOnce(line: ChatLine, profile: Profile): void {
    const judged = this.#judge(line, profile)
    try {
      this.#core.bridge.push(chatReadersBridge.onChatMessage, judged.message)
    } catch {
      // The window missed it.
    }
    this.#share(judged, profile)
  }

  /** While the creator has chat reading switched off, viewers still vote, queue and play. */
  deliverUnread(line: ChatLine, profile: Profile): void {
    this.#tellListeners(this.#judge(line, profile))
  }

  /** The stream is over: the next one begins with an empty chat, and nobody in it has advertised yet. */
  forgetStream(): void {
    this.promotions.reset()
    this.recent.forgetLines()
  }

  applyChatModeration(events: readonly ChatModerationEvent[]): void {
    for (const event of events) {
      if (!this.recent.remove(event)) continue
      const viewer = this.authors.removedBy(event, this.#core.serviceClock)
      const removal = viewer ? { ...event, viewer } : event
      if (viewer) this.removed.add(viewer)
      this.listeners.tellRemoval(removal)
      try {
        this.#core.bridge.push(chatReadersBridge.onChatModeration, removal)
      } catch (error) {
        // The service tells it again with the next page, and the window must not miss it a second time.
        this.recent.forget(event)
        throw error
      }
    }
  }

  #share(judged: JudgedLine, { moderation }: Profile): void {
    const { message, withheld } = judged
    // Nobody should read on the stream what its creator has blocked.
    const isBlocked = message.blockedPhraseMatched && moderationReasons(message, moderation).includes('blocked phrase')
    if (!withheld && !isBlocked) this.recent.add(message)
    this.#tellListeners(judged)
  }

  #tellListeners(judged: JudgedLine): void {
    // Whoever only arrived has said nothing.
    if (!isViewerArrival(judged.message)) this.listeners.tellLine(judged)
  }

  #judge(line: ChatLine, { moderation, ...profile }: Profile): JudgedLine {
    this.authors.remember(line)
    const viewer = byOurTime(chatViewer(line), this.#core.serviceClock)
    const isBack = !isViewerArrival(line) && this.removed.wrote(viewer)
    const verdict = this.promotions.inspect({
      ...line,
      scope: `${this.#core.account.creatorId}/${this.openReport()}`,
      preferences: moderation,
    })
    const automatic = line.automatic || this.automatic.has(line) || undefined
    const message = {
      ...line,
      ...classifyChat(line.message, this.#blockedPhrases(moderation)),
      automationCommand: line.automationCommand || line.giveawayClaim || line.giveawayEntry,
      ...(isBack && { letBackIn: viewer }),
      promotionFollowUp: verdict.followUp || undefined,
      automatic,
      ...(automatic && isFromCreator(line) && { names: this.automatic.namesIn(line) }),
      profile,
    }
    const judged = {
      message,
      withheld: verdict.omit || this.recent.isRemoved(line),
      flagged: moderationReasons(message, moderation).length > 0,
    }
    message.automationCommand ||= this.listeners.own(judged) || undefined
    return judged
  }
}
