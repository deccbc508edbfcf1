/*
 * Shows one report at a time, next to a list of all streams to choose from. The recap book holds
 * the data: loading asks it to refresh, its change notice leads to `draw`, and `draw` decides
 * between report, loading, trouble and empty state. The chosen id is the page's own state and
 * falls back to the newest report. While the page is open and a session runs, a timer refreshes
 * the book, so `opened` and `left` belong together.
 */
import { counted } from '../../../base/core/counted.ts'
import {
  clockTime,
  createButton,
  createCard,
  createLoadingState,
  createTroubleState,
  element,
  onceAtATime,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { recapStreamTitle } from '../recap-title.ts'
import { dayOf, platformsOf, readableDuration, recapHeadline } from '../recap-words.ts'
import { chatRateComparison } from '../stream-audience.ts'
import type { StreamRecap } from '../stream-recap.ts'
import { createMarkMoment } from './mark-moment.ts'
import { createRecapList } from './recap-list.ts'
import type { RecapTools } from './recap-tools.ts'
import { createStreamReport } from './stream-report-view.ts'

export interface AfterStreamPage {
  readonly root: HTMLElement
  /** The page was opened: the newest report comes first. */
  opened(): void
  left(): void
}

const FOLLOW_PAUSE = 60_000

/** Which evening it is, above its report. */
function createReportHead(): {
  root: HTMLElement
  heading: HTMLElement
  draw(recap: StreamRecap | undefined, running: boolean, headline: string): void
} {
  const eyebrow = element('p', { class: 'eyebrow' })
  // Focusable by script though not by Tab, so that choosing a stream can move the keyboard to its
  // report.
  const heading = element('h2', { tabIndex: -1 })
  const about = element('p', { class: 'help' })
  return {
    root: element('div', { class: 'reportHead' }, eyebrow, heading, about),
    heading,
    draw(recap, running, headline) {
      // Stays undefined without a recap, and the texts below then fall back to their general
      // words.
      const when = recap && `${dayOf(recap.startedAt)}, ${clockTime(recap.startedAt)}`
      setText(eyebrow, when?.toUpperCase() ?? 'AFTER STREAM')
      setText(heading, headline)
      const parts = recap && [
        recapStreamTitle(recap),
        running ? 'still running' : readableDuration(recap),
        ...platformsOf(recap),
      ]
      setText(about, parts?.join(' · ') ?? '')
    },
  }
}

function createListHead(): HTMLElement {
  return element(
    'div',
    { class: 'listHead' },
    element('p', { class: 'eyebrow', text: 'AFTER STREAM' }),
    element('h2', { text: 'Your streams' }),
    element('p', { class: 'help', text: 'Reports stay on this computer for 30 days.' }),
  )
}

/** The stream before this one that can be compared with it. */
function streamBefore(recap: StreamRecap, all: readonly StreamRecap[]): StreamRecap | undefined {
  // The list runs from newest to oldest, so the first match is the nearest earlier stream. The
  // start times are compared as text, which gives their order in time because they are ISO strings
  // of one form. A stream without an end is passed over.
  return all.find(
    (other) =>
      other.endedAt !== undefined && other.startedAt < recap.startedAt && chatRateComparison(recap, other).comparable,
  )
}

/** What the creator reads after a stream: the last evening, and the way to those before. */
export function createAfterStreamPage(shell: Pick<Shell, 'status' | 'navigation'>, tools: RecapTools): AfterStreamPage {
  const { status, navigation } = shell
  const { book } = tools
  /** The report that the creator chose; the newest one while they chose none. */
  let chosen = ''

  const head = createReportHead()
  const report = createStreamReport(tools)
  // This runs on a later choice, when `root` and `draw` further down exist. The report is turned
  // to and drawn before the heading takes the focus.
  const list = createRecapList((recapId) => {
    chosen = recapId
    turnTo('report')
    draw(false)
    head.heading.focus()
    root.closest('.panel')?.scrollTo({ top: 0 })
  })
  const toList = createButton('All streams', 'secondary', () => {
    turnTo('list')
    list.focus()
  })
  const toReport = createButton('Back to the report', 'quiet', () => turnTo('report'))
  // `onceAtATime` is given the button itself, so that presses during a refresh don't start another
  // one.
  const refresh = createButton('Refresh recaps', 'quiet', () => void onceAtATime(refresh, () => load(true)))
  const empty = createCard(
    {
      title: 'Here you read about your evenings',
      help: 'Start Dazivo Dirududov when you go live. Afterwards you see here when it was lively, who came and gave, and which moments are worth a clip.',
    },
    createButton('Plan your next stream', 'secondary', () => navigation.openSidebarRoute('stream-plan')),
  )
  const loading = createLoadingState('Reading your reports…')
  const trouble = createTroubleState(
    'Your reports could not be read. They are still saved on this computer.',
    createButton('Try again', 'secondary', () => void load(true)),
  )
  const body = element(
    'div',
    { class: 'afterStreamBody' },
    report.root,
    createCard({ title: 'Find a stream', aside: refresh }, list.root),
  )
  const root = element(
    'div',
    { class: 'afterStream', 'data-view': 'report' },
    element(
      'header',
      { class: 'pageHead' },
      head.root,
      createListHead(),
      element('div', { class: 'actions afterStreamTurns' }, toReport, toList),
    ),
    createMarkMoment(tools, shell),
    loading,
    trouble.root,
    empty,
    body,
  )

  // Both views stay in the document, and this attribute alone tells which is meant. Switching
  // therefore loses nothing typed in either.
  function turnTo(view: 'report' | 'list'): void {
    root.dataset.view = view
  }

  function draw(force: boolean): void {
    const { all } = book
    const { active } = book.streamRecapCollection
    // A chosen report that has been deleted or has expired is no longer found, and the newest
    // takes its place. With no reports at all this is undefined.
    const recap = all.find(({ id }) => id === chosen) ?? all[0]
    // An active recap alone isn't enough: it can still be there when the session is over.
    const running = recap !== undefined && recap === active && status.sessionActive
    // The list holds less than the full report, so this can be undefined even though `recap` is
    // known.
    const whole = recap && book.whole(recap)
    // The one before stays in view until this one has come.
    if (recap && !whole && !body.hidden) return
    // Waiting means that the book hasn't been read for a signed-in creator, or that the full
    // report is still to come. Without a creator there is nothing to wait for, and the empty card
    // shows.
    const waiting = (!book.loaded && status.creator !== '') || (recap !== undefined && !whole)
    // The list doesn't know whom to thank.
    const known = recap ? recapStreamTitle(recap) : waiting ? 'Your streams' : 'No stream yet'
    head.draw(recap, running, whole ? recapHeadline(whole, running) : known)
    // Reads whether the trouble message is visible, so that must be set before `draw` is called;
    // otherwise both would show at once.
    show(loading, waiting && trouble.root.hidden === true)
    show(empty, !waiting && !recap)
    show(body, whole !== undefined)
    show(toList, all.length > 1)
    setText(toList, `All ${counted(all.length, 'stream')}`)
    if (!recap || !whole) return
    report.draw({ recap: whole, previous: streamBefore(recap, all), running }, force)
    list.draw(all, recap.id)
  }

  async function load(force: boolean): Promise<void> {
    show(trouble.root, false)
    try {
      await book.refreshStreamRecaps(force)
      // Runs after the refresh, so drafts are measured against the current reports. If the refresh
      // throws, this is skipped and no draft is lost over a failed read.
      tools.streamThanksUi.keepOnly(book.all)
    } catch {
      show(trouble.root, true)
      draw(false)
    }
  }

  // Hidden before the first `draw`, which would otherwise take it for a failure and hold back the
  // loading state.
  show(trouble.root, false)
  book.onChange((force) => {
    if (!book.loaded) {
      // Hiding the body first matters: `draw` leaves a visible body as it is while a full report
      // is missing, and the previous creator's report would stay in view.
      show(body, false)
      chosen = ''
      list.clear()
      turnTo('report')
    }
    draw(force)
  })
  draw(false)

  /** What still grows is read anew while somebody looks at it. */
  function follow(): void {
    // A failure here stays silent, since the report in view is still readable and the next turn
    // comes in a minute.
    if (status.sessionActive && !document.hidden) void book.refreshStreamRecaps().catch(() => {})
  }
  let following: ReturnType<typeof setInterval> | undefined

  return {
    root,
    opened() {
      chosen = ''
      turnTo('report')
      void load(false)
      // Opening the page twice in a row would otherwise leave a timer that `left` can no longer
      // stop.
      clearInterval(following)
      following = setInterval(follow, FOLLOW_PAUSE)
    },
    left: () => clearInterval(following),
  }
}
