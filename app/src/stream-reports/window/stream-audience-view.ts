/*
 * Draws the audience part of a recap: a table with one row for each platform that has episodes,
 * then sentences on the observed live time and on TikTok's page. All figures are worked out up to
 * the same end of the recap.
 */
import { platformNames } from '../../core/platforms.ts'
import { element } from '../../page-tools/window/index.ts'
import { directTikTokViewerMetrics } from '../../tiktok/live-analytics.ts'
import { countText } from '../recap-words.ts'
import { durationLabel } from '../stream-analytics.ts'
import { audienceMetrics, observedLiveDuration } from '../stream-audience.ts'
import { recapPlatforms, type StreamRecap } from '../stream-recap.ts'
import { recapEnd } from '../stream-report.ts'

const NOT_RECORDED = 'Not recorded'
/**
 * Only a missing figure reads "Not recorded"; 0 is a real count. 12.6 is passed on as 13.
 */
const known = (figure: number | undefined) => (figure === undefined ? NOT_RECORDED : countText(Math.round(figure)))

/** Who watched, as far as the platforms said so. What TikTok's page showed stays apart: nobody vouches for it. */
export function createAudienceReport(recap: StreamRecap): HTMLElement {
  const end = recapEnd(recap)
  const { audience, directTikTok } = recap.analytics ?? {}
  const rows = recapPlatforms.flatMap((platform) => {
    const { average, peak, coveredSeconds, episodes } = audienceMetrics(audience, platform, end, recap.collectionGaps)
    // An empty array makes `flatMap` leave the platform out, so the rows keep the order of
    // `recapPlatforms`.
    if (episodes.length === 0) return []
    // A platform with episodes can still lack an average or a peak, and its row then says so.
    const cells = [known(average), known(peak), durationLabel(coveredSeconds)]
    return element(
      'tr',
      {},
      element('td', {}, element('span', { class: 'badge', 'data-platform': platform, text: platformNames[platform] })),
      ...cells.map((text) => element('td', { class: 'number', text })),
    )
  })
  const live = observedLiveDuration(audience, end)
  const shown = directTikTokViewerMetrics(directTikTok, end)
  // The table and the sentence that replaces it exclude each other; the two sentences after them
  // don't depend on rows. `live` is compared with undefined, so a duration of 0 would still be
  // told.
  return element(
    'div',
    { class: 'audienceReport' },
    rows.length > 0 &&
      element(
        'table',
        { class: 'table' },
        element(
          'thead',
          {},
          element(
            'tr',
            {},
            element('th', { text: 'Platform' }),
            ...['Average', 'Peak', 'Counted for'].map((text) => element('th', { class: 'number', text })),
          ),
        ),
        element('tbody', {}, ...rows),
      ),
    rows.length === 0 && element('p', { class: 'help', text: 'No platform told how many people watched.' }),
    live !== undefined &&
      element('p', { class: 'help', text: `Seen live for ${durationLabel(live)}. The end may be missing.` }),
    shown.last &&
      element('p', {
        class: 'help',
        text: `Your TikTok LIVE page showed up to ${countText(shown.peak!)} viewers, and ${shown.last.displayText} at last.`,
      }),
  )
}
