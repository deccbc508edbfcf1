/*
 * Turns a recap into rows by platform and into a plain text for sharing. The summary first settles
 * one end for the session, then joins fixed sentences with lines from small helpers. Helpers
 * written as generators yield nothing when their data is missing, so no blank line is left behind.
 * Throughout, a figure that was never recorded stays null or undefined until it is put into words,
 * and is not turned into 0.
 */
import { isPlatform, platformNames } from '../../base/core/platforms.ts'
import type { DirectPageSummary } from '../../chat/tiktok/observations.ts'
import { recapCollectionNote, recapPlanningMoments } from './recap-browsing.ts'
import { recapEnd } from './recap-session.ts'
import { recapStreamTitle } from './recap-title.ts'
import { durationLabel, liveDuration } from './stream-analytics.ts'
import { audienceMetrics, observedLiveDuration } from './stream-audience.ts'
import { type RecapEventType, type RecapProviderSummary, recapPlatforms, type StreamRecap } from './stream-recap.ts'

/** What one platform brought. Nothing where it was never counted by platform, which is not zero. */
export interface PlatformRow {
  platform: string
  label: string
  messages: number
  questions: number | null
  supporters: number | null
  raids: number | null
}

export function streamReportData({
  platforms,
  chatByPlatform,
  eventsByPlatform,
}: Pick<StreamRecap, 'platforms' | 'chatByPlatform' | 'eventsByPlatform'>): PlatformRow[] {
  // A platform gets a row if any of the three sources names it. The set keeps the order of first
  // sight, so the listed platforms lead.
  const seen = new Set([...platforms, ...Object.keys(chatByPlatform), ...Object.keys(eventsByPlatform ?? {})])
  return [...seen].filter(isPlatform).map((platform) => {
    // Null means that the report has no counts by platform at all. Once it has them, a platform or
    // type that is absent is a true 0.
    const count = (type: RecapEventType) => (eventsByPlatform ? (eventsByPlatform[platform]?.[type] ?? 0) : null)
    return {
      platform,
      label: platformNames[platform],
      messages: chatByPlatform[platform] ?? 0,
      questions: count('question'),
      supporters: count('supporter'),
      raids: count('raid'),
    }
  })
}

/** How long the stream was live by the creator's own entries. An end that is missing for good counts as none. */
export function enteredLiveDuration(recap: StreamRecap, now = Date.now()): number | null {
  const windows = Object.entries(recap.analytics?.live ?? {})
  // In a finished report, a Twitch window of an hour and a Kick window without an end give 1h 0m.
  // While the report is open, windows without an end are kept and measured against the report's
  // current end.
  const known = recap.endedAt ? windows.filter(([, window]) => window.endedAt) : windows
  return liveDuration(Object.fromEntries(known), recapEnd(recap, now))
}

/**
 * The order of the keys is the order in the text. The type asks for words for each figure of the
 * page summary, so a new figure doesn't compile until it has some.
 */
const screenWords: Readonly<Record<keyof Omit<DirectPageSummary, 'checkedAt'>, string>> = {
  views: 'displayed total viewers',
  likes: 'likes',
  gifts: 'gifts',
  coins: 'coins',
  durationSeconds: 'duration in seconds',
}

function* tikTokPageLines({ analytics }: StreamRecap): Generator<string> {
  const page = analytics?.directTikTok
  if (page) {
    yield `TikTok page observations: ${page.chatMessages} captured chat rows; ${page.joinNotices} join notices; ${page.giftNotices} gift notices. Partial, unverified readings; no revenue or unique-viewer totals.`
  }
}

function* tikTokTotalLines({ analytics }: StreamRecap): Generator<string> {
  // The empty object stands in when nothing came from TikTok, since undefined can't be
  // destructured.
  const { nativeGifts, pageSummary } = analytics?.directTikTok ?? {}
  if (nativeGifts) {
    const { quantity, knownCoins, unknownValueReceipts } = nativeGifts
    yield `Accepted TikTok native gifts: ${quantity}; reported coins: ${knownCoins}; receipts without a coin value: ${unknownValueReceipts}. Coins are not cash earnings.`
  }
  if (pageSummary) {
    const names = Object.keys(screenWords) as (keyof typeof screenWords)[]
    // Compared with undefined and not by truth, so that a figure of 0 is still shown.
    const figures = names.filter((name) => pageSummary[name] !== undefined)
    const shown = figures.map((name) => `${screenWords[name]} ${pageSummary[name]}`).join('; ')
    yield `TikTok end screen checked ${pageSummary.checkedAt}: ${shown}`
  }
}

