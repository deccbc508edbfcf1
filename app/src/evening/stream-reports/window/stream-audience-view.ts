/*
 * Turns a recap's audience readings into a table with one row per platform, followed by short
 * notes. The readings are reduced to an average, a peak and the time they cover. What TikTok's
 * page showed and YouTube's video totals go into the notes instead of the table, so figures of
 * different origin aren't mixed. Everything is computed anew from the recap on each call, and no
 * state is kept.
 */
import { counted, countText, listText } from '../../../base/core/counted.ts'
import { platformNames } from '../../../base/core/platforms.ts'
import { element } from '../../../base/page-tools/window/index.ts'
import { directTikTokViewerMetrics } from '../../../chat/tiktok/live-analytics.ts'
import type { DirectPageSummary } from '../../../chat/tiktok/observations.ts'
import { recapEnd } from '../recap-session.ts'
import { durationLabel } from '../stream-analytics.ts'
import { audienceMetrics, observedLiveDuration } from '../stream-audience.ts'
import { type RecapProviderSummary, recapPlatforms, type StreamRecap } from '../stream-recap.ts'
import { createPlatformTable } from './platform-table.ts'

const NOT_RECORDED = 'Not recorded'
/**
 * Zero is a real reading and stays a number; only `undefined` becomes the words. An average of
 * 12.6 is passed on as 13.
 */
const known = (figure: number | undefined) => (figure === undefined ? NOT_RECORDED : countText(Math.round(figure)))

const figureWords = { views: 'view', likes: 'like', comments: 'comment' } as const

/** YouTube's totals of the video; those that it didn't tell are left out. */
function videoWords(summary: RecapProviderSummary): string {
  const names = Object.keys(figureWords) as (keyof typeof figureWords)[]
  // The order follows `figureWords`. With 10 views, no likes figure and 0 comments, two figures
  // remain: the missing one yields an empty list, while the zero is kept.
  const figures = names.flatMap((name) => {
    const figure = summary[name]
    return figure === undefined ? [] : counted(figure, figureWords[name])
  })
  if (figures.length === 0) return 'YouTube has no final totals of your video yet.'
  return `Your YouTube video has ${listText(figures)} by now.`
}

/** What TikTok showed when the LIVE was over. */
function endScreenWords({ views, likes }: DirectPageSummary): string {
  const figures = [
    views !== undefined && `${counted(views, 'viewer')} in all`,
    likes !== undefined && counted(likes, 'like'),
  ].filter((figure) => figure !== false)
  // The empty string is falsy, so the filter over the notes drops it and no blank paragraph
  // appears.
  return figures.length > 0 ? `TikTok’s end screen showed ${listText(figures)}.` : ''
}

/** Who watched, as far as the platforms said so. What TikTok's page showed stays apart: nobody vouches for it. */
export function createAudienceReport(recap: StreamRecap): HTMLElement {
  const end = recapEnd(recap)
  const { audience, directTikTok } = recap.analytics ?? {}
  const rows = recapPlatforms.flatMap((platform) => {
    const { average, peak, coveredSeconds, episodes } = audienceMetrics(audience, platform, end, recap.collectionGaps)
    // Without an episode there is nothing to average, so the platform gets no row. If that holds
    // for all of them, a sentence replaces the table.
    if (episodes.length === 0) return []
    const figures = [known(average), known(peak), durationLabel(coveredSeconds)]
    return { platform, label: platformNames[platform], figures }
  })
  const live = observedLiveDuration(audience, end)
  const shown = directTikTokViewerMetrics(directTikTok, end)
  // Falsy entries are filtered out at the end. The `Set` shows equal sentences once, as when two
  // videos both have no totals yet; without summaries it is empty.
  const notes = [
    live !== undefined && `Seen live for ${durationLabel(live)}.${recap.endedAt ? ' The end may be missing.' : ''}`,
    shown.last &&
      `Your TikTok LIVE page showed up to ${counted(shown.peak!, 'viewer')}, and ${shown.last.displayText} at last.`,
    directTikTok?.pageSummary && endScreenWords(directTikTok.pageSummary),
    ...new Set(recap.providerSummaries?.map(videoWords)),
  ].filter((note): note is string => Boolean(note))
  return element(
    'div',
    { class: 'audienceReport' },
    rows.length > 0 && createPlatformTable(['Average', 'Peak', 'Counted for'], rows),
    rows.length === 0 && element('p', { class: 'help', text: 'No platform told how many people watched.' }),
    ...notes.map((text) => element('p', { class: 'help', text })),
  )
}
