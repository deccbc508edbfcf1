import { isPlatform, platformNames } from '../../../base/core/platforms.ts'
import {
  createButton,
  createCard,
  createSegments,
  createStatusLine,
  element,
  onceAtATime,
  replaceKeyedChildren,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { tikTokGiftImageUrl } from '../../../chat/tiktok/gift-pictures.ts'
import type { ChartPlatform } from '../activity-chart.ts'
import { momentOffset, reviewableMoments } from '../moment-review.ts'
import { recapCollectionNote } from '../recap-browsing.ts'
import { recapDurationSeconds, recapEnd } from '../recap-session.ts'
import { counted, countText, dayOf, giftsOnTikTok, streamedOn, supportOf } from '../recap-words.ts'
import { durationLabel } from '../stream-analytics.ts'
import { audienceMetrics, chatRateComparison } from '../stream-audience.ts'
import { type GiftRow, recapPlatforms, type StreamRecap } from '../stream-recap.ts'
import { enteredLiveDuration, type PlatformRow, streamReportData } from '../stream-report.ts'
import { recordedSupporters } from '../stream-thanks.ts'
import { createActivityPicture } from './activity-picture.ts'
import { createLiveTimesForm } from './live-times-form.ts'
import { createMomentRows } from './moment-rows.ts'
import { createPlatformTable } from './platform-table.ts'
import type { RecapTools } from './recap-tools.ts'
import { createAudienceReport } from './stream-audience-view.ts'

export interface ShownReport {
  recap: StreamRecap
  /** The stream before it that can be compared with it. */
  previous: StreamRecap | undefined
  /** Its session runs now. */
  running: boolean
}

export interface StreamReportView {
  readonly root: HTMLElement
  /** `force`: what is being edited is drawn anew as well. */
  draw(shown: ShownReport, force: boolean): void
}

function createFigure([label, value]: readonly [string, string]): HTMLElement {
  return element('div', {}, element('dt', { text: label }), element('dd', { text: value }))
}

function figuresOf(recap: StreamRecap): [string, string][] {
  const { totals, analytics } = recap
  const end = recapEnd(recap)
  const peaks = recapPlatforms.flatMap((platform) => {
    const { peak } = audienceMetrics(analytics?.audience, platform, end)
    return peak === undefined ? [] : { platform, peak }
  })
  const [highest] = peaks.toSorted((one, other) => other.peak - one.peak)
  const chatters = Object.values(analytics?.chatters ?? {}).reduce((sum, { length }) => sum + length, 0)
  const figures: [string, string][] = [
    ['Messages', countText(totals.chat)],
    ['Questions', countText(totals.question)],
    ['Support', countText(supportOf(recap))],
    ['Raids', countText(totals.raid)],
  ]
  if (chatters > 0)
    figures.splice(1, 0, ['People in chat', `${countText(chatters)}${analytics?.chattersCapped ? '+' : ''}`])
  // The platforms are read at different moments, so nobody knows how many watched everywhere at once.
  const place = peaks.length > 1 ? `Peak on ${platformNames[highest!.platform]}` : 'Most viewers at once'
  if (highest) figures.push([place, countText(highest.peak)])
  return figures
}

function comparisonOf({ recap, previous }: ShownReport): string {
  const { comparable, change } = chatRateComparison(recap, previous)
  if (!comparable || change === undefined || !previous) return ''
  const day = dayOf(previous.startedAt)
  if (change >= 100) return `Chat was ${countText(Math.round(change / 10 + 10) / 10)} times as lively as on ${day}.`
  const percent = Math.abs(Math.round(change))
  if (percent < 5) return `Chat was as lively as on ${day}.`
  return `Chat was ${percent}% ${change > 0 ? 'livelier' : 'quieter'} than on ${day}.`
}

function createGift({ name, quantity, imageUrl }: GiftRow): HTMLElement {
  const picture = tikTokGiftImageUrl(imageUrl)
  return element(
    'li',
    { class: 'recapGift' },
    picture !== '' && element('img', { src: picture, alt: '', loading: 'lazy', width: 28, height: 28 }),
    element('span', { text: `${countText(quantity)} × ${name}` }),
  )
}

/** Only platforms that the stream was on are worth a look of their own. */
function rowsOf(recap: StreamRecap): PlatformRow[] {
  const shown = streamedOn(recap)
  return streamReportData(recap)
    .filter(({ platform }) => shown.some((known) => known === platform))
    .map((row) => {
      if (row.platform !== 'tiktok' || row.supporters === null) return row
      return { ...row, supporters: row.supporters + giftsOnTikTok(recap.analytics) }
    })
}

function createFiguresByPlatform(recap: StreamRecap): HTMLElement {
  const known = (count: number | null) => (count === null ? 'Not recorded' : countText(count))
  const rows = rowsOf(recap).map(({ platform, label, messages, questions, supporters, raids }) => ({
    platform,
    label,
    figures: [countText(messages), known(questions), known(supporters), known(raids)],
  }))
  return createPlatformTable(['Messages', 'Questions', 'Support', 'Raids'], rows)
}

/** Who gave and who raided, in the order of the evening. */
function createSupport(): { root: HTMLElement; draw(recap: StreamRecap): void } {
  const list = element('ul', { class: 'rows' })
  const gifts = element('ul', { class: 'recapGifts', 'aria-label': 'Gifts' })
  const coins = element('p', { class: 'help' })
  const nobody = element('p', { class: 'help', text: 'Nobody followed, gave or raided while this was recorded.' })
  const more = element('p', { class: 'help' })
  const history = element(
    'div',
    { class: 'containedHistory', role: 'region', 'aria-label': 'Who came and gave', tabIndex: 0 },
    list,
  )
  const root = element('div', { class: 'recapSupport' }, history, more, gifts, coins, nobody)
  return {
    root,
    draw(recap) {
      const moments = recap.moments.filter(({ type }) => type === 'supporter' || type === 'raid')
      replaceKeyedChildren(
        list,
        moments,
        (moment) => JSON.stringify([recap.id, moment.occurredAt, moment.referenceId, moment.title]),
        ({ occurredAt, platform = '', title = '' }) =>
          element(
            'li',
            { class: 'row supportRow' },
            element('span', { text: title }),
            isPlatform(platform) &&
              element('span', { class: 'badge', 'data-platform': platform, text: platformNames[platform] }),
            element('span', { class: 'caption', text: momentOffset(recap.startedAt, occurredAt) }),
          ),
      )
      const others = recordedSupporters(recap).length - moments.length
      setText(more, others > 0 ? `${counted(others, 'more thank-you')} in your thank-you list.` : '')
      show(more, others > 0)
      const rows = recap.analytics?.gifts ?? []
      gifts.replaceChildren(...rows.toSorted((one, other) => other.quantity - one.quantity).map(createGift))
      show(gifts, rows.length > 0)
      const { quantity = 0, knownCoins = 0 } = recap.analytics?.directTikTok?.nativeGifts ?? {}
      setText(coins, `${counted(quantity, 'TikTok gift')}, worth ${counted(knownCoins, 'coin')} to your viewers.`)
      show(coins, quantity > 0)
      show(history, moments.length > 0)
      show(nobody, moments.length + rows.length === 0 && others <= 0)
    },
  }
}

/** One evening: its picture first, then the details. */
export function createStreamReport(tools: RecapTools): StreamReportView {
  const { bridge, book, scope, confirmInApp, streamThanksUi } = tools
  let shown: ShownReport | undefined
  let platform: ChartPlatform = 'all'

  const figures = element('dl', { class: 'recapFigures' })
  const picture = createActivityPicture()
  const comparison = element('p', { class: 'help' })
  const chooser = element('div')
  const feedback = createStatusLine()
  const moments = createMomentRows(tools)
  const noMoments = element('p', {
    class: 'help',
    text: 'Nothing was marked or clipped. Mark a moment while you stream, and it waits for you here.',
  })
  const support = createSupport()
  const audience = element('div')
  const watched = createCard({ title: 'Who watched' }, audience)
  const platforms = element('div')
  const liveTimes = createLiveTimesForm(tools)
  const entered = element('p', { class: 'help' })
  const note = element('p', { class: 'caption' })
  const warning = element('p', { class: 'state waiting' })

  /** An action on the shown report, whose button rests until it is done. `say` writes only while that report is shown. */
  function action(
    label: string,
    kind: 'secondary' | 'quiet',
    work: (recap: StreamRecap, say: typeof feedback.say, button: HTMLButtonElement) => Promise<unknown>,
  ): HTMLButtonElement {
    const button = createButton(label, kind, () => {
      const recap = shown?.recap
      if (!recap) return
      const say: typeof feedback.say = (...words) => {
        if (shown?.recap.id === recap.id) feedback.say(...words)
      }
      void onceAtATime(button, () => work(recap, say, button))
    })
    return button
  }

  const copySummary = action('Copy summary', 'secondary', ({ id }, say) =>
    bridge.copyStreamRecap(id, 'summary').then(
      () => say('Report summary copied. Nothing was posted.', 'good'),
      () => say('Could not copy the summary. Your recap is still saved here.', 'bad'),
    ),
  )
  const saveSummary = action('Save summary', 'secondary', ({ id }, say) =>
    bridge.saveStreamRecap(id).then(
      (saved) => {
        if (!saved) return say('Save cancelled. Your recap is still saved here.')
        say(
          'Report summary saved. It includes retained moment labels; review it before sharing. Nothing was posted.',
          'good',
        )
      },
      () => say('Could not save the summary. Try another location or copy it instead.', 'bad'),
    ),
  )
  const copy = action('Copy full report', 'quiet', ({ id }, say, button) => {
    say('')
    return bridge.copyStreamRecap(id).then(
      () => setText(button, 'Copied'),
      () => say('Could not copy the recap. It is still saved here; try copying again.', 'bad'),
    )
  })
  const refreshTotals = action('Refresh YouTube totals', 'quiet', async ({ id }, say) => {
    const view = scope()
    say('Checking available YouTube video totals…')
    try {
      const recaps = await bridge.refreshRecapProviderSummary(id)
      if (!view.isCurrent()) return
      say('')
      book.take(recaps, true)
    } catch {
      if (scope().creator !== view.creator) return
      say(
        'Could not refresh provider values. Your saved report is kept; quota or connection limits may still apply.',
        'bad',
      )
    }
  })
  const remove = action('Delete report', 'quiet', async ({ id }, say) => {
    if (!(await confirmInApp('Delete this local stream recap? This cannot be undone.'))) return
    try {
      const recaps = await bridge.deleteStreamRecap(id)
      streamThanksUi.forget(id)
      book.take(recaps)
    } catch {
      say('Could not confirm deletion. Choose Refresh recaps to check its status before trying again.', 'bad')
    }
  })
  const copyMoments = action('Copy notes', 'quiet', ({ id }, say) =>
    bridge.copyStreamMoments(id).then(
      () => say('Moment notes copied. Nothing was posted.', 'good'),
      () => say('Could not copy moment notes. They are still saved here.', 'bad'),
    ),
  )
  const thank = createButton('Thank your supporters', 'primary', () => shown && streamThanksUi.show(shown.recap))

  function drawPicture(): void {
    const { recap } = shown!
    picture.draw(recap.analytics?.minutes, recapDurationSeconds(recap), platform)
  }

  function drawChooser(recap: StreamRecap): void {
    const known = rowsOf(recap).map(({ platform: value, label }) => ({
      value: value as ChartPlatform,
      label,
    }))
    const choices = [{ value: 'all' as ChartPlatform, label: 'All' }, ...known]
    if (!choices.some(({ value }) => value === platform)) platform = 'all'
    const segments = createSegments('Platform', choices, (next) => {
      platform = next
      drawPicture()
    })
    segments.choose(platform)
    chooser.replaceChildren(...(known.length > 1 ? [segments.root] : []))
  }

  const root = element(
    'div',
    { id: 'streamHistoryReport', class: 'streamReport' },
    createCard(
      { title: 'When it was lively', aside: chooser },
      picture.root,
      figures,
      comparison,
      warning,
      element('div', { class: 'actions' }, thank, copySummary, saveSummary),
      feedback.root,
    ),
    element(
      'div',
      { class: 'cardRow' },
      createCard({ title: 'Moments to look at again', aside: copyMoments }, moments.root, noMoments),
      createCard({ title: 'Who came and gave' }, support.root),
    ),
    element('div', { class: 'cardRow' }, watched, createCard({ title: 'By platform' }, platforms)),
    createCard(
      {
        title: 'When you were live',
        help: 'Times here start with Dazivo Dirududov. If you went live earlier or later, note it for your own records.',
      },
      entered,
      liveTimes.root,
    ),
    createCard(
      { title: 'This report' },
      note,
      element('div', { class: 'actions recapKeep' }, copy, refreshTotals, remove),
    ),
  )

  return {
    root,
    draw(next, force) {
      const other = shown?.recap.id !== next.recap.id
      shown = next
      const { recap, running } = next
      if (other) {
        platform = 'all'
        feedback.say('')
        setText(copy, 'Copy full report')
      }
      figures.replaceChildren(...figuresOf(recap).map(createFigure))
      drawChooser(recap)
      drawPicture()
      const compared = comparisonOf(next)
      setText(comparison, compared)
      show(comparison, compared !== '')
      setText(warning, recap.completionWarning ?? '')
      show(warning, Boolean(recap.completionWarning))
      moments.draw(recap, force)
      const some = reviewableMoments(recap).length > 0
      show(noMoments, !some)
      show(copyMoments, some)
      support.draw(recap)
      const { audience: readings = [], directTikTok } = recap.analytics ?? {}
      audience.replaceChildren(createAudienceReport(recap))
      show(watched, readings.length > 0 || directTikTok !== undefined || Boolean(recap.providerSummaries?.length))
      show(thank, recordedSupporters(recap).length > 0)
      platforms.replaceChildren(createFiguresByPlatform(recap))
      const live = enteredLiveDuration(recap)
      setText(entered, live === null ? '' : `By your own times, you were live for ${durationLabel(live)}.`)
      show(entered, live !== null)
      liveTimes.draw(recap, force)
      setText(note, recapCollectionNote(recap, running))
      show(refreshTotals, streamedOn(recap).includes('youtube'))
      show(remove, Boolean(recap.endedAt))
    },
  }
}