function videoLine({ status, checkedAt, views, likes, comments }: RecapProviderSummary): string {
  // A failed check and a video without totals read the same.
  if (status !== 'available') return 'YouTube final values unavailable; collected activity is preserved.'
  // `??` keeps a count of 0 as 0; only a missing one becomes a word.
  const known = (count: number | undefined) => count ?? 'unavailable'
  return `YouTube video totals checked ${checkedAt}: views ${known(views)}, likes ${known(likes)}, comments ${known(comments)}. These are video totals, not unique live viewers or earnings.`
}

function* platformLines(recap: StreamRecap): Generator<string> {
  const known = (count: number | null) => count ?? 'not recorded'
  for (const { label, messages, questions, supporters, raids } of streamReportData(recap)) {
    yield `${label}: ${messages} messages; ${known(questions)} questions; ${known(supporters)} support events; ${known(raids)} raids`
  }
}

function* audienceLines({ analytics, collectionGaps }: StreamRecap, end: number): Generator<string> {
  // Goes through all the platforms that reports tell apart, even those the session didn't use,
  // unlike the message lines above.
  for (const platform of recapPlatforms) {
    const { average, peak, coveredSeconds } = audienceMetrics(analytics?.audience, platform, end, collectionGaps)
    const known = (figure: string | number | undefined) => figure ?? 'not recorded'
    // The average becomes text with one decimal, 10 as '10.0'; a missing one passes through `?.`
    // and ends as 'not recorded'.
    yield `${platform}: sampled average ${known(average?.toFixed(1))}; sampled peak ${known(peak)}; covered audience time ${durationLabel(coveredSeconds)}`
  }
}

function endLine({ endedAt, collectionPausedAt }: StreamRecap): string {
  // A recorded end wins over a pause that is still noted.
  if (endedAt) return `Ended: ${endedAt}`
  return `Ended: ${collectionPausedAt ? `Not recorded; collection paused at ${collectionPausedAt}` : 'Still running'}`
}

/** The report as a text that may be shared: nothing that was said in chat, and no path of this computer. */
export function streamReportSummary(recap: StreamRecap, now = Date.now()): string {
  const { startedAt, completionWarning, providerSummaries = [], totals, analytics } = recap
  // The session's length, the observed window and the audience lines share this end. `now` is
  // passed on to the entered duration too, so that an open report is measured to one moment
  // throughout.
  const end = recapEnd(recap, now)
  // Rounded to the nearest minute, and never below 0 should the end lie before the start.
  const minutes = Math.max(0, Math.round((end - Date.parse(startedAt)) / 60_000))
  return [
    recapStreamTitle(recap),
    `Tavrin session: ${minutes} minutes`,
    `Started: ${startedAt}`,
    endLine(recap),
    ...tikTokPageLines(recap),
    ...(completionWarning ? [completionWarning] : []),
    ...tikTokTotalLines(recap),
    ...providerSummaries.map(videoLine),
    'Observed activity only; this is not a platform-certified broadcast report.',
    recapCollectionNote(recap),
    `Messages: ${totals.chat}; questions detected: ${totals.question}; support events: ${totals.supporter}; raids: ${totals.raid}`,
    ...platformLines(recap),
    'Support events are not distinct supporters or earnings. Zero means no events recorded; collection may be incomplete.',
    `Creator-entered live duration: ${durationLabel(enteredLiveDuration(recap, now))}`,
    `Observed live window: ${durationLabel(observedLiveDuration(analytics?.audience, end) ?? null)} (broadcast end may be partial)`,
    ...audienceLines(recap, end),
    'Unique viewers, watch time, traffic sources and earnings are unavailable.',
    '',
    recapPlanningMoments(recap),
    'Private export: retained moment labels may include names or personal notes. Review before sharing. No full chat transcript or local video paths included.',
  ].join('\n')
}
