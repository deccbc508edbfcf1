import { keepNewest } from '../../../base/core/forget-oldest.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { wait } from '../../../base/core/wait.ts'
import type { ChatModerationEvent, TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import type { ChatReaders } from '../../../chat/chat-readers/main/index.ts'
import { isFromCreator } from '../../../chat/chat-rules/sender-names.ts'
import { giftNoticeKey } from '../../../chat/tiktok/gift-notices.ts'
import type { DirectTikTokObservation } from '../../../chat/tiktok/live-analytics.ts'
import type { DirectGiftNotice } from '../../../chat/tiktok/observations.ts'
import type { TikTokLive } from '../../../chat/tiktok/tiktok-live.ts'
import type { HostRecapEvent } from '../../../support/alerts/host-recap-event.ts'
import type { Alerts } from '../../../support/alerts/main/index.ts'
import type { TikTokGifts } from '../../../support/tiktok-gifts/main/index.ts'
import { directRecapReceipt } from '../recap-host.ts'
import { creatorRecaps } from '../recap-session.ts'
import type { RecapEvent, StreamRecap } from '../stream-recap.ts'
import type { RunningReport } from './running-report.ts'

export interface ReportSources {
  chat: Pick<ChatReaders, 'listen'>
  alerts: Pick<Alerts, 'polled' | 'reportedSince'>
  live: TikTokLive
  gifts: TikTokGifts
}

const CATCH_UP_PAUSE = 5000
/** As many as a page shows at once, and more. */
const MOST_STREAKS = 500
const MOST_UNHEARD = 500

const removals: Record<ChatModerationEvent['kind'], string> = {
  message: 'A message was removed',
  user: 'A viewer’s messages were removed',
  clear: 'The chat was cleared',
}

/** Hands the open report what the main process hears of the stream. What was said in chat isn't among it. */
export function followStream(core: Core, report: RunningReport, { chat, alerts, live, gifts }: ReportSources): void {
  const { clock } = report
  const streakTimes = new Map<string, string>()

  function line(message: TavrinChatMessage): void {
    const { id, platform, publishedAt = '', authorId, authorHandle, authorName, source } = message
    // What the assistant announces is nobody's chat.
    if (message.automatic) return
    const here = source === 'direct-tiktok'
    const event: RecapEvent = {
      type: 'chat',
      platform,
      occurredAt: here ? clock.ofComputer(publishedAt) : clock.ofService(publishedAt),
      referenceId: id,
      // The creator isn't among those who chat with them.
      ...(!isFromCreator(message) && { authorId: authorId || authorHandle || authorName }),
    }
    const { creatorId } = core.account
    report.recordHostRecapEvent(here ? { ...event, directTikTok: { creatorId, kind: 'chat' } } : event)
    if (!message.responseWorthyQuestion) return
    const { type: _chat, authorId: _author, ...question } = event
    report.recordHostRecapEvent({ ...question, type: 'question', title: 'A viewer asked a question' })
  }

  function removal({ id, platform, kind, occurredAt }: ChatModerationEvent): void {
    const event = { platform, occurredAt: clock.ofService(occurredAt), referenceId: id }
    report.recordHostRecapEvent({ ...event, type: 'moderation', title: removals[kind] })
  }

  /** What TikTok's page shows: never support that counts, but a part of the evening. */
  function observe(observation: DirectTikTokObservation, occurredAt: string): void {
    report.recordHostRecapEvent({
      type: 'connection',
      platform: 'tiktok',
      occurredAt,
      directTikTok: { creatorId: core.account.creatorId, ...observation },
    })
  }

  /** A streak is known by its time, which stays the same however the clocks differ when it is shown again. */
  function streakTime(gift: DirectGiftNotice): string {
    const key = giftNoticeKey(gift)
    const at = streakTimes.get(key) ?? clock.ofComputer(gift.observedAt)
    keepNewest(streakTimes, key, at, MOST_STREAKS)
    return at
  }

  function shown(gift: DirectGiftNotice, observedAt: string): void {
    observe({ kind: 'gift', gift: { ...gift, observedAt } }, observedAt)
  }

  /** Those who gave something while the app was gone are thanked too. Whoever is thanked for the same gift is known. */
  function thankLate(gifts: readonly DirectGiftNotice[]): void {
    for (const gift of gifts) {
      const known = report.open?.analytics?.directTikTok?.gifts.some(
        ({ senderDisplayName, giftName }) => senderDisplayName === gift.senderDisplayName && giftName === gift.giftName,
      )
      if (!known) shown(gift, clock.ofComputer(gift.observedAt))
    }
  }

  const support = (event: HostRecapEvent) =>
    report.recordHostRecapEvent({ ...event, occurredAt: clock.ofComputer(event.occurredAt) })

  /** How far the feed was read for whom. `open`: a reading that didn't come to its end began there. */
  let place: { creatorId: string | undefined; event: number; open: boolean } = { creatorId: '', event: 0, open: false }

  /** The newest event of the feed that any report has: this one may have had no supporter yet. */
  function lastHeard(recap: StreamRecap): number {
    const { history } = creatorRecaps(report.store.state ?? { history: [] }, recap.creatorId)
    for (const { credits = [] } of [recap, ...history]) {
      const last = Math.max(0, ...credits.map(({ reference }) => Number(reference) || 0))
      if (last > 0) return last
    }
    return 0
  }

  /** Reads what the feed has told nobody, as soon as the service answers. */
  async function catchUp(recap: StreamRecap | undefined, wanted: () => unknown): Promise<void> {
    if (!recap) return
    const { creatorId } = recap
    const known = place.creatorId === creatorId ? place : { event: 0, open: false }
    // What is heard meanwhile is later than what was missed.
    const last = known.open ? known.event : Math.max(known.event, lastHeard(recap))
    place = { creatorId, event: last, open: true }
    while (wanted()) {
      const missed = await alerts.reportedSince(last).catch(() => undefined)
      if (!wanted()) return
      if (missed) {
        place = { creatorId, event: missed.last, open: false }
        return missed.events.forEach(support)
      }
      // After a power cut, the app is often there before the connection.
      await wait(CATCH_UP_PAUSE)
    }
  }

  /** The feed of alerts begins anew with each session, page and start of the app. */
  function begin(): void {
    const { current } = report.turn()
    void catchUp(current(), current)
  }

  /** The window's last question was up to two seconds ago, and people give most when a stream says goodbye. */
  function finish(recapId: string): void {
    const scope = core.account.scope()
    const ended = report.store.state?.history.find(({ id }) => id === recapId)
    void catchUp(ended, () => scope.current() && !report.open)
  }

  /** Gifts from TikTok's page while no report was open, as after a crash: they are told once. */
  const unheard: RecapEvent[] = []
  let unthanked: { creatorId: string; gifts: readonly DirectGiftNotice[] } = { creatorId: '', gifts: [] }
  report.opened.add(({ creatorId }) => {
    for (const event of unheard.splice(0)) report.recordHostRecapEvent(event)
    if (unthanked.creatorId === creatorId) thankLate(unthanked.gifts)
    unthanked = { creatorId: '', gifts: [] }
    begin()
  })
  // What happened since then, until the window's first question.
  alerts.polled.began.add(begin)
  report.ended.add(finish)
  chat.listen('stream report', { line, removal })
  alerts.polled.recap.add(support)
  live.joins.add(({ receivedAt }) => observe({ kind: 'arrival' }, clock.ofComputer(receivedAt)))
  gifts.shown.add((notices) => {
    for (const gift of notices) shown(gift, streakTime(gift))
  })
  live.earlierGifts.add((gifts) => {
    const { creatorId } = core.account
    const before = unthanked.creatorId === creatorId ? unthanked.gifts : []
    if (report.open) thankLate(gifts)
    else unthanked = { creatorId, gifts: [...before, ...gifts].slice(-MOST_UNHEARD) }
  })
  live.summaries.add((summary) => observe({ kind: 'summary', summary }, clock.ofComputer(summary.checkedAt)))
  gifts.completed.add(({ creatorId, receipt }) => {
    const event = directRecapReceipt(receipt, creatorId)
    if (!event) return
    const gift = { ...event, occurredAt: clock.ofComputer(event.occurredAt ?? '') }
    if (report.open) report.recordHostRecapEvent(gift)
    else unheard.splice(0, unheard.push(gift) - MOST_UNHEARD)
  })
}
