/*
 * Connects the sources in the main process to the running report by adding listeners to alerts,
 * chat, TikTok and gifts. Support, chat lines and TikTok signs become events whose time is first
 * put on the report's clock, because recordHostRecapEvent accepts or drops an event by when it
 * happened. Support that no poll brought goes through UnheardSupport, which hands over through the
 * same function as the polls. Nothing is returned to undo the listeners, so a second call for one
 * report would add a second set.
 */
import type { AccountSession } from '../../../base/account/main/index.ts'
import type { Core } from '../../../base/core/main/index.ts'
import type { ChatModerationEvent, TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import type { ChatReaders } from '../../../chat/chat-readers/main/index.ts'
import { isFromCreator } from '../../../chat/chat-rules/sender-names.ts'
import type { TikTokLive } from '../../../chat/tiktok/tiktok-live.ts'
import type { HostRecapEvent } from '../../../support/alerts/host-recap-event.ts'
import type { Alerts } from '../../../support/alerts/main/index.ts'
import type { TikTokGifts } from '../../../support/tiktok-gifts/main/index.ts'
import type { RecapEvent } from '../stream-recap.ts'
import { ReportGifts } from './report-gifts.ts'
import type { RunningReport } from './running-report.ts'
import { UnheardSupport } from './unheard-support.ts'

export interface ReportSources {
  account: Pick<AccountSession, 'checkedIn'>
  chat: Pick<ChatReaders, 'listen'>
  alerts: Pick<Alerts, 'polled' | 'reportedSince'>
  live: TikTokLive
  gifts: TikTokGifts
}

/**
 * Keyed by each kind of moderation event, so a new kind doesn't compile until it has a title here.
 */
const removals: Record<ChatModerationEvent['kind'], string> = {
  message: 'A message was removed',
  user: 'A viewer’s messages were removed',
  clear: 'The chat was cleared',
}

/** Hands the open report what the main process hears of the stream. What was said in chat isn't among it. */
export function followStream(core: Core, report: RunningReport, sources: ReportSources): void {
  const { account, chat, alerts, live, gifts } = sources
  const { clock } = report
  // Alerts carry this computer's time, which may have been set wrong or changed meanwhile, so it
  // is translated before the report judges it.
  const support = (event: HostRecapEvent) =>
    report.recordHostRecapEvent({ ...event, occurredAt: clock.ofComputer(event.occurredAt) })

  new ReportGifts(core, report).follow(gifts, live)
  const unheard = new UnheardSupport({ core, report, since: alerts.reportedSince, take: support })
  report.opened.add(() => unheard.begin())
  // What happened since then, until the window's first question.
  alerts.polled.began.add(() => unheard.begin())
  // The id goes along because the report is in the history by now and `open` no longer answers it.
  report.ended.add((recapId) => unheard.finish(recapId))
  account.checkedIn.add(() => void unheard.settleLast())
  alerts.polled.recap.add(support)
  chat.listen('stream report', {
    line: (message) => recordLine(core, report, message),
    removal({ id, platform, kind, occurredAt }) {
      const event = { platform, occurredAt: clock.ofService(occurredAt), referenceId: id }
      report.recordHostRecapEvent({ ...event, type: 'moderation', title: removals[kind] })
    },
  })
  live.joins.add(({ receivedAt }) => report.seeOnTikTok({ kind: 'arrival' }, clock.ofComputer(receivedAt)))
  live.summaries.add((summary) => report.seeOnTikTok({ kind: 'summary', summary }, clock.ofComputer(summary.checkedAt)))
}

function recordLine(core: Core, report: RunningReport, message: TavrinChatMessage): void {
  const { id, platform, publishedAt = '', authorId, authorHandle, authorName, source } = message
  // What the assistant announces is nobody's chat.
  if (message.automatic) return
  // Lines read directly from TikTok are stamped by this computer, all others by their service; the
  // wrong translation could push a line out of the report's time.
  const here = source === 'direct-tiktok'
  const event: RecapEvent = {
    type: 'chat',
    platform,
    occurredAt: here ? report.clock.ofComputer(publishedAt) : report.clock.ofService(publishedAt),
    referenceId: id,
    // The creator isn't among those who chat with them.
    ...(!isFromCreator(message) && { authorId: authorId || authorHandle || authorName }),
  }
  const { creatorId } = core.account
  report.recordHostRecapEvent(here ? { ...event, directTikTok: { creatorId, kind: 'chat' } } : event)
  if (!message.responseWorthyQuestion) return
  // A question counts beside its chat line, with the same time and referenceId. It is taken from
  // `event`, so it has neither the author nor the directTikTok mark.
  const { type: _chat, authorId: _author, ...question } = event
  report.recordHostRecapEvent({ ...question, type: 'question', title: 'A viewer asked a question' })
}
