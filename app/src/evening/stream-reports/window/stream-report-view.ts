/*
 * Builds the page of one stream report out of cards and redraws them whenever a recap is handed
 * in. The cards are created once; each `draw` passes the same recap to the parts in turn, which
 * fill their own elements and hide what has nothing to say. Buttons that act on the whole report
 * come from one shared `ReportActions` and are placed in several cards. Lists and forms that
 * somebody may be using are kept between drawings where possible, and `force` is passed on to the
 * parts that hold something being edited.
 */
import {
  createButton,
  createCard,
  createSegments,
  element,
  replaceKeyedChildren,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { ChartPlatform } from '../activity-chart.ts'
import { momentOffset, reviewableMoments } from '../moment-review.ts'
import { recapCollectionNote } from '../recap-browsing.ts'
import { recapDurationSeconds } from '../recap-session.ts'
import { streamedOn } from '../recap-words.ts'
import { durationLabel } from '../stream-analytics.ts'
import type { RecapMoment, StreamRecap } from '../stream-recap.ts'
import { enteredLiveDuration } from '../stream-report.ts'
import { recordedSupporters } from '../stream-thanks.ts'
import { createActivityPicture } from './activity-picture.ts'
import { createLiveTimesForm } from './live-times-form.ts'
import { createMomentRows } from './moment-rows.ts'
import type { RecapTools } from './recap-tools.ts'
import { ReportActions } from './report-actions.ts'
import { comparisonOf, createFigures, createFiguresByPlatform, rowsOf, type ShownReport } from './report-figures.ts'
import { createAudienceReport } from './stream-audience-view.ts'
import { createSupportList } from './support-list.ts'

export interface StreamReportView {
  readonly root: HTMLElement
  /** `force`: what is being edited is drawn anew as well. */
  draw(shown: ShownReport, force: boolean): void
}

/** A part of the report, which knows how to show itself. */
interface ReportPart {
  readonly root: HTMLElement
  draw(shown: ShownReport, force: boolean): void
}

/** When it was lively, on all platforms or on one of them. */
function createLivelyPart(tools: RecapTools, actions: ReportActions): ReportPart {
  // Empty until the first `draw`. The thank-you button checks for that; `drawPicture` relies on it
  // being set.
  let shown: ShownReport | undefined
  let platform: ChartPlatform = 'all'
  const picture = createActivityPicture()
  const chooser = element('div')
  const figures = element('dl', { class: 'recapFigures' })
  const comparison = element('p', { class: 'help' })
  const warning = element('p', { class: 'state waiting' })
  const thank = createButton('Thank your supporters', 'primary', () => shown && tools.streamThanksUi.show(shown.recap))

  // May only run once `shown` is set. Both callers see to that: `draw` sets it first, and the
  // chooser exists only after a drawing.
  function drawPicture(): void {
    const { recap } = shown!
    picture.draw(recap.analytics?.minutes, recapDurationSeconds(recap), platform)
  }

  function createChooser(choices: readonly { value: ChartPlatform; label: string }[]): HTMLElement {
    // A choice redraws only the picture. The figures beside it cover the whole recap and don't
    // depend on the platform.
    const segments = createSegments('Platform', choices, (next) => {
      platform = next
      drawPicture()
    })
    // A chooser that is built anew while the report grows starts on the platform already picked,
    // so buttons and picture agree.
    segments.choose(platform)
    return segments.root
  }

  /** The same one stays while a report grows: somebody may be choosing. */
  function drawChooser(recap: StreamRecap): void {
    const known = rowsOf(recap).map(({ platform: value, label }) => ({ value: value as ChartPlatform, label }))
    const choices = [{ value: 'all' as ChartPlatform, label: 'All' }, ...known]
    // The picked platform may be absent from this recap. Falling back to all avoids a picture of a
    // platform that no button offers.
    if (!choices.some(({ value }) => value === platform)) platform = 'all'
    // The key holds the report and its choices. While a report has Twitch and YouTube, later
    // drawings give the same key and the buttons stay; a third platform, or another report, gives
    // a new key and new buttons.
    const keyOf = (shown: typeof choices) => JSON.stringify([recap.id, shown])
    // With a single platform, "All" would show the same as that platform, so the list is empty and
    // no chooser appears. The whole array of choices is one item here, hence at most one child.
    replaceKeyedChildren(chooser, known.length > 1 ? [choices] : [], keyOf, createChooser)
  }

  return {
    root: createCard(
      { title: 'When it was lively', aside: chooser },
      picture.root,
      figures,
      comparison,
      warning,
      element('div', { class: 'actions' }, thank, actions.copySummary, actions.saveSummary),
      actions.line.root,
    ),
    draw(next) {
      // Has to compare before `shown` is overwritten. The same report drawn again keeps the
      // platform that was picked; a different one starts with all.
      if (shown?.recap.id !== next.recap.id) platform = 'all'
      shown = next
      const { recap } = next
      figures.replaceChildren(...createFigures(recap))
      // Comes before the picture, since it may set `platform` back to all. In the other order the
      // picture would still be drawn for the old platform.
      drawChooser(recap)
      drawPicture()
      setText(comparison, comparisonOf(next))
      // Hidden when there is nothing to compare with, so that no empty paragraph takes up space.
      show(comparison, comparison.textContent !== '')
      setText(warning, recap.completionWarning ?? '')
      show(warning, Boolean(recap.completionWarning))
      show(thank, recordedSupporters(recap).length > 0)
    },
  }
}

function createMomentsPart(tools: RecapTools, { copyMoments }: ReportActions): ReportPart {
  const moments = createMomentRows(tools)
  const none = element('p', {
    class: 'help',
    text: 'Nothing was marked or clipped. Mark a moment while you stream, and it waits for you here.',
  })
  return {
    root: createCard({ title: 'Moments to look at again', aside: copyMoments }, moments.root, none),
    draw({ recap }, force) {
      moments.draw(recap, force)
      // One answer decides both: either there are moments and they can be copied, or the hint is
      // shown. The two never appear together.
      const some = reviewableMoments(recap).length > 0
      show(none, !some)
      show(copyMoments, some)
    },
  }
}

function createSupportPart(): ReportPart {
  const support = createSupportList()
  return {
    root: createCard({ title: 'Who came and gave' }, support.root),
    draw: ({ recap }) => support.draw(recap),
  }
}

function createAudiencePart(): ReportPart {
  const audience = element('div')
  const root = createCard({ title: 'Who watched' }, audience)
  return {
    root,
    draw({ recap }) {
      // A recap may have no analytics at all. The defaults let the card be drawn and then hidden
      // instead of failing.
      const { audience: readings = [], directTikTok } = recap.analytics ?? {}
      audience.replaceChildren(createAudienceReport(recap))
      // One of the three sources is enough. With only YouTube's totals, the card still appears and
      // shows its notes.
      show(root, readings.length > 0 || directTikTok !== undefined || Boolean(recap.providerSummaries?.length))
    },
  }
}

function createPlatformsPart(): ReportPart {
  const platforms = element('div')
  return {
    root: createCard({ title: 'By platform' }, platforms),
    draw: ({ recap }) => platforms.replaceChildren(createFiguresByPlatform(recap)),
  }
}

function createLiveTimesPart(tools: RecapTools): ReportPart {
  const liveTimes = createLiveTimesForm(tools)
  const entered = element('p', { class: 'help' })
  return {
    root: createCard(
      {
        title: 'When you were live',
        help: 'Times here start with Dazivo Dirududov. If you went live earlier or later, note it for your own records.',
      },
      entered,
      liveTimes.root,
    ),
    draw({ recap }, force) {
      const live = enteredLiveDuration(recap)
      // Only `null` means that no times were entered. A duration of zero would still be shown.
      setText(entered, live === null ? '' : `By your own times, you were live for ${durationLabel(live)}.`)
      show(entered, live !== null)
      liveTimes.draw(recap, force)
    },
  }
}

/** What chats and the service did in the meantime, which the note under the report speaks of. */
function createConnectionPart(): ReportPart {
  const list = element('ul', { class: 'rows' })
  const title = 'Connection history'
  // The tab stop lets the keyboard reach the list, and the role with its label tells a screen
  // reader what the region holds.
  const history = element('div', { class: 'containedHistory', role: 'region', 'aria-label': title, tabIndex: 0 }, list)
  const root = createCard({ title }, history)
  return {
    root,
    draw({ recap }) {
      const changes = recap.moments.filter(({ type }) => type === 'connection')
      // The whole entry is part of the key, so an entry whose title or detail changes is drawn
      // anew, while unchanged rows stay in place.
      const keyOf = (change: RecapMoment) => JSON.stringify([recap.id, change])
      replaceKeyedChildren(list, changes, keyOf, ({ title = '', detail = '', occurredAt }) =>
        element(
          'li',
          { class: 'row supportRow' },
          element('span', {}, title, element('span', { class: 'caption', text: ` ${detail}` })),
          element('span', { class: 'caption', text: momentOffset(recap.startedAt, occurredAt) }),
        ),
      )
      show(root, changes.length > 0)
    },
  }
}

function createKeepingPart({ copy, refreshTotals, remove }: ReportActions): ReportPart {
  const note = element('p', { class: 'caption' })
  return {
    root: createCard(
      { title: 'This report' },
      note,
      element('div', { class: 'actions recapKeep' }, copy, refreshTotals, remove),
    ),
    draw({ recap, running }) {
      setText(note, recapCollectionNote(recap, running))
      // Fetching totals again is offered only if YouTube is among the platforms of this recap.
      show(refreshTotals, streamedOn(recap).includes('youtube'))
      // A report without an end can't be removed from here.
      show(remove, Boolean(recap.endedAt))
    },
  }
}

/** One evening: its picture first, then the details. */
export function createStreamReport(tools: RecapTools): StreamReportView {
  const actions = new ReportActions(tools)
  const rows = [
    [createLivelyPart(tools, actions)],
    [createMomentsPart(tools, actions), createSupportPart()],
    [createAudiencePart(), createPlatformsPart()],
    [createLiveTimesPart(tools)],
    [createConnectionPart()],
    [createKeepingPart(actions)],
  ]
  // Parts that share a row are wrapped together; a lone part puts its card straight into the page.
  // Every row has at least one part, which the `!` relies on.
  const cards = rows.map((parts) =>
    parts.length > 1 ? element('div', { class: 'cardRow' }, ...parts.map(({ root }) => root)) : parts[0]!.root,
  )
  return {
    root: element('div', { id: 'streamHistoryReport', class: 'streamReport' }, ...cards),
    draw(next, force) {
      // The shared buttons get the recap here, once per drawing, so no part has to pass it on.
      actions.show(next.recap)
      for (const part of rows.flat()) part.draw(next, force)
    },
  }
}
